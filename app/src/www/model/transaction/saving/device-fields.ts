import type { Transaction } from '../transaction';

/** What only one till needs to know of a sale. It is no part of an edit, and the back-end does not keep it. */
export const DEVICE_FIELDS: readonly (keyof Transaction)[] = [
  'wasSent',
  'sentSchedule',
  'knownRefund',
  'cartOf',
  'knownGoods',
  'told',
  'wasMadeAt',
  'lateDelivery',
  'paidWhenCompleted',
  'isExisting',
  'returnedSale',
  'ShowDetails',
];
