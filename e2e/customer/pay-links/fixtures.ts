/*
 * Provides the pay-link tests with a page object on the journey's own page and with visitors in a
 * separate browser context, along with helpers that prepare orders and payments on the back-end. A
 * typical test adds an order, pays part of it as a till would, and then opens the link as a
 * visitor.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest } from '@backend/testing/controls-types';
import { expect, test as base } from '../../fixtures';
import { PayLink } from '../../pages/pay-link';
import type { StoredOrder } from '../../counter/transaction-list/orders';

export const AMOUNT_CHANGED = 'The amount due has changed. Please reload the page.';
export const METHODS = ['Pay online', 'Stripe'];

export const test = base.extend<{ link: PayLink; visitor: () => Promise<PayLink> }>({
  company: { cardMethods: true },

  /** The journey's own page, which has no session unless the journey signs in. */
  link: ({ page }, use) => use(new PayLink(page)),

  /** Opens a window in a browser that has no session. */
  visitor: async ({ browser, backend, baseURL }, use) => {
    // Collected for the whole context, so errors from each window opened through visitor count.
    // They are compared after the test has finished, when late ones have arrived too.
    const errors: Error[] = [];
    const context = await browser.newContext({ baseURL });
    context.on('weberror', (event) => errors.push(event.error()));
    await context.addCookies([backend.cookie]);
    await use(async () => new PayLink(await context.newPage()));
    await context.close();
    expect(errors, 'errors in the visitor’s pages').toEqual([]);
  },
});

export async function takeOnlinePaymentsBy(backend: TestCompany, name: string): Promise<void> {
  const { RegisterId } = await backend.record<{ RegisterId: string }>('Registers', 'Front counter');
  const method = await backend.record('PaymentMethods', name);
  await backend.call('POST', `PaymentMethods/SetForEcommerce?registerId=${RegisterId}`, method);
}

/** Two shirts for $13, on account. */
export function addOrder(backend: TestCompany, fields: Partial<OrderRequest> = {}): Promise<StoredOrder> {
  // The given fields come last, so a caller can replace the customer or the lines and keep the
  // rest.
  return backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt', quantity: 2 }], ...fields });
}

/** Saves a change as another till would. */
export async function changeAtTill(
  backend: TestCompany,
  { TransactionId }: StoredOrder,
  changes: object,
): Promise<void> {
  // The whole stored record is sent back with the changes laid over it. A field in changes
  // replaces the stored one: the Payments from payAtTill take the place of the earlier list in
  // what is sent.
  const stored = await backend.call('GET', `Transactions/${TransactionId}`);
  await backend.call('PUT', 'Transactions/1', { ...stored, ...changes });
}

export async function payAtTill(backend: TestCompany, order: StoredOrder, Amount: number): Promise<void> {
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
  await changeAtTill(backend, order, { Payments: [{ PaymentMethodId, Amount }] });
}
