/*
 * Gathers the values that fill a template for one sale into a single object. Each helper returns a
 * group of tags, and the order in which the groups are spread settles which value stands for a
 * shared name. Values written as functions are worked out only when they are called, and some take
 * the layout to choose between HTML and plain text. The rest are computed as soon as the tags are
 * built. The style supplies formatting, names and the choice of categories.
 */
import { NEWLINE } from '@core/utilities/fixed-width';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { Utilities } from '@core/utilities/utilities';
import { currentDateTags, dateTags, extraFieldTags, formatDate } from '../../tags/common-tags';
import { multiline, rawJson, type Tags } from '../../tags/fill-tags';
import { Markup, markup, splitLines } from '../../tags/markup';
import { bookedLines } from '../appointment';
import { roundToCents, sumOf } from '../line-amounts';
import { joinDisplayIds } from '../order-numbers';
import type { TransactionFacts } from '../transaction-facts';
import { transactionTypeName } from '../transaction-type-name';
import { linesHtml } from './lines-html';
import { linesText } from './lines-text';
import { shownDueDate, taxList } from './listing';
import { paymentList } from './money-lists';
import type { SessionStyle } from './session-style';

/** The tags of a transaction and of its customer, whose value holds where both know a name. */
export function transactionTags(sale: TransactionFacts, style: SessionStyle): Tags {
  const extraFields = style.services.stateProvider.Company?.ExtraFields;
  // The customer's tags must stay last, as a later spread overwrites an earlier one. A sale
  // without a customer spreads undefined, which adds nothing.
  return {
    ...identityTags(sale, style),
    ...scheduleTags(sale),
    ...moneyTags(sale, style),
    ...contentTags(sale, style),
    ...extraFieldTags(extraFields, ExtraFieldTarget.Transaction, sale.ExtraDataArray),
    ...sale.Customer?.tags({
      newPoints: sumOf(sale.LoyaltyPoints, (row) => row.Points),
      newCredit: sumOf(sale.InStoreCredits, (row) => row.Amount),
      autoAddCurrency: style.options.autoAddCurrency,
    }),
  };
}

function identityTags(sale: TransactionFacts, style: SessionStyle): Tags {
  const shortId = Utilities.shortenGuid(sale.TransactionId);
  const link = `${Utilities.getHost()}/transaction/${shortId}`;
  // When the style is limited to categories, the number is made up only of the lines it lists, and
  // the barcode below encodes that same number. AllTransactionIds keeps the whole sale's ids
  // either way.
  const orderNumber = style.categories.length
    ? joinDisplayIds(sale.TransactionDetails.filter((line) => style.lists(line.Item?.CategoryId)))
    : sale.TransactionIds;
  return {
    TransactionId: orderNumber,
    AllTransactionIds: sale.TransactionIds,
    TransactionType: transactionTypeName(sale.TransactionType),
    TransactionJson: () => rawJson(Utilities.stringify(sale)),
    Barcode: () => new Markup(Utilities.getBarcodes(orderNumber)),
    QRcode: () => markup`<img src="${Utilities.getHost()}/api/ext/qrcode?value=${link}" alt="${link}">`,
    PaymentPageUrl: `${Utilities.getBaseUrl()}/transaction/pay/${shortId}`,
    PublicPageUrl: `${Utilities.getBaseUrl()}/transaction/${shortId}`,
    ServedBy: () => style.userName(sale.InsertedByUser),
  };
}

function scheduleTags(sale: TransactionFacts): Tags {
  const forms = ['date', 'day', 'shortDay', 'time'] as const;
  return {
    ...currentDateTags(),
    ...dateTags(sale.TransactionDateTime, 'Transaction', [...forms, 'month', 'shortMonth']),
    ...dateTags(sale.ExpirationDateTime, 'Expiration', forms),
    ...dateTags(sale.PickupDateTime, 'Pickup', forms),
    ...dateTags(sale.DeliveryDateTime, 'Delivery', forms),
    ...dateTags(shownDueDate(sale), 'Due', forms),
    ...dateTags(sale.BookingDateTime, 'Booking', ['date', 'day']),
    // Taken from the first booked line among the kept ones, not from the sale's own
    // BookingDateTime. With no booked line, `at(0)` is undefined and so is the date that is passed
    // on.
    BookingStartTime: () => formatDate(bookedLines(sale.keptLines).at(0)?.BookingDateTime, 'time'),
  };
}

function moneyTags(sale: TransactionFacts, style: SessionStyle): Tags {
  return {
    TotalPaid: () => style.price(sale.TotalPaid),
    ChangeDue: () => style.price(sale.totalChangeDue),
    TotalDue: () => style.price(sale.amountOwing),
    TotalIncTax: () => style.price(sale.TotalCalculatedIncludingTax),
    TotalExTax: () => style.price(sale.TotalCalculatedExcludingTax),
    TotalTax: () => style.price(sale.TotalCalculatedTax),
    // With 10.004 here and 9.008 as the final total, the rounded totals are 10.00 and 9.01, so the
    // next tag gives -0.99. The bare difference of -0.996 would round to -1.00.
    TotalBeforeSurchargeDiscount: () => style.price(sale.TotalCalculatedIncludingTaxBeforeSurchargeDiscount),
    // What lies between the two totals that are shown: rounded by itself, it could be a cent off.
    TransactionSurchargeDiscount: () =>
      style.money(
        roundToCents(sale.TotalCalculatedIncludingTax) -
          roundToCents(sale.TotalCalculatedIncludingTaxBeforeSurchargeDiscount),
      ),
    Taxes: (layout) => taxList(Utilities.getTransactionListTaxes([sale]), style, layout),
    Payments: (layout) => paymentList(sale.Payments, style, layout),
    // A payment without a method keeps its place as an empty entry: Cash, none, Card gives
    // "Cash,,Card".
    PaymentMethods: () => sale.Payments.map((payment) => payment.PaymentMethod?.Name ?? '').join(','),
    ProcessorReceipt: () => multiline(processorReceipts(sale)),
  };
}

function contentTags(sale: TransactionFacts, style: SessionStyle): Tags {
  // Filtering the store's list, not the lines, names each category once and in the store's order:
  // with A, B, C in the store and lines of C, A, C, the tag reads "A,C".
  const categories = (style.services.stateProvider.Store?.Categories ?? []).filter(({ CategoryId }) =>
    sale.TransactionDetails.some((line) => line.CategoryId === CategoryId),
  );
  return {
    Categories: categories.map(({ Name }) => Name).join(','),
    TotalPieces: sale.TotalPiecesQuantity,
    TotalCategoryPieces: () => sale.getCategoryPieces(style.categories),
    Notes: multiline(sale.Notes),
    TransactionDetails: ({ isHtml }) => (isHtml ? linesHtml(sale, style) : linesText(sale, style)),
  };
}

function processorReceipts(sale: TransactionFacts): string {
  const receipts = sale.Payments.map((payment) => payment.ProcessorReceipt).filter(Boolean);
  // The join of no receipts is an empty string, not null, so `||` is needed to fall back on the
  // sale's own receipt. Splitting and joining again gives the dashes and the receipts' own lines
  // the same line ending.
  return splitLines(receipts.join('\n---------\n') || (sale.ProcessorReceipt ?? '')).join(NEWLINE);
}
