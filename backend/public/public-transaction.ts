import { partReturnOf } from '@model/transaction/statuses/till-notes';
import type { CompanyContext } from '../frame/context';
import { ledgerRowsOf } from '../ledgers/ledger';
import { type Fields, pick } from '../storage/fields';
import { subscribers } from '../subscribers/subscribers';
import type { Line, StoredTransaction } from '../transactions/transaction-schema';

const HEAD = [
  'TransactionId',
  'Id',
  'StoreId',
  'TransactionType',
  'Confirmed',
  'Notes',
  'TransactionDateTime',
  'DueDateTime',
  'ExpirationDateTime',
  'PickupDateTime',
  'DeliveryDateTime',
  'BookingDateTime',
  'BookingEndDateTime',
  'SurchargeDiscountPercentage',
  'SurchargeDiscountAmount',
  // It tells whether the taxes of old lines were added.
  'Calc_TotalCalculatedIncludingTaxBeforeSurchargeDiscount',
  // Of the staff, a document names only who sold it.
  'InsertedBy',
];
const LINE = [
  'TransactionDetailId',
  'Id',
  'OfflinePrefix',
  'StoreId',
  'ItemId',
  'CategoryId',
  'GroupId',
  'IsGrouped',
  'Notes',
  'Price',
  'OriginalPrice',
  'Quantity',
  'Amount',
  'TurnaroundTimeMinutes',
  'BookingDateTime',
  'BookingWith',
];
const ITEM = [
  'ItemId',
  'Name',
  'CategoryId',
  'Attributes',
  'Pieces',
  'SoldBy',
  'UnitText',
  'IsAddOn',
  'AllowAddOns',
  'AllowAddSubitems',
  'ProgressTracking',
  'CollectionTracking',
  'DueDateTimeTracking',
];
const PAYMENT = ['Id', 'PaymentMethodId', 'Amount', 'PaymentDateTime'];

const pickAll = (rows: object[], names: string[]) => rows.map((row) => pick(row, names));

/**
 * What a transaction's tags and totals need, without its customer. It holds no contact's GUID, since that is the key
 * of an invitation to sign up.
 * @param options `withReceipts`: the card terminals' receipts come along
 */
export function publicTransaction(context: CompanyContext, sale: StoredTransaction, { withReceipts = false } = {}) {
  const { LoyaltyPoints, InStoreCredits } = ledgerRowsOf(context, sale.TransactionId);
  const receipt = withReceipts ? ['ProcessorReceipt'] : [];
  return {
    ...pick(sale, [...HEAD, ...receipt]),
    TransactionDetails: sale.TransactionDetails.map(publicLine),
    // Of the notes, only what has come back: the rest of the order still stands.
    TransactionStatuses: sale.TransactionStatuses.map((row) => ({
      ...pick(row, ['Status', 'StatusDateTime']),
      ...(partReturnOf({ TransactionStatuses: [row] }) && pick(row, ['Notes'])),
    })),
    Payments: sale.Payments.map((payment) => ({
      ...pick(payment, [...PAYMENT, ...receipt]),
      PaymentTaxes: pickAll(payment.PaymentTaxes, ['TaxId', 'Rate', 'Amount']),
    })),
    LoyaltyPoints: pickAll(LoyaltyPoints, ['Points']),
    InStoreCredits: pickAll(InStoreCredits, ['Amount']),
    Subscriber: sale['SubscriberId'] ? { AutoPayment: isPaidAutomatically(context, sale) } : null,
  };
}

function publicLine(line: Line): Fields {
  return {
    ...pick(line, LINE),
    Item: line.Item && pick(line.Item, ITEM),
    TransactionDetailTaxes: pickAll(line.TransactionDetailTaxes, ['TaxId', 'Rate', 'IsInclusive']),
    Processes: pickAll(line.Processes, ['Id', 'PercentageProcessed']),
    Collections: pickAll(line.Collections, ['Id']),
  };
}

/** The users whose names its public form can show. */
export function staffNamedBy({ InsertedBy, TransactionDetails }: StoredTransaction): unknown[] {
  return [InsertedBy, ...TransactionDetails.map((line) => line['BookingWith'])];
}

export function isPaidAutomatically(context: CompanyContext, sale: StoredTransaction): boolean {
  return subscribers.find(context, sale['SubscriberId'])?.['AutoPayment'] === true;
}
