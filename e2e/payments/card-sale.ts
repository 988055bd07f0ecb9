import type { TestCompany } from '@backend/testing/controls-client';
import { expect } from '../fixtures';
import type { Till } from '../pages/till';

interface SavedPayment {
  Amount: number;
  PaymentMethodId: string;
  ProcessorRef?: string;
  ProcessorReceipt?: string;
}

const HANGER_BAG_AND_ROLLER = ['9300000000033', '9300000000026', '9300000000019'];
export const TOTAL = 26.5;

/** Takes a sale of `TOTAL` to the pay page. */
export async function ringUp(till: Till, customer?: string): Promise<void> {
  if (customer) await till.cart.chooseCustomer(customer);
  for (const [index, code] of HANGER_BAG_AND_ROLLER.entries()) {
    await till.cart.scan(code);
    await expect(till.cart.lines).toHaveCount(index + 1);
  }
  await till.cart.pay();
}

/** A payment that the terminal has not been sent yet cannot be finished there. */
export const terminalHasAnswered = (backend: TestCompany) =>
  expect.poll(() => backend.calls('PaymentProcessors/ProcessPayment')).toMatchObject([{ outcome: 200 }]);

/** The processors' books and the saved card payments must both hold exactly these amounts. Returns the payments. */
export async function expectCharged(backend: TestCompany, amounts: number[]): Promise<SavedPayment[]> {
  const methods = await backend.records('PaymentMethods');
  const cardMethodIds = methods
    .filter((method) => method['Processor'] ?? method['StripeUserId'])
    .map((method) => method['PaymentMethodId']);
  const payments = (await backend.sales<{ Payments: SavedPayment[] }>())
    .flatMap((sale) => sale.Payments)
    .filter(({ PaymentMethodId }) => cardMethodIds.includes(PaymentMethodId));
  const charges = await backend.charges();

  expect(charges.map(({ amount }) => amount)).toEqual(amounts);
  // Stripe's payments are saved without a reference.
  expect(payments.map(({ Amount, ProcessorRef }) => [Amount, ProcessorRef ?? ''])).toEqual(
    charges.map(({ amount, channel, processorRef }) => [amount, channel === 'stripe' ? '' : processorRef]),
  );
  return payments;
}
