import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import type { Item } from '../../catalogue/item';
import { customerGroupOf } from '../linked-group';
import type { Transaction } from '../transaction';
import type { TransactionDetail } from '../transaction-detail';
import type { TransactionDetailTax } from '../transaction-detail-tax';
import { TransactionStatusCode as Status } from '../transaction-status';
import { DEVICE_FIELDS } from './device-fields';

/** How a save ends a sale. An earlier attempt may have ended it otherwise. */
export const ENDINGS: unknown[] = [Status.PARKED, Status.ONACCOUNT, Status.LAYBY, Status.PAID, Status.COMPLETED];

type Field = keyof Transaction | keyof TransactionDetail | keyof TransactionDetailTax | keyof Item;
/** A field that is renamed without its name here would silently become an edit. */
const of = (...fields: Field[]): string[] => fields;

/** Every field of a sale is part of an edit, but for these. */
const NOT_EDITED = new Set([
  // Payments.
  ...of('Payments', 'LoyaltyPoints', 'InStoreCredits', 'RemovedInStoreCredits', 'removedPayments', 'totalChangeDue'),
  ...of('ProcessorRef', 'ProcessorReceipt'),
  // Statuses.
  ...of('TransactionStatuses', 'EditHistory', 'EditHistoryArray'),
  // Recorded work.
  ...of('Processes', 'Collections', 'WentBack'),
  // From other fields, or by the back-end. The customer and their group are looked at by themselves.
  ...of(
    'offered',
    'customerTerms',
    'usualTaxes',
    'Customer',
    'CustomerId',
    'CustomerGroupContactId',
    'linkedGroupId',
    'Subscriber',
    'ExtraData',
    'TransactionIds',
  ),
  ...of('TransactionDateTime', 'LastGroupId', 'Item', 'Category', 'SeparateSequence', 'ProgressTracking'),
  ...of('CollectionTracking', 'IsGrouped', 'TransactionDetailDisplayId', 'Tax'),
  // Bookkeeping.
  ...of('Controller', 'Id', 'OfflinePrefix', 'TransactionId', 'TransactionDetailId', 'TransactionDetailTaxId'),
  ...of('StoreId', 'CompanyId', 'InsertedBy', 'Revision', 'LastModified', 'SyncStatus', 'LastPersisted'),
  // The back-end's own.
  'PreviousRevision',
  // Of this device.
  ...DEVICE_FIELDS,
  ...of('isOnlineBooking', 'isPaidOnline', 'isAutomatic', 'bundle', 'soldOn', 'isEditable', 'showDetail', 'selected'),
]);
/** Those of its lines. */
const OWN_BOOKING = of('BookingDateTime', 'BookingEndDateTime', 'BookingWith');

/** Whether the stored version of a new sale holds all that a cashier can change between two attempts to save it. */
export function isStoredAs(sale: Transaction, stored: Transaction): boolean {
  // What the sale has no field for is the back-end's own.
  const lines = sale.TransactionDetails;
  const rows = [sale, ...lines, ...lines.flatMap((line) => line.TransactionDetailTaxes)];
  const fields = new Set(rows.flatMap((row) => Object.keys(row)));
  return essenceOf(sale) === essenceOf(stored, (field) => fields.has(field));
}

function essenceOf(sale: Transaction, counts?: (field: string) => boolean): string {
  return JSON.stringify([
    goodsOf(sale, counts),
    sale.Payments.map((payment) => [payment.PaymentMethodId, payment.Amount, payment.ProcessorRef].join()).sort(),
    ENDINGS.map((code) => sale.TransactionStatuses.some((row) => row.Status === code)),
  ]);
}

function isEdited(field: string): boolean {
  return !NOT_EDITED.has(field) && !field.startsWith('Calc_');
}

/** What an edit changes: everything but payments, statuses, recorded work and what is worked out. */
export function goodsOf(sale: Transaction, counts: (field: string) => boolean = () => true): string {
  const isCompared = (field: string) => isEdited(field) && counts(field);
  const { ExtraDataArray, TransactionDetails, ...fields } = sale;
  for (const field of OWN_BOOKING) delete (fields as Record<string, unknown>)[field];
  return JSON.stringify([
    // To be confirmed is no edit. It is written all the same, to match what an older version of the program has noted.
    plain({ ...fields, Confirmed: true }, isCompared),
    sale.Customer?.ContactId ?? sale.CustomerId ?? '',
    customerGroupOf(sale) ?? '',
    ExtraDataArray.map(({ Value }) => Value || ''),
    TransactionDetails.map((line) => JSON.stringify(plain(line, isCompared))).sort(),
  ]);
}

/** What `goodsOf` has written. The lines come last, also in what an older version of the program has noted. */
export function readGoods(goods: string) {
  const [fields, ...others] = JSON.parse(goods) as [Partial<Transaction>, ...unknown[]];
  return { fields, others, lines: others.at(-1) as string[] };
}

/** Whether the line is as it went out with a new sale. If it is not on the stored one, others have taken it off. */
export function wasFirstSent(sale: Transaction, line: TransactionDetail): boolean {
  const first = sale.Id ? undefined : sale.knownGoods?.at(0);
  return !!first && readGoods(first).lines.includes(JSON.stringify(plain(line, isEdited)));
}

/** The type that a stored sale had when it was opened. */
export function openedAs({ knownGoods }: Transaction): TransactionType {
  const first = knownGoods?.at(0);
  return (first && readGoods(first).fields.TransactionType) || TransactionType.Invoice;
}

/** Times to the minute; nothing, whether it is left out, null, 0 or empty, is left out. */
function plain(value: unknown, isEdited: (field: string) => boolean): unknown {
  if (dayjs.isDayjs(value)) return value.startOf('minute').valueOf();
  if (Array.isArray(value)) return value.length ? value.map((entry) => plain(entry, isEdited)) : undefined;
  if (typeof value !== 'object' || !value) return value || undefined;
  const fields = Object.entries(value).filter(([field]) => isEdited(field));
  return Object.fromEntries(
    fields.sort(([a], [b]) => (a < b ? -1 : 1)).map(([field, own]) => [field, plain(own, isEdited)]),
  );
}
