/*
 * Builds the fields of an invoice mail from a stored template, without queueing or sending it.
 * invoiceEmail first makes one money formatter, then gathers the invoice's and the customer's
 * values into a single set of tags, and fills the subject, the body and the three parts of the
 * attached page from that set. Amounts and listings are worked out from the billed transactions as
 * they are now, not from figures kept on the invoice. Listings are left as functions, because
 * their form depends on the template that they land in.
 */
import type { Dayjs } from '@core/utilities/dates';
import { shortenGuid } from '@core/utilities/guid';
import { dateTags, formatDate } from '@model/tags/common-tags';
import { Encoders } from '@model/tags/encoders';
import { fillTags, type TagLayout, type Tags } from '@model/tags/fill-tags';
import { markup, table, tableRow } from '@model/tags/markup';
import { lineTotalIncludingTax, sumOf, toCents } from '@model/transaction/line-amounts';
import { taxTotals } from '@model/transaction/totals';
import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { storeClock } from '../lists/day-range';
import { pageTemplates, taxes } from '../settings/settings-records';
import { type Fields, parseList } from '../storage/fields';
import { stores } from '../stores/store-records';
import { transactionNumber } from '../transactions/transaction-number';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { stateOf } from '../transactions/transaction-state';
import { billedTransactions, type StoredInvoice } from './invoices';

/**
 * Maps each tag to the transaction field that it adds up. The order matters too: the summary
 * prints these five fields after the number and the date, so they must stay in step with the last
 * five titles of SUMMARY_HEADER.
 */
const AMOUNTS = {
  TotalExTax: 'Calc_TotalCalculatedExcludingTax',
  TotalTax: 'Calc_TotalCalculatedTax',
  TotalIncTax: 'Calc_TotalCalculatedIncludingTax',
  TotalPaid: 'Calc_TotalPaid',
  TotalDue: 'Calc_TotalDue',
};
const SUMMARY_HEADER = ['Transaction', 'Date', 'Total Pre-tax', 'Tax', 'Total', 'Total paid', 'Total due'];
/**
 * Each name is both the contact's field and the tag, so a name added here needs no further
 * mapping.
 */
const CUSTOMER_TAGS = [
  ...['Title', 'FirstName', 'MiddleName', 'LastName', 'DisplayName', 'Email'],
  ...['Street', 'CitySuburb', 'ZipPostCode', 'State', 'Country'],
];

/**
 * Anything but a string becomes empty text, numbers included, so a numeric field needs its own
 * conversion.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** The mail that a template makes of an invoice, with the page that the template attaches. */
export function invoiceEmail(context: StoreContext, invoice: StoredInvoice, template: Fields): Fields {
  const money = moneyFormat(context, !!template['AutoAddCurrency']);
  // The customer's tags are spread last and would win over an invoice tag of the same name.
  const tags = { ...invoiceTags(context, invoice, money), ...customerTags(context, invoice) };
  const page = pageTemplates.find(context, template['AttachmentTemplateId']);
  // A template without a page still yields all three parts, each filled from empty text. The page
  // is always encoded as HTML, whereas the subject is encoded as plain text and the body leaves
  // the encoder to fillTags.
  const fillPage = (part: string) => fillTags(textOf(page?.[part]), tags, { encoder: Encoders.html });
  return {
    Recipient: textOf(template['Recipient']) || textOf(invoice['Email']),
    ContactId: invoice['ContactId'],
    Subject: fillTags(textOf(template['Subject']), tags, { encoder: Encoders.text }),
    Copy: fillTags(textOf(template['Template']), tags),
    ReplyToEmail: template['ReplyToEmail'],
    ReplyToName: template['ReplyToName'],
    AttachmentFileName: textOf(template['AttachmentFileName']),
    ...{
      AttachmentHeader: fillPage('Header'),
      AttachmentCopy: fillPage('Template'),
      AttachmentFooter: fillPage('Footer'),
    },
  };
}

function invoiceTags(context: StoreContext, invoice: StoredInvoice, money: (amount: unknown) => string): Tags {
  // Every total and listing below starts from this list, so a voided sale is left out of the rows
  // and the sums alike.
  const sales = billedTransactions(context, invoice).filter((sale) => stateOf(sale) !== 'voided');
  const clock = storeClock(context);
  // A missing date is passed on as null rather than to the clock, which would have no time to
  // convert.
  const dayOf = (time: unknown): Dayjs | null => (time ? clock(textOf(time)) : null);
  const heading = (sale: StoredTransaction) => [
    transactionNumber(context, sale),
    formatDate(clock(sale.TransactionDateTime)),
  ];
  // Amounts pass through toCents one by one before they are added, and money does so again with
  // the sum. This keeps binary remainders out of the result, as in 0.1 + 0.2, which gives
  // 0.30000000000000004.
  const totalOf = (field: string) => money(sumOf(sales, (sale) => toCents(Number(sale[field]))));
  const forms = ['date', 'day', 'shortDay'] as const;
  const shortId = shortenGuid(invoice.InvoiceId);
  // The shares of all sales go into one list, so that Taxes can group them by TaxId and show one
  // row for a tax that several sales have in common.
  const taxShares = sales.flatMap((sale) => taxTotals(sale));

  // In Transactions a sale takes a heading row with an empty second cell, one row for each line,
  // such as "2 x Trousers", and a Total row. A sale of three lines therefore fills five rows.
  return {
    ...dateTags(clock(context.now), 'Current', [...forms, 'time', 'year']),
    ...dateTags(dayOf(invoice['InvoiceDate']), 'Invoice', [...forms, 'month', 'shortMonth']),
    ...dateTags(dayOf(invoice['InvoiceFromDate']), 'InvoiceFrom', forms),
    ...dateTags(dayOf(invoice['InvoiceToDate']), 'InvoiceTo', forms),
    ...dateTags(dayOf(invoice['DueDate']), 'InvoiceDue', forms),
    ...Object.fromEntries(Object.entries(AMOUNTS).map(([tag, field]) => [tag, totalOf(field)])),
    InvoiceNo: invoice.Id,
    PaymentPageUrl: `${context.publicUrl()}/invoice/pay/${shortId}`,
    PublicPageUrl: `${context.publicUrl()}/invoice/${shortId}`,
    TransactionsSummary: listing(
      'trsummary',
      sales.map((sale) => [...heading(sale), ...Object.values(AMOUNTS).map((field) => money(sale[field]))]),
      SUMMARY_HEADER,
    ),
    Transactions: listing(
      'trdetail',
      sales.flatMap((sale) => [
        [heading(sale).join(' - '), ''],
        ...sale.TransactionDetails.map((line) => [
          `${line.Quantity} x ${textOf(line.Item?.['Name'])}`,
          money(lineTotalIncludingTax(line)),
        ]),
        ['Total', money(sale.Calc_TotalCalculatedIncludingTax)],
      ]),
    ),
    Taxes: listing(
      'trdetail',
      Array.from(
        Map.groupBy(taxShares, ({ TaxId }) => TaxId),
        ([id, shares]) => [textOf(taxes.find(context, id)?.['Name']), money(sumOf(shares, ({ Amount }) => Amount))],
      ),
    ),
  };
}

function customerTags(context: StoreContext, invoice: StoredInvoice): Tags {
  const customer = findContact(context, invoice['ContactId']);
  // Without a contact the text tags are empty, while TotalPoints is undefined. Phone is the first
  // number in the parsed list, or undefined if that list is empty.
  return {
    ...Object.fromEntries(CUSTOMER_TAGS.map((field) => [field, textOf(customer?.[field])])),
    Phone: parseList(customer?.['Phones'], z.object({ Number: z.string() })).at(0)?.Number,
    TotalPoints: customer?.TotalPoints,
  };
}

/** A table in an HTML template, and lines of text in any other. */
function listing(className: string, rows: string[][], header?: string[]) {
  // The choice waits until the tag is filled, when the layout is known, so one set of tags serves
  // both kinds of template. As text, the cells "Total" and "24.00" are joined by two spaces, and
  // each row is a line.
  return ({ isHtml }: TagLayout) =>
    isHtml
      ? table(className, [
          header && markup`<tr>${header.map((title) => markup`<th>${title}</th>`)}</tr>`,
          rows.map((cells) => tableRow(cells)),
        ])
      : [...(header ? [header] : []), ...rows].map((cells) => cells.join('  ')).join('\n');
}

function moneyFormat(context: StoreContext, withSymbol: boolean): (amount: unknown) => string {
  const currency = textOf(stores.find(context, context.storeId)?.['CurrencyCode']);
  // Intl.NumberFormat throws on a malformed currency code, so the currency style is used only for
  // three capital letters. Otherwise the amount is a plain number, such as 1,234.50. Two decimals
  // are forced in both cases, even for a currency that has no smaller unit.
  const format = new Intl.NumberFormat('en-US', {
    minimumFractionDigits: 2,
    maximumFractionDigits: 2,
    ...(withSymbol && /^[A-Z]{3}$/.test(currency) && { style: 'currency', currency, currencyDisplay: 'narrowSymbol' }),
  });
  return (amount) => format.format(toCents(Number(amount)));
}
