import { randomUUID } from 'node:crypto';
import { findStoreItem, type Item, itemsOfStore, saveItem, storeItems } from '../catalogue/items';
import { shareBelongings } from '../catalogue/sharing';
import type { CompanyContext, StoreContext } from '../frame/context';
import { images } from '../media/images-controller';
import * as settings from '../settings/settings-records';
import { type Fields, withoutClientFields } from '../storage/fields';
import type { Collection } from '../storage/records';
import { stores } from '../stores/store-records';
import { IdMap } from './id-map';
import { ENCODERS, type StoreDetails, withDetails } from './store-details';

export type Source = CompanyContext & { storeId: string };
type Tax = ReturnType<typeof settings.taxes.list>[number];

const TEMPLATES = {
  print: [settings.printTemplates, ENCODERS.json],
  page: [settings.pageTemplates, ENCODERS.html],
  email: [settings.emailTemplates, ENCODERS.html],
  text: [settings.textMessageTemplates, ENCODERS.text],
} as const;
export type TemplateKind = keyof typeof TEMPLATES;

/** A register's ties to the people and the partners of its own store. */
const LOCAL_TIES = ['DefaultCustomerId', 'PickupDefaultUser', 'DeliveryDefaultUser', 'OutsourcingSettingsJson'];

/** Copies parts of one store's set-up into another. Copy what is referred to first: items, then templates, then the register. */
export class StoreCopy {
  readonly #source: Source;
  readonly #target: StoreContext;
  readonly #ids = new IdMap();
  #layoutIds: string[] = [];

  constructor(source: Source, target: StoreContext) {
    this.#source = source;
    this.#target = target;
    // What the store can use already stands for itself.
    for (const collection of [...settings.STORE_SETTINGS, settings.extraFields, images]) {
      for (const record of collection.list(target)) this.#keep(record[collection.key]);
    }
    for (const { ItemId } of storeItems.list(target)) this.#keep(ItemId);
  }

  /**
   * With `shared`, the store sells the very items of its sister; those that it sells already keep their prices. Items of
   * the own company keep their taxes where no others were chosen; those of a demonstration business say nothing here.
   */
  catalogue(taxes: Tax[], { shared }: { shared: boolean }): void {
    const items = itemsOfStore(this.#source);
    const keepsTaxes = !taxes.length && this.#source.companyId === this.#target.companyId;
    if (keepsTaxes) this.#adopt(settings.taxes);
    const own = { Stock: 0, ...(!keepsTaxes && { Taxes: JSON.stringify(taxes.map(({ TaxId }) => TaxId)) }) };
    this.#adopt(settings.categories);
    if (shared) this.#shareItems(items, own);
    else this.#copyItems(items, own, keepsTaxes ? undefined : taxes);
    this.#layoutIds = this.#copy(settings.layouts);
  }

  notes(): void {
    this.#copy(settings.notes);
  }

  templates(kind: TemplateKind, details: StoreDetails): void {
    const [collection, encode] = TEMPLATES[kind];
    const replyTo = kind === 'email' && details.Email ? { ReplyToEmail: details.Email } : {};
    this.#copy(collection, undefined, (template) => ({ ...withDetails(template, details, encode), ...replyTo }));
    if (kind === 'page') this.#choosePages();
  }

  /** A new register like the source's first, with the actions whose templates came along. */
  register(): void {
    // Without its credentials, a card method would mark sales paid and charge nothing.
    const methods = settings.paymentMethods.list(this.#source).filter((method) => !hasProcessor(method));
    this.#adopt(settings.paymentMethods, methods);
    this.#adopt(settings.surchargeDiscountLabels);
    this.#adopt(settings.processLabels);
    this.#copyActions();

    const [model = { Name: 'Register' }] = settings.registers.list(this.#source) as Fields[];
    settings.registers.create(this.#target, {
      ...this.#ids.translate(withoutClientFields(model, LOCAL_TIES)),
      RegisterId: null,
      Name: this.#freeRegisterName(String(model['Name'])),
      Layouts: JSON.stringify(this.#layoutIds),
    });
  }

  #shareItems(items: Item[], own: Fields): void {
    for (const item of items) {
      if (findStoreItem(this.#target, item.ItemId)) continue;
      shareBelongings(this.#target, item);
      const { CategoryId, Taxes } = item;
      saveItem(this.#target, { ...item, ...this.#ids.translate({ CategoryId, Taxes }), ...own });
      this.#keep(item.ItemId);
    }
    for (const { AttributeId } of settings.attributes.list(this.#target)) this.#keep(AttributeId);
  }

  #copyItems(items: Item[], own: Fields, taxes: Tax[] | undefined): void {
    const shown = new Set(items.map((item) => item['ImageId']));
    const pictures = images.list(this.#source).filter(({ ImageId }) => shown.has(ImageId));
    this.#copy(images, pictures);
    const named = JSON.stringify(items.map((item) => item['Attributes']));
    const attributes = settings.attributes.list(this.#source).filter(({ AttributeId }) => named.includes(AttributeId));
    this.#adopt(settings.attributes, attributes);
    for (const { ItemId } of items) this.#ids.set(ItemId, randomUUID());
    const ownTaxes = new Map(settings.taxes.list(this.#target).map((tax) => [tax.TaxId, tax]));
    const taxesOf = (line: BundleLine) =>
      taxes ??
      (line.TransactionDetailTaxes ?? []).flatMap(({ TaxId }) => ownTaxes.get(this.#ids.get(TaxId) ?? '') ?? []);
    for (const item of items) {
      const Bundle = taxedBundle(item, taxesOf);
      saveItem(this.#target, { ...this.#ids.translate({ ...item, Bundle }), ...own });
    }
  }

  #copyActions(): void {
    const actions = settings.actions.list(this.#source);
    const isComplete = (action: Fields) => this.#ids.covers([action['RecipientId'], action['ExtraData']]);
    // An action may answer to another, which has its new id only after the first round.
    const first = actions.filter(isComplete);
    this.#copy(settings.actions, first);
    this.#copy(settings.actions, actions.filter(isComplete));
  }

  /** The store's public pages take the copies of the source's choices, unless it has made its own. */
  #choosePages(): void {
    const [model, store] = [this.#source, this.#target].map((context) => stores.find(context, context.storeId));
    if (!model || !store) return;
    const open = Object.entries(model).filter(([field]) => field.endsWith('PageTemplateId') && !store[field]);
    stores.update(this.#target, store, this.#ids.translate(Object.fromEntries(open)));
  }

  /** As `#copy`, but a record of the same name that the store has already takes the place of the copy. */
  #adopt(collection: Collection, records: Fields[] = collection.list(this.#source)): void {
    const byName = new Map(collection.list(this.#target).map((own) => [own['Name'], String(own[collection.key])]));
    for (const record of records) {
      const namesake = byName.get(record['Name']);
      if (namesake && !this.#ids.has(record[collection.key])) this.#ids.set(record[collection.key], namesake);
    }
    this.#copy(collection, records);
  }

  /** Gives the ids of the copies. A record that the store can use as it is gets none. */
  #copy(collection: Collection, records: Fields[] = collection.list(this.#source), finish = (copy: Fields) => copy) {
    const wanted = records.filter((record) => !this.#ids.has(record[collection.key]));
    for (const record of wanted) this.#ids.set(record[collection.key], randomUUID());
    return wanted.map((record) => {
      const copy = finish(this.#ids.translate(withoutClientFields(record, ['CompanyId'])));
      return String(collection.create(this.#target, copy)[collection.key]);
    });
  }

  #keep(id: unknown): void {
    this.#ids.set(id, String(id));
  }

  #freeRegisterName(wanted: string): string {
    const taken = new Set(settings.registers.list(this.#target).map((register) => register['Name']));
    let name = wanted;
    for (let number = 2; taken.has(name); number++) name = `${wanted} ${number}`;
    return name;
  }
}

const hasProcessor = (method: Fields) =>
  ['Processor', 'StripeUserId', 'EcommerceRegisterId'].some((field) => method[field]);

interface BundleLine extends Fields {
  TransactionDetailTaxes?: { TaxId: string }[];
}

/** A bundle's lines carry their own taxes, with the rates of their store. */
function taxedBundle({ Bundle }: Fields, taxesOf: (line: BundleLine) => Tax[]): unknown {
  if (!Bundle || typeof Bundle !== 'string') return Bundle;
  const bundle = JSON.parse(Bundle) as { TransactionDetails?: BundleLine[] };
  const TransactionDetails = bundle.TransactionDetails?.map((line) => ({
    ...line,
    TransactionDetailTaxes: taxesOf(line).map(({ TaxId, Rate, IsInclusive }) => ({ TaxId, Rate, IsInclusive })),
  }));
  return JSON.stringify({ ...bundle, TransactionDetails });
}
