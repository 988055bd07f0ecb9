/*
 * Plays the other side of a conflict: changes to a sale that the till under test has not heard of,
 * and a second window that competes with the first. `change` writes straight to the backend, past
 * any open page, and most entries of `ELSEWHERE` are built on it. The window helpers belong
 * together: one opens the pair, the other cuts the line while both wait for an answer.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { ALICE, expect, STATUS, type StoredSale } from '../counter/saved-transaction/fixtures';
import { PinPad } from '../pages/pin-pad';
import { Shell } from '../pages/shell';
import { TransactionDialog } from '../pages/transaction-dialog';

/** The call that stores a changed sale. */
export const UPDATE = { path: 'Transactions', method: 'PUT' };

export type Order = StoredSale & { Calc_TotalDue: number; Notes?: string };

/**
 * Works on the first sale of the company. The whole record is sent back with the changes laid over
 * it, field by field at the top level: a list such as `Payments` is replaced, not extended, so a
 * caller who wants to keep its rows has to pass them along.
 */
export async function change(backend: TestCompany, changes: (stored: Order) => object): Promise<void> {
  const [{ TransactionId }] = await backend.sales<Order>();
  const stored = await backend.record<Order>('Transactions', TransactionId);
  await backend.call('PUT', 'Transactions/1', { ...stored, ...changes(stored) });
}

/** What another till does. */
export const ELSEWHERE = {
  'added to': (backend: TestCompany) =>
    change(backend, ({ TransactionDetails: [line] }) => ({
      TransactionDetails: [{ ...line, Quantity: 2 }],
      Calc_TotalCalculatedIncludingTax: 24,
    })),
  'part paid': async (backend: TestCompany) => {
    const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
    await change(backend, () => ({ Payments: [{ PaymentMethodId, Amount: 5 }] }));
  },
  voided: (backend: TestCompany) => change(backend, () => ({ TransactionStatuses: [{ Status: STATUS.VOIDED }] })),
  deleted: async (backend: TestCompany) => {
    await backend.call('POST', 'Transactions/DeleteTransaction', (await backend.sales())[0]);
  },
};

export async function openFromMenu(page: Page, entry: string): Promise<void> {
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  await dialog.choose(entry);
}

/** The till's two windows, when one is open. */
export async function openSecondWindow(page: Page, backend: TestCompany): Promise<Page[]> {
  // A page in the same browser context shares its storage with the first one, unlike a page on
  // another device.
  const other = await page.context().newPage();
  await other.goto('/app/pin');
  await new PinPad(other).enter(backend.users.owner.pin);
  await new Shell(other).waitUntilOpen();
  return [page, other];
}

/** Neither window has heard of what the other does when the line fails. Gives the one that is then told this. */
export async function loseLineDuring(backend: TestCompany, windows: Page[], presses: Promise<void>[], told: string) {
  // The caller must have put these calls on hold and started the presses before. Two held calls
  // show that both windows are waiting.
  const path = 'Transactions/GetBy';
  await Promise.all(presses);
  await expect
    .poll(async () => (await backend.calls(path)).filter(({ outcome }) => outcome === 'held'))
    .toHaveLength(2);
  // The line goes down before the calls are let go. The other way round, one window could still
  // learn what the other had stored.
  await backend.goDown();
  await backend.release();
  const isTold = (window: Page) => window.getByText(told).isVisible();
  // Sorting puts `false` before `true`, so this passes whichever window is told, but not when both
  // are or neither is.
  await expect
    .poll(async () => (await Promise.all(windows.map(isTold))).sort(), { timeout: 45_000 })
    .toEqual([false, true]);
  const late = (await isTold(windows[0])) ? windows[0] : windows[1];
  await new Shell(late).answer('OK');
  return late;
}
