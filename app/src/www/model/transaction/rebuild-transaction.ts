/*
 * Takes plain stored data, copies it onto an existing transaction and replaces the nested parts
 * with entities from the model factory. The copy comes first, so that dates, customer and lines
 * can be rebuilt from what it left on the sale or from the source. Steps that read the whole sale
 * follow once its lists are in place. Extra data and edit history are JSON texts and are parsed
 * last, inside a guard.
 */
import { dayjs } from '@core/utilities/dates';
import { NameValue } from '@core/utilities/name-value';
import { Utilities } from '@core/utilities/utilities';
import { extraDataText } from '../company/extra-field';
import { fillAll, filled } from '../entity';
import { parseList } from '../json-twins';
import type { ModelServices } from '../model-services';
import { followBookedLines } from './appointment';
import { isInclusive, type PricedLine, roundToCents } from './line-amounts';
import { followsHead } from './line-groups';
import { joinDisplayIds } from './order-numbers';
import { logValue, reviveDates } from './rebuild';
import { toldOf } from './told';
import { spreadOf } from './totals';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';
import type { EditHistoryEntry } from './transaction-fields';
import { readReturns } from './what-is-left';

/**
 * The lists that rebuildTransaction assigns itself, so copyFrom is told their names.
 */
const REBUILT_PARTS = ['TransactionDetails', 'TransactionStatuses', 'Payments', 'LoyaltyPoints', 'InStoreCredits'];

/** Copies stored data onto a transaction and turns its plain parts back into entities. */
export function rebuildTransaction(sale: Transaction, services: ModelServices, source: Partial<Transaction>): void {
  const { logProvider, modelFactory } = services;
  logValue(logProvider, 'Updating from transaction:', source);
  // The sale's own rows stand in when a partial source leaves a list out. A default replaces
  // undefined only, not null.
  const { TransactionDetails = sale.TransactionDetails, TransactionStatuses = sale.TransactionStatuses } = source;
  sale.copyFrom(source, REBUILT_PARTS);
  sale.Notes = source.Notes ?? '';
  reviveDates(sale, 'TransactionDateTime', 'LastPersisted', 'DueDateTime', 'ExpirationDateTime');
  reviveDates(sale, 'PickupDateTime', 'DeliveryDateTime', 'BookingDateTime', 'BookingEndDateTime');
  if (source.Customer) rebuildCustomer(sale, services);

  // These three lists have no fallback to the sale's own, so a list that the source lacks reaches
  // fillAll as undefined.
  sale.LoyaltyPoints = fillAll(modelFactory.createLoyaltyPoint, source.LoyaltyPoints);
  sale.InStoreCredits = fillAll(modelFactory.createInStoreCredit, source.InStoreCredits);
  sale.Payments = fillAll(modelFactory.createPayment, source.Payments);
  // Read from the sale after the copy, since this list is not named in REBUILT_PARTS. Its entries
  // become payments.
  sale.RemovedInStoreCredits = fillAll(modelFactory.createPayment, sale.RemovedInStoreCredits);
  rebuildLines(sale, services, TransactionDetails);
  sale.TransactionStatuses = fillAll(modelFactory.createTransactionStatus, TransactionStatuses);
  logProvider.log(sale.TransactionStatuses);
  readReturns(sale);
  followBookedLines(sale);
  // A value in the source wins. Otherwise it is worked out for a sale that has an Id, and a sale
  // without one gets undefined.
  sale.told = source.told ?? (sale.Id ? toldOf(sale) : undefined);

  // An unreadable JSON text must not cost the sale its lines, payments and totals.
  try {
    // What people type changes the entries alone.
    if (source.ExtraDataArray?.length) writeExtraData(sale, services);
    else readExtraData(sale);
    // Shares the guard with the extra data, so an error there skips this step too.
    readEditHistory(sale, services);
  } catch (error) {
    logProvider.handleError(error);
  }
  logProvider.log('Transaction updated.');
}

/** A field may have been renamed since the sale was begun, and its value is found by its name. */
export function writeExtraData(sale: Transaction, { stateProvider }: Pick<ModelServices, 'stateProvider'>): void {
  // A slot's Key is matched with the field's id. If field 7 was called Rack and is now Shelf, the
  // slot with Key 7 becomes Shelf; a slot without a match keeps its name.
  const fields = stateProvider.Company?.ExtraFields ?? [];
  for (const slot of sale.ExtraDataArray) {
    slot.Name = fields.find(({ ExtraFieldId }) => ExtraFieldId === slot.Key)?.Name ?? slot.Name;
  }
  sale.ExtraData = extraDataText(sale.ExtraDataArray);
}

function rebuildCustomer(sale: Transaction, { modelFactory }: ModelServices): void {
  const customer = filled(modelFactory.createContact(), sale.Customer);
  sale.Customer = customer;
  // The id is taken from the rebuilt customer, so it replaces whatever CustomerId the copy
  // brought.
  sale.CustomerId = customer.ContactId;
  // Addresses are filled in only for a sale with a pickup time and a customer whose address has
  // text. An address already on the sale stays.
  if (!sale.PickupDateTime || !customer.address.getText()) return;
  sale.PickupAddress ||= Utilities.stringify(customer.address);
  sale.DeliveryAddress ||= Utilities.stringify(customer.address);
}

function rebuildLines(sale: Transaction, { logProvider, modelFactory }: ModelServices, rows: PricedLine[]): void {
  const lines = fillAll(modelFactory.createTransactionDetail, rows);
  keepTaxesAsSold(sale, lines, rows);
  logProvider.log(`Total transaction detail items: ${lines.length}`);
  // Grouping depends on the other lines, so it is marked once the whole list has been built.
  for (const line of lines) line.IsGrouped = followsHead(lines, line);
  sale.TransactionDetails = lines;
  sale.TransactionIds = joinDisplayIds(lines);
}

/** A line may lack the flag, since its tax did. What the sale came to tells that it was added, whatever the tax is today. */
function keepTaxesAsSold(sale: Transaction, lines: TransactionDetail[], rows: PricedLine[]): void {
  const cost = spreadOf({ TransactionDetails: rows }).base;
  // With a base of 100 and a total of 110 the difference is not zero, and the taxes stay as they
  // were built. With 110 and 110 the loop below sets the flags.
  if (roundToCents(cost - sale.TotalCalculatedIncludingTaxBeforeSurchargeDiscount)) return;
  lines.forEach(({ TransactionDetailTaxes }, line) =>
    TransactionDetailTaxes.forEach((tax, index) => {
      // Rows and lines are paired by position, so both must keep the same order. The rebuilt tax
      // is asked where the row has none at that index.
      tax.IsInclusive = isInclusive(rows[line].TransactionDetailTaxes?.[index] ?? tax);
    }),
  );
}

/** A value of a field that the company no longer defines is kept as an entry of its own. */
function readExtraData(sale: Transaction): void {
  // Stored entries are matched by field name, and one without a Key is dropped.
  for (const { Key, Value } of parseList<NameValue>(sale.ExtraData)) {
    const entry = sale.ExtraDataArray.find(({ Name }) => Name === Key);
    if (entry) entry.Value = Value;
    else if (Key) sale.ExtraDataArray.push(new NameValue({ Name: Key, Value }));
  }
}

function readEditHistory(sale: Transaction, { modelFactory }: ModelServices): void {
  // Each entry becomes a new object with these three fields alone; its Object is poured into a
  // fresh transaction.
  sale.EditHistoryArray = parseList<EditHistoryEntry>(sale.EditHistory).map((entry) => ({
    DateValue: dayjs(entry.DateValue),
    Key: entry.Key,
    Object: filled(modelFactory.createTransaction(), entry.Object),
  }));
}
