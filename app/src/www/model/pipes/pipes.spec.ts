/*
 * Checks the pipes as plain calls: those without dependencies are constructed directly, while the
 * two that read the shop's state come from the injector after `openShop` has set that state up.
 */
import { TestBed } from '@angular/core/testing';
import { TransactionType } from '@core/state/transaction-type';
import { describe, expect, it } from 'vitest';
import { openShop } from '../transaction/testing/shop';
import { TransactionStatusCode as Status } from '../transaction/transaction-status';
import { DateOrderPipe } from './date-order-pipe';
import { OrderByPipe } from './order-by-pipe';
import { PaymentMethodIdToNamePipe } from './payment-method-id-to-name-pipe';
import { TransactionTypePipe } from './transaction-type-pipe';
import { UserIdToDisplayNamePipe } from './user-id-to-display-name-pipe';

describe('model pipes', () => {
  it('names transaction types', () => {
    const pipe = new TransactionTypePipe();
    expect(pipe.transform(TransactionType.Quote, true, true)).toBe('quotes');
    expect(pipe.transform(TransactionType.PickupDelivery, true)).toBe('pickup & delivery');
    expect(pipe.transform(TransactionType.DropDelivery, false, true)).toBe('Drop & Deliveries');
  });

  // Names compare by locale, so "A" precedes "b", and the row without a name comes first unless
  // the order is descending. In the last case rows 2 and 4 both lack points and tie, so `-id` puts
  // 4 before 2; then 9 precedes 10, as numbers and not as texts.
  it.each([
    ['-Name', [3, 1, 2, 4]],
    ['+Name', [4, 2, 1, 3]],
    [
      ['Customer.Points', '-id'],
      [4, 2, 3, 1],
    ],
  ])('orders a copy by %j', (order, ids) => {
    // Sorting a frozen array in place would throw, so this also proves that the pipe copies.
    const rows = Object.freeze([
      { id: 1, Name: 'b', Customer: { Points: 10 } },
      { id: 2, Name: 'A' },
      { id: 3, Name: 'c', Customer: { Points: 9 } },
      { id: 4 },
    ]);
    expect(new OrderByPipe().transform(rows, order).map(({ id }) => id)).toEqual(ids);
  });

  it('orders statuses by time, and by code when they were recorded together', () => {
    const rows = [
      { Status: Status.COLLECTEDBYSTORE, StatusDateTime: '2024-03-05T10:01:59' },
      { Status: Status.PAID, StatusDateTime: '2024-03-05T10:00:00' },
      { Status: Status.DONE, StatusDateTime: '2024-03-05T09:00:00' },
    ];
    // The pipe sorts `rows` itself, so the codes are read out at once, and the second call starts
    // from the order that the first one left.
    const codes = (direction: 1 | -1) => new DateOrderPipe().transform(rows, direction).map((row) => row.Status);
    expect(codes(-1)).toEqual([90, 40, 70]);
    expect(codes(1)).toEqual([70, 40, 90]);
  });

  it('names users and payment methods', () => {
    const { state } = openShop();
    const users = TestBed.inject(UserIdToDisplayNamePipe);
    // An id that matches no user falls back to the app's name, whereas an empty id means that
    // there was no user at all.
    const names = [users.transform('sam'), users.transform('gone'), users.transform(''), users.transform('', 'App')];
    expect(names).toEqual(['Sam', state.appName, 'Customer', `${state.appName} - Online`]);
    const methods = TestBed.inject(PaymentMethodIdToNamePipe);
    expect(['cash', 'gone', null].map((id) => methods.transform(id))).toEqual(['Cash', 'Unknown', '']);
  });
});
