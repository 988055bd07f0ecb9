/*
 * Converts a stored invoice and the transactions it bills into the shape that invoice tags read.
 * The invoice leads to its sales, each sale to its customer and lines, and one clock function is
 * passed down so that times are converted alike. Tax sums are worked out separately from the
 * stored sales, across the whole invoice.
 */
import type { Dayjs } from '@core/utilities/dates';
import type { ListedInvoice } from '@model/invoice/invoice-tags';
import { linePercentage, lineValue, numeric, sumOf } from '@model/transaction/line-amounts';
import { turnaroundMinutes } from '@model/transaction/progress';
import type { ListedCustomer, ListedLine, ListedSale } from '@model/transaction/rendering/listed-sale';
import type { TaxSum } from '@model/transaction/rendering/listing';
import { taxTotals } from '@model/transaction/totals';
import { z } from 'zod';
import { type Contact, findContact } from '../../contacts/contacts';
import type { StoreContext } from '../../frame/context';
import { localeOf, storeClock } from '../../lists/day-range';
import { taxes } from '../../settings/settings-records';
import { type Fields, parseList, textOf } from '../../storage/fields';
import { transactionNumber } from '../../transactions/transaction-number';
import type { Line, StoredTransaction } from '../../transactions/transaction-schema';
import { billedTransactions, type StoredInvoice } from '../invoices';

/**
 * Gives null for a missing time, so that an absent due date stays absent instead of becoming some
 * date.
 */
type TimeOf = (time: unknown) => Dayjs | null;

const attributeValue = z.object({ AttributeId: z.string().optional(), Value: z.unknown().optional() });
const extraEntry = z.object({ Key: z.string().nullish(), Value: z.unknown().optional() });

/** The stored invoice in the form that the tags read, with its times on the store's clock. */
export function listedInvoice(context: StoreContext, stored: StoredInvoice) {
  const clock = storeClock(context);
  const timeOf: TimeOf = (time) => (time ? clock(textOf(time)) : null);
  const sales = billedTransactions(context, stored);
  const invoice: ListedInvoice = {
    Id: stored.Id,
    InvoiceId: stored.InvoiceId,
    InvoiceDate: timeOf(stored['InvoiceDate']),
    DueDate: timeOf(stored['DueDate']),
    InvoiceFromDate: timeOf(stored['InvoiceFromDate']),
    InvoiceToDate: timeOf(stored['InvoiceToDate']),
    Transactions: sales.map((sale) => ({
      ...listedSale(context, sale, timeOf),
      TransactionDateTime: clock(sale.TransactionDateTime),
    })),
  };
  return { invoice, taxSums: taxSumsOf(context, sales) };
}

export function listedCustomer(context: StoreContext, contact: Contact): ListedCustomer {
  const phones = parseList(contact['Phones'], z.object({ Number: z.string().nullish() }));
  // Also used for the customer tags of a mail, so a change here shows in both places. The first
  // phone listed is the one shown, and a contact without phones gives empty text.
  return {
    ContactId: contact.ContactId,
    DisplayName: textOf(contact.DisplayName),
    ExtraData: textOf(contact['ExtraData']),
    ExtraDataArray: extraValuesOf(context, contact),
    getPhoneNumber: () => phones.at(0)?.Number ?? '',
  };
}

function listedSale(
  context: StoreContext,
  sale: StoredTransaction,
  timeOf: TimeOf,
): Omit<ListedSale, 'TransactionDateTime'> {
  const contact = findContact(context, sale.CustomerId);
  // One line whose item tracks due times is enough to mark the whole sale. Totals that are missing
  // or not numeric become 0 through "|| 0", since Number would give NaN. A sale without a known
  // contact has no customer and an empty display name.
  return {
    TransactionIds: transactionNumber(context, sale),
    StoreId: sale.StoreId,
    DueDateTime: timeOf(sale.DueDateTime),
    DueDateTimeTracking: sale.TransactionDetails.some(({ Item }) => Item?.['DueDateTimeTracking']),
    Customer: contact && listedCustomer(context, contact),
    CustomerDisplayName: textOf(contact?.DisplayName),
    Notes: textOf(sale['Notes']),
    ExtraDataArray: extraValuesOf(context, sale),
    TransactionDetails: sale.TransactionDetails.map((line) => listedLine(line, timeOf)),
    TotalCalculatedExcludingTax: Number(sale['Calc_TotalCalculatedExcludingTax']) || 0,
    TotalCalculatedTax: Number(sale['Calc_TotalCalculatedTax']) || 0,
    TotalCalculatedIncludingTax: sale.Calc_TotalCalculatedIncludingTax,
    TotalPaid: Number(sale['Calc_TotalPaid']) || 0,
    TotalDue: sale.Calc_TotalDue,
  };
}

function listedLine(stored: Line, timeOf: TimeOf): ListedLine {
  // The cast only tells the type checker that a stored line may carry the listed fields; nothing
  // is converted until the object below.
  const line = stored as Line & Partial<ListedLine>;
  // The stored fields are spread first, so the converted values replace their raw namesakes. The
  // item's attributes are parsed from text into a list, and the line's value and percentage are
  // computed rather than read.
  return {
    ...line,
    Item: { ...stored.Item, ItemAttributes: parseList(stored.Item?.['Attributes'], attributeValue) },
    GroupId: numeric(line.GroupId),
    Price: numeric(line.Price),
    PriceXQuantityXAmount: lineValue(line),
    SurchargeDiscountPercentage: linePercentage(line),
    BookingDateTime: timeOf(line.BookingDateTime),
    TotalTurnaroundMinutes: turnaroundMinutes(line),
  };
}

function extraValuesOf(context: StoreContext, record: Fields) {
  const Locale = localeOf(context);
  // Entries without a key get an empty name instead of being dropped, and each carries the store's
  // locale along with its value.
  return parseList(record['ExtraData'], extraEntry).map(({ Key, Value }) => ({ Name: Key ?? '', Value, Locale }));
}

function taxSumsOf(context: StoreContext, sales: StoredTransaction[]): TaxSum[] {
  const shares = sales.flatMap((sale) => taxTotals(sale));
  // Groups by name, not by id: two taxes both called GST, with 1.50 and 2.00, become one row of
  // 3.50. Taxes that can no longer be found share a single group. Rows keep the order in which
  // names first appear in the sales.
  return Array.from(
    Map.groupBy(shares, ({ TaxId }) => textOf(taxes.find(context, TaxId)?.['Name'])),
    ([Name, own]) => ({ Name, NumberValue: sumOf(own, ({ Amount }) => Amount) }),
  );
}
