/*
 * Fills a store from another one, either with the parts picked in an import request or with
 * everything a setup wizard needs. Both routes first settle which store may serve as the source,
 * then drive one StoreCopy through items, notes, templates and register in that order. The copy
 * remembers which new id replaces which old one, so a request must use a single instance
 * throughout.
 */
import { z } from 'zod';
import { SHOWROOM } from '../demo/demo-businesses';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { demoBusinessesOf, openBrandResellers } from '../resellers/brands';
import { registers, taxes } from '../settings/settings-records';
import { amount, optionalText, parseList } from '../storage/fields';
import { companyOf, stores } from '../stores/store-records';
import { type Source, StoreCopy, type TemplateKind } from './store-copy';
import { type StoreDetails, storeDetails } from './store-details';

/**
 * Parameters arrive as text. This reads "false" as false, where plain coercion would turn any text
 * that is not empty into true.
 */
const flag = z.stringbool().default(false);
const importOptions = {
  sourceStoreId: z.string(),
  taxIds: z.string().default('[]'),
  defaultEmail: z.string().default(''),
  importItems: flag,
  importPredefinedNotes: flag,
  importRegister: flag,
  duplicateThroughStoreItemsOnly: flag,
  importPrintTemplates: flag,
  importEmailTemplates: flag,
  importTextMessageTemplates: flag,
  importPageTemplates: flag,
};

const setupData = z.object({
  Replacements: storeDetails,
  // Rows that the user abandoned, half filled in, for the empty store still travel along.
  Taxes: z.array(z.object({ Name: z.string(), Rate: amount, IsInclusive: z.boolean() })),
  ImportItems: z.boolean(),
  SourceStoreId: optionalText,
});

/**
 * Page templates come before email templates, because an email template can name a page as its
 * attachment, and that id can be translated only once the page has its copy.
 */
const TEMPLATE_KINDS: TemplateKind[] = ['print', 'page', 'email', 'text'];

/** Another store of the caller's company, or a demonstration business of its reseller. */
function sourceOf(context: StoreContext, storeId: string): Source {
  // The store itself is no valid source, so its own id falls through to the demonstration
  // businesses.
  if (storeId !== context.storeId && stores.find(context, storeId)) return { ...context, storeId };
  const offered = demoBusinessesOf(context, optionalText.parse(companyOf(context)['ResellerId']));
  const store = offered.some(({ StoreId }) => StoreId === storeId) && stores.findPublic(context, storeId);
  if (!store) throw new Refusal('This store cannot be imported.');
  // With the company swapped as well, lists read through this source give the other company's
  // records, while writes still go through the caller's own context.
  return { ...context, companyId: store.CompanyId, storeId };
}

function bareStore(context: StoreContext): Source {
  openBrandResellers(context);
  return { ...context, companyId: SHOWROOM.companyId, storeId: SHOWROOM.bareStoreId };
}

function storeOf(context: StoreContext) {
  const store = stores.find(context, context.storeId);
  if (!store) throw new Refusal('The store no longer exists.');
  return store;
}

/** What the setup wizard was told, if it ran, under the store's present name. */
function knownDetails(context: StoreContext, email: string): StoreDetails {
  const { Name, SetupDetails } = storeOf(context);
  // Later entries win: the present name replaces the one given to the wizard, and an address
  // replaces the stored one only if it is not empty. If the wizard never ran, the spread adds
  // nothing.
  return storeDetails.parse({ ...(SetupDetails as object), StoreName: Name, ...(email && { Email: email }) });
}

export const storeImportRoutes = [
  route('GET ResellerDemoBusinesses', {}, (context) => demoBusinessesOf(context)),

  route('GET ResellerDemoBusinesses/:resellerId', { params: { resellerId: z.string() } }, (context, { resellerId }) =>
    demoBusinessesOf(context, resellerId),
  ),

  route('POST StoreImport', { params: importOptions }, (context, options) => {
    const source = sourceOf(context, options.sourceStoreId);
    const copy = new StoreCopy(source, context);
    if (options.importItems) {
      const taxIds = parseList(options.taxIds, z.string());
      const chosen = taxes.list(context).filter(({ TaxId }) => taxIds.includes(TaxId));
      // Distinct ids are counted, so the same tax sent twice gives 1 against 1 and passes, while
      // two ids with one tax found give 1 against 2 and are refused.
      if (chosen.length < new Set(taxIds).size) throw new Refusal('One of the taxes no longer exists.');
      copy.catalogue(chosen, {
        shared: options.duplicateThroughStoreItemsOnly && source.companyId === context.companyId,
      });
    }
    if (options.importPredefinedNotes) copy.notes();
    const isWanted = {
      print: options.importPrintTemplates,
      page: options.importPageTemplates,
      email: options.importEmailTemplates,
      text: options.importTextMessageTemplates,
    };
    const details = knownDetails(context, options.defaultEmail);
    for (const kind of TEMPLATE_KINDS) if (isWanted[kind]) copy.templates(kind, details);
    // Needs the layouts from the catalogue and the templates copied above, since it takes along
    // only actions whose references are covered.
    if (options.importRegister) copy.register();
    return true;
  }),

  route('POST StoreImport/SetupWizard', { body: setupData }, (context, { body }) => {
    // The wizard ends by creating a register, so a repeated request stops here and copies nothing
    // twice.
    if (registers.list(context).length) return true;
    const details = body.Replacements;
    // Settled before the store is updated, so a refused source leaves its name and details as they
    // were.
    const source = body.ImportItems ? sourceOf(context, body.SourceStoreId ?? '') : bareStore(context);
    stores.update(context, storeOf(context), {
      Name: details.StoreName,
      SetupDetails: details,
      ...(details.Logo && { HeadingLogoUrl: details.Logo }),
    });

    const copy = new StoreCopy(source, context);
    if (body.ImportItems) {
      const created = body.Taxes.map((tax) => taxes.create(context, tax));
      copy.catalogue(created, { shared: false });
      copy.notes();
    }
    for (const kind of TEMPLATE_KINDS) copy.templates(kind, details);
    copy.register();
    return true;
  }),
];
