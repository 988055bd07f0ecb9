import { untracked } from '@angular/core';
import type { LogProvider } from '@core/log/log-provider';
import { filled } from '../entity';
import { omit } from '../json-twins';
import type { ModelFactory } from '../model-factory';
import type { SavedTransaction, Transaction } from './transaction';

/** Nearly all the time that a model takes goes into these, and a list reads them for the rows on show only. */
const OWED = [
  'Customer',
  'TransactionDetails',
  'Payments',
  'LoyaltyPoints',
  'InStoreCredits',
  'TransactionIds',
  'BookingDateTime',
  'BookingEndDateTime',
  'BookingWith',
  'PickupAddress',
  'DeliveryAddress',
  'EditHistory',
  'EditHistoryArray',
  'told',
] as const;

const makers = new WeakMap<Transaction, () => Transaction>();

/** Replaces what is owed by plain fields. */
export function complete(sale: Transaction): Transaction {
  const make = makers.get(sale);
  if (!make) return sale;
  makers.delete(sale);
  const made = untracked(make);
  for (const name of OWED) {
    Object.defineProperty(sale, name, { value: made[name], writable: true, enumerable: true, configurable: true });
  }
  return sale;
}

const OWED_FIELDS = Object.fromEntries(
  OWED.map((name) => [
    name,
    {
      get(this: Transaction): unknown {
        return complete(this)[name];
      },
      set(this: Transaction, value: unknown): void {
        Reflect.set(complete(this), name, value);
      },
      enumerable: true,
      configurable: true,
    },
  ]),
);

/** A transaction of a long list. What takes long is made when it is first read, from the row, which must not change. */
export function listedTransaction(
  { createTransaction }: ModelFactory,
  log: LogProvider,
  row: SavedTransaction,
): Transaction {
  const sale = createTransaction();
  const hasTotals = Object.keys(sale).every((name) => !name.startsWith('Calc_') || name in row);
  if (!hasTotals) return filled(sale, row);
  sale.updateFrom(omit(row, OWED), { recalculate: false });
  makers.set(sale, () => log.muted(() => filled(createTransaction(), row)));
  return Object.defineProperties(sale, OWED_FIELDS);
}
