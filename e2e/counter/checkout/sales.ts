import type { TestCompany } from '@backend/testing/controls-client';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { expect } from '@playwright/test';
import type { Till } from '../../pages/till';

interface StoredSale {
  Payments: { Amount: number }[];
  TransactionStatuses: { Status: number }[];
}

/** Builds a sale from the tiles of one layout, and opens the pay page. */
export async function ringUp(till: Till, layout: string, items: string[], customer?: string): Promise<void> {
  if (customer) await till.cart.chooseCustomer(customer);
  await till.grid.showLayout(layout);
  for (const item of items) await till.grid.pick(item);
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
}

/** Goods from the shelf for $42, with no work to wait for. */
export const GOODS = ['Cedar hanger', 'Cedar hanger', 'Garment bag', 'Garment bag'];

/** The payments and the statuses of every stored sale. */
export async function books(backend: TestCompany): Promise<{ paid: number[]; statuses: string[] }[]> {
  return (await backend.sales<StoredSale>()).map(({ Payments, TransactionStatuses }) => ({
    paid: Payments.map(({ Amount }) => Amount),
    statuses: TransactionStatuses.map(({ Status }) => TransactionStatusCode[Status]),
  }));
}

export async function saves(backend: TestCompany, method: 'POST' | 'PUT'): Promise<number> {
  const calls = await backend.calls('Transactions');
  return calls.filter((call) => call.method === method && /^transactions(\/\d+)?$/i.test(call.path)).length;
}
