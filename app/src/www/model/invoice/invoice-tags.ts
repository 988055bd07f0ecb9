import { Utilities } from '@core/utilities/utilities';
import { currentDateTags, dateTags } from '../tags/common-tags';
import { Encoders } from '../tags/encoders';
import { fillTags, type TagLayout, type Tags } from '../tags/fill-tags';
import { Markup, markup } from '../tags/markup';
import { taxList } from '../transaction/rendering/money-lists';
import { NEWLINE, type RenderStyle } from '../transaction/rendering/render-options';
import type { Transaction } from '../transaction/transaction';
import type { Invoice } from './invoice';
import { groupSales, type SummaryConfig, summaryHtml, summaryText, sumRounded } from './invoice-summary';

/** The tags of an invoice and of its customer. The category filter narrows the lists, never the totals. */
export function invoiceTags(invoice: Invoice, config: SummaryConfig, style: RenderStyle): Tags {
  const listed = invoice.Transactions.filter(
    (sale) => !style.categories.length || sale.TransactionDetails.some((line) => style.lists(line.Item?.CategoryId)),
  );
  const figures = figureTags(invoice, style);
  return {
    ...figures,
    Transactions: (layout) => transactionBlock(listed, figures, style, layout),
    Taxes: (layout) => taxList(invoice.Transactions, style, layout),
    TransactionsSummary: ({ isHtml }) => {
      const groups = groupSales(listed, config, style);
      return isHtml
        ? markup`${groups.map((group) => summaryHtml(group, config, style))}`
        : groups.map((group) => summaryText(group, config, style)).join(NEWLINE);
    },
    ...invoice.Customer?.tags({ autoAddCurrency: style.options.autoAddCurrency }),
  };
}

/** A sale's notes may name the invoice's dates and figures, so those are filled inside the block too. */
function transactionBlock(sales: Transaction[], figures: Tags, style: RenderStyle, { isHtml }: TagLayout) {
  const { options, services } = style;
  const render = (sale: Transaction) =>
    isHtml
      ? sale.getHtml(options) + sale.getTotalsRowHtml(options)
      : sale.getText(options) + sale.getTotalsRowText(options) + NEWLINE;
  const block = fillTags(sales.map(render).join(''), figures, { encoder: isHtml ? Encoders.html : Encoders.text });
  services.logProvider.log(`Transactions:  ${block}`);
  return isHtml ? new Markup(block) : block;
}

function figureTags(invoice: Invoice, style: RenderStyle): Tags {
  const forms = ['date', 'day', 'shortDay'] as const;
  const sales = invoice.Transactions;
  const shortId = Utilities.shortenGuid(invoice.InvoiceId ?? '');
  return {
    ...currentDateTags(),
    ...dateTags(invoice.InvoiceDate, 'Invoice', [...forms, 'month', 'shortMonth']),
    ...dateTags(invoice.InvoiceFromDate, 'InvoiceFrom', forms),
    ...dateTags(invoice.InvoiceToDate, 'InvoiceTo', forms),
    ...dateTags(invoice.DueDate, 'InvoiceDue', forms),
    InvoiceNo: invoice.Id,
    TotalExTax: style.money(sumRounded(sales, 'TotalCalculatedExcludingTax')),
    TotalIncTax: style.money(sumRounded(sales, 'TotalCalculatedIncludingTax')),
    TotalTax: style.money(sumRounded(sales, 'TotalCalculatedTax')),
    TotalPaid: style.money(sumRounded(sales, 'TotalPaid')),
    TotalDue: style.money(invoice.TotalDue),
    PaymentPageUrl: `${Utilities.getBaseUrl()}/invoice/pay/${shortId}`,
    PublicPageUrl: `${Utilities.getBaseUrl()}/invoice/${shortId}`,
  };
}
