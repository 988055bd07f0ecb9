/*
 * Checks which store a sale's work goes to once stampForSave has run, for sales that are new,
 * parked, converted, edited or sent back. A row lays a few fields over an empty sale and names the
 * expected OutsourcedStoreId; undefined means that the register's default was not filled in.
 */
import type { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { expect, it } from 'vitest';
import { stampForSave } from './save-steps';

/**
 * The ids are strings because a numeric 0 would be falsy, and the first row would then pass for an
 * unsaved status.
 */
const saved = (...codes: Status[]) => codes.map((code, index) => ({ Status: code, TransactionStatusId: `${index}` }));
/**
 * An earlier state that names a store, on a sale that names none now, is what
 * isBackFromOutsourcing looks for.
 */
const SENT_BACK = [{ Object: { OutsourcedStoreId: 'plant' } }];

it.each([
  ['a new sale', {}, 'plant'],
  ['a new sale that the cashier has sent elsewhere', { OutsourcedStoreId: 'north' }, 'north'],
  ['a parked sale', { Id: 1, TransactionStatuses: [{ Status: Status.PAID }] }, 'plant'],
  [
    'a booking that becomes an invoice',
    { Id: 1, TransactionStatuses: [...saved(Status.BOOKED), { Status: Status.CONVERTED }] },
    'plant',
  ],
  ['an order that is paid at its collection', { Id: 1, TransactionStatuses: saved(Status.ONACCOUNT) }, undefined],
  [
    'an order that is edited',
    { Id: 1, TransactionStatuses: [...saved(Status.PAID), { Status: Status.EDITED }] },
    undefined,
  ],
  [
    'an order that another store works on',
    { Id: 1, OutsourcedStoreId: 'north', TransactionStatuses: saved(Status.ONACCOUNT) },
    'north',
  ],
  [
    'a booking that was sent back',
    { Id: 1, TransactionStatuses: [{ Status: Status.CONVERTED }], EditHistoryArray: SENT_BACK },
    undefined,
  ],
])('where all new work goes to another store, tells who works on %s', (_, fields, worker) => {
  const sale = {
    TransactionDetails: [],
    TransactionStatuses: [],
    EditHistoryArray: [],
    ...fields,
  } as unknown as Transaction;
  stampForSave(sale, { currentRegister: { OutsourcingSettings: { DefaultStoreId: 'plant' } } } as StateProvider);
  expect(sale.OutsourcedStoreId).toBe(worker);
});
