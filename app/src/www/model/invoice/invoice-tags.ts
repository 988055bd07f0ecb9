/*
 * Prepares the values that an invoice template is filled with. Dates, totals and page addresses
 * are worked out at once, while the lists are functions that render for the layout they are given.
 * The figures come from all transactions, the transaction lists from those that the category
 * filter leaves. The same figures are used a second time, to fill tags inside the transaction
 * block.
 */
import type { Dayjs } from '@core/utilities/dates';
import { NEWLINE } from '@core/utilities/fixed-width';
import { shortenGuid } from '@core/utilities/guid';
import { currentDateTags, dateTags } from '../tags/common-tags';
import { Encoders } from '../tags/encoders';
import { fillTags, type TagLayout, type Tags } from '../tags/fill-tags';
import { Markup, markup } from '../tags/markup';
import type { ListedSale } from '../transaction/rendering/listed-sale';
import * as listing from '../transaction/rendering/listing';
import type { RenderStyle } from '../transaction/rendering/render-options';
import { groupSales, type SummaryConfig, summaryHtml, summaryText, sumRounded } from './invoice-summary';

export interface ListedInvoice {
  Id: number;
  InvoiceId?: string;
  InvoiceDate: Dayjs | null;
  DueDate: Dayjs | null;
  InvoiceFromDate: Dayjs | null;
  InvoiceToDate: Dayjs | null;
  Transactions: ListedSale[];
}

/** The tags of an invoice, without its customer's. The category filter narrows the lists, never the totals. */
export function invoiceTags(
  invoice: ListedInvoice,
  taxes: readonly listing.TaxSum[],
  config: SummaryConfig,
  style: RenderStyle,
): Tags {
  // One line in a wanted category keeps the whole sale, and an empty filter keeps every sale.
  const listed = invoice.Transactions.filter(
    (sale) => !style.categories.length || sale.TransactionDetails.some((line) => style.lists(line.Item?.CategoryId)),
  );
  const figures = figureTags(invoice, style);
  return {
    ...figures,
    Transactions: (layout) => transactionBlock(listed, figures, style, layout),
    // The tax sums come from the caller and are not narrowed by the filter above.
    Taxes: (layout) => listing.taxList(taxes, style, layout),
    TransactionsSummary: ({ isHtml }) => {
      // Groups only the filtered sales, so a totals row inside the summary can be lower than the
      // invoice's own total tags.
      const groups = groupSales(listed, config, style);
      return isHtml
        ? markup`${groups.map((group) => summaryHtml(group, config, style))}`
        : groups.map((group) => summaryText(group, config, style)).join(NEWLINE);
    },
  };
}

/** A sale's notes may name the invoice's dates and figures, so those are filled inside the block too. */
function transactionBlock(sales: ListedSale[], figures: Tags, style: RenderStyle, { isHtml }: TagLayout) {
  // Both parts are unwrapped to plain strings here, because the block is joined and filled as one
  // text.
  const render = (sale: ListedSale) =>
    isHtml
      ? listing.transactionHtml(sale, style).html + listing.totalsRowHtml(sale, style).html
      : listing.transactionText(sale, style) + listing.totalsRowText(sale, style) + NEWLINE;
  // Only the figures are offered, not the lists, so a note that names `{Transactions}` cannot pull
  // the block into itself. The encoder fits the inserted values to the layout, and the HTML result
  // is wrapped as `Markup` again afterwards.
  const block = fillTags(sales.map(render).join(''), figures, { encoder: isHtml ? Encoders.html : Encoders.text });
  style.log?.(`Transactions:  ${block}`);
  return isHtml ? new Markup(block) : block;
}

/**
 * The tags with a single value. They are spread into the invoice's tags and handed to
 * `transactionBlock` as well.
 */
function figureTags(invoice: ListedInvoice, style: RenderStyle): Tags {
  const forms = ['date', 'day', 'shortDay'] as const;
  // All sales, not the filtered ones, so the totals stay those of the whole bill.
  const sales = invoice.Transactions;
  const shortId = shortenGuid(invoice.InvoiceId ?? '');
  return {
    ...currentDateTags(style.now()),
    ...dateTags(invoice.InvoiceDate, 'Invoice', [...forms, 'month', 'shortMonth']),
    ...dateTags(invoice.InvoiceFromDate, 'InvoiceFrom', forms),
    ...dateTags(invoice.InvoiceToDate, 'InvoiceTo', forms),
    ...dateTags(invoice.DueDate, 'InvoiceDue', forms),
    InvoiceNo: invoice.Id,
    TotalExTax: style.money(sumRounded(sales, 'TotalCalculatedExcludingTax')),
    TotalIncTax: style.money(sumRounded(sales, 'TotalCalculatedIncludingTax')),
    TotalTax: style.money(sumRounded(sales, 'TotalCalculatedTax')),
    TotalPaid: style.money(sumRounded(sales, 'TotalPaid')),
    TotalDue: style.money(sumRounded(sales, 'TotalDue')),
    PaymentPageUrl: `${style.baseUrl()}/invoice/pay/${shortId}`,
    PublicPageUrl: `${style.baseUrl()}/invoice/${shortId}`,
  };
}
