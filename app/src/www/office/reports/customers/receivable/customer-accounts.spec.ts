/*
 * Checks that CustomerAccounts pages through a customer's transactions until it has them all, and
 * gives null instead of a partial list when a later page fails.
 */
import { TestBed } from '@angular/core/testing';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { dayjs } from '@core/utilities/dates';
import type { Contact } from '@model/contact/contact';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { CustomerAccounts } from './customer-accounts';

it('lists every transaction of a large customer, or none', async () => {
  // 1200 records make pages of 500, 500 and 200, and the short last page ends the reading. The
  // empty Customer object counts as present, so no contact is looked up, which the empty
  // IndexedDbProvider stub could not serve.
  const stored = Array.from({ length: 1200 }, (_, Id) => ({ Id, Customer: {} }));
  const get = vi.fn((_path: string, query: string) => {
    const skip = Number(new URLSearchParams(query).get('skip'));
    return of<object | null>({ Transactions: stored.slice(skip, skip + 500) });
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: HttpServiceProvider, useValue: { get } },
      { provide: IndexedDbProvider, useValue: {} },
    ],
  });
  const days = { from: dayjs('2026-01-01'), to: dayjs('2026-12-31') };
  const list = () =>
    TestBed.inject(CustomerAccounts).getTransactions(
      { Customer: { ContactId: 'c' } as Contact, TransactionIds: [] },
      days,
    );
  expect(await list()).toEqual(stored);

  // These replies are used before the stub's own: a full first page forces a second call, which
  // delivers null.
  get.mockReturnValueOnce(of({ Transactions: stored.slice(0, 500) })).mockReturnValueOnce(of(null));
  expect(await list()).toBeNull();
});
