/*
 * Builds the fields of an invoice mail by filling the tags in a template's subject and body and,
 * if it names one, in the three parts of an attached page. The invoice and contact are read once,
 * while the tags are made anew for each text, because the rendering options differ between them.
 */
import { invoiceTags } from '@model/invoice/invoice-tags';
import { Encoders } from '@model/tags/encoders';
import { fillTags } from '@model/tags/fill-tags';
import type { RenderOptions } from '@model/transaction/rendering/render-options';
import { z } from 'zod';
import { findContact } from '../../contacts/contacts';
import type { StoreContext } from '../../frame/context';
import { pageTemplates } from '../../settings/settings-records';
import { type Fields, parseList, textOf } from '../../storage/fields';
import type { StoredInvoice } from '../invoices';
import { customerTags } from './customer-tags';
import { listedInvoice } from './listed-invoice';
import { StoreStyle } from './store-style';

const summaryConfig = z.object({ GroupBy: z.string().optional(), ShowStoreName: z.boolean().optional() });

/** The mail that a template makes of an invoice, with the page that it attaches: the same as a till would write. */
export function invoiceEmail(context: StoreContext, stored: StoredInvoice, template: Fields): Fields {
  const { invoice, taxSums } = listedInvoice(context, stored);
  const contact = findContact(context, stored['ContactId']);
  // The settings are a single object, so brackets make it a list that parseList can read. Empty
  // settings become "[]", which has no first entry and leaves the default {}.
  const [config = {}] = parseList(`[${textOf(template['ConfigJson'])}]`, summaryConfig);
  const fill = (text: unknown, options: RenderOptions) => {
    // The currency choice comes from the mail template even when a page is being filled.
    const style = new StoreStyle(context, { ...options, autoAddCurrency: template['AutoAddCurrency'] !== false });
    const tags = {
      ...invoiceTags(invoice, taxSums, config, style),
      ...(contact && customerTags(context, contact, style)),
    };
    return fillTags(textOf(text), tags, options);
  };

  const page = pageTemplates.find(context, template['AttachmentTemplateId']);
  // Booking is switched on for the page whatever its own setting says. Without a page, each of the
  // three parts is empty text.
  const fillPage = (part: string) =>
    page ? fill(page[part], { ...optionsOf(page), booking: true, encoder: Encoders.html }) : '';
  // The template's own recipient goes before the address on the invoice. The subject is encoded as
  // plain text, while the body leaves the encoder to fillTags.
  return {
    Recipient: textOf(template['Recipient']) || textOf(stored['Email']),
    ContactId: stored['ContactId'],
    Subject: fill(template['Subject'], { ...optionsOf(template), encoder: Encoders.text }),
    Copy: fill(template['Template'], optionsOf(template)),
    ReplyToEmail: template['ReplyToEmail'],
    ReplyToName: template['ReplyToName'],
    AttachmentFileName: textOf(template['AttachmentFileName']),
    AttachmentHeader: fillPage('Header'),
    AttachmentCopy: fillPage('Template'),
    AttachmentFooter: fillPage('Footer'),
  };
}

function optionsOf(template: Fields): RenderOptions {
  // Prices show unless switched off, whereas customer and booking details show only when switched
  // on: a template with none of these fields gives true, false and false.
  return {
    price: template['Price'] !== false,
    customer: !!template['Customer'],
    booking: !!template['Booking'],
    attributes: parseList(template['Attributes'], z.string()),
    categories: parseList(template['Categories'], z.string()),
  };
}
