import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest } from '@backend/testing/controls-types';
import { test as base } from '../../fixtures';
import { TransactionDialog } from '../../pages/transaction-dialog';

export const STATUS = {
  PARKED: 10,
  QUOTE: 20,
  CONVERTED: 37,
  ONACCOUNT: 50,
  LAYBY: 60,
  PAID: 70,
  PROGRESSED: 80,
  DONE: 90,
  VOIDED: 100,
  EDITED: 120,
  COLLECTEDBYCUSTOMER: 130,
  COMPLETED: 140,
  RETURNED: 200,
};

export interface StoredSale {
  TransactionId: string;
  CustomerId: string;
  TransactionStatuses: { Status: number }[];
  TransactionDetails: { Quantity: number; Processes: object[]; Collections: object[] }[];
  Payments: { Amount: number; ProcessorRef?: string }[];
}

export const ALICE = 'Alice Morgan';

/** Three shirts for Alice, unless told otherwise. */
export function addOrder(backend: TestCompany, order: Partial<OrderRequest> = {}): Promise<StoredSale> {
  return backend.addOrder({ customer: ALICE, lines: [{ item: 'Shirt', quantity: 3 }], ...order });
}

/** The status codes of every stored sale. */
export async function statuses(backend: TestCompany): Promise<number[][]> {
  return (await backend.sales<StoredSale>()).map((sale) => sale.TransactionStatuses.map(({ Status }) => Status));
}

interface Fixtures {
  dialog: TransactionDialog;
  /** Brings Alice's paid order to the pay page, to be given back. */
  startReturn: () => Promise<void>;
}

export const test = base.extend<Fixtures>({
  dialog: ({ page }, use) => use(new TransactionDialog(page)),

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
