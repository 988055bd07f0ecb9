/*
 * Checks that a sale which puts off its costly fields ends up equal to one filled at once, and
 * that edits survive the late filling. A sale is turned into a JSON row, and both kinds of model
 * are built from that row.
 */
import { TestBed } from '@angular/core/testing';
import { LogProvider } from '@core/log/log-provider';
import { Utilities } from '@core/utilities/utilities';
import { expect, it } from 'vitest';
import { filled } from '../entity';
import { listedTransaction } from './listed-transaction';
import { CUSTOMER, GST, line, openShop } from './testing/shop';
import type { SavedTransaction } from './transaction';

function openList() {
  const { factory } = openShop();
  const sale = filled(factory.createTransaction(), {
    Id: 7,
    Customer: CUSTOMER,
    TransactionDetails: [line(20, { Id: 5, Quantity: 2, TransactionDetailTaxes: [GST] }, { ProgressTracking: true })],
    TransactionStatuses: [{ Status: 70, StatusDateTime: '2024-03-05T01:00:00.000Z' }],
    Payments: [{ Id: 1, PaymentMethodId: 'cash', Amount: 15, PaymentDateTime: '2024-03-05T01:00:00.000Z' }],
    PickupDateTime: '2024-03-06T01:00:00.000Z',
    ExtraData: '[{"Key":"Rack","Value":"9"}]',
  });
  // No row that comes from the back-end has been told of.
  const row = JSON.parse(Utilities.stringify({ ...sale, told: undefined })) as SavedTransaction;
  // Each call builds a new model, so fields read in one comparison are still pending in the next.
  return { factory, row, listed: () => listedTransaction(factory, TestBed.inject(LogProvider), row) };
}

it('equals the model that is made at once, also as a copy', () => {
  const { factory, row, listed } = openList();
  const whole = Utilities.getObjectCopy(filled(factory.createTransaction(), row));

  expect(Utilities.getObjectCopy(listed())).toEqual(whole);
  expect(Utilities.getObjectCopy(filled(factory.createTransaction(), listed()))).toEqual(whole);
  expect(listed().TransactionIds).toBe('W5');
});

it('keeps what was changed before the rest was read', () => {
  const sale = openList().listed();
  sale.Notes = 'Call first';
  // Customer is a deferred field: its setter first fills in all of them from the row, then writes
  // null, so the row's customer cannot come back.
  sale.Customer = null;
  sale.TransactionDetails[0].Quantity = 3;
  sale.refreshCalculations();

  // 3 pieces at 20 make 60, and the 15 paid leaves 45.
  expect(sale).toMatchObject({ Notes: 'Call first', Customer: null, TotalCalculatedIncludingTax: 60, TotalDue: 45 });
});
