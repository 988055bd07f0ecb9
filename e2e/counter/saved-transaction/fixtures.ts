/*
 * Extends the shared test with what the stored-sale journeys need: a transaction dialog on the
 * test's page, and a ready-made way into a return. The helpers beside it add an order straight to
 * the backend and read back the statuses, so that a test can compare them before and after its
 * steps.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest } from '@backend/testing/controls-types';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { test as base } from '../../fixtures';
import { TransactionDialog } from '../../pages/transaction-dialog';

export { TransactionStatusCode as STATUS };

export interface StoredSale {
  TransactionId: string;
  CustomerId: string;
  TransactionStatuses: { Status: TransactionStatusCode }[];
  TransactionDetails: { Quantity: number; Processes: object[]; Collections: object[] }[];
  Payments: { Amount: number; ProcessorRef?: string }[];
}

export const ALICE = 'Alice Morgan';

/** Three shirts for Alice, unless told otherwise. */
export function addOrder(backend: TestCompany, order: Partial<OrderRequest> = {}): Promise<StoredSale> {
  // The spread comes last, so a given key replaces its default whole: other lines take the place
  // of the shirts and are not added to them.
  return backend.addOrder({ customer: ALICE, lines: [{ item: 'Shirt', quantity: 3 }], ...order });
}

/** The status codes of every stored sale. */
export async function statuses(backend: TestCompany): Promise<TransactionStatusCode[][]> {
  return (await backend.sales<StoredSale>()).map((sale) => sale.TransactionStatuses.map(({ Status }) => Status));
}

interface Fixtures {
  dialog: TransactionDialog;
  /** Brings Alice's paid order to the pay page, to be given back. */
  startReturn: () => Promise<void>;
}

export const test = base.extend<Fixtures>({
  dialog: ({ page }, use) => use(new TransactionDialog(page)),

  // Hands over a function, so nothing happens until the test calls it. It signs in by itself.
  startReturn: ({ backend, signIn, dialog, till }, use) =>
    use(async () => {
      await addOrder(backend, { state: 'paid' });
      await signIn();
      await dialog.open(ALICE);
      await dialog.choose('Refund / Return');
      await till.cart.pay();
    }),
});

export { expect } from '../../fixtures';
