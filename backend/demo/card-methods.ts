/*
 * Creates the demo store's card payment methods and then puts them on each of its registers. The
 * methods come first, because a register refers to them by the ids that `create` gives.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { PAYMENT_PROCESSORS } from '../settings/payment-processors';
import { paymentMethods, registers } from '../settings/settings-records';
import { parseList } from '../storage/fields';

/** One payment method for each way of taking a card, offered on every register of the store. */
export function addCardMethods(context: StoreContext): void {
  const counters = registers.list(context);
  // The processors are taken by position, so this depends on the order of `PAYMENT_PROCESSORS`.
  // The settings are JSON text inside JSON text and have to be parsed twice.
  const [countertop, ownPay] = PAYMENT_PROCESSORS.map(({ PaymentProcessorId, ExtraFields }) => {
    const settings = parseList(ExtraFields, z.string()).map((Key) => ({ Key, Value: 'DEMO-1' }));
    return JSON.stringify({ Key: PaymentProcessorId, Value: JSON.stringify(settings) });
  });
  const offered = [
    { Name: 'Countertop terminal', Processor: countertop },
    { Name: 'Pay terminal', Processor: ownPay },
    { Name: 'Pay online', Processor: ownPay, EcommerceRegisterId: counters.at(0)?.['RegisterId'] },
    { Name: 'Stripe', StripeUserId: 'acct_demo' },
  ].map((method) => {
    const { PaymentMethodId } = paymentMethods.create(context, { UsedFor: 0, AccountCode: '', ...method });
    return { PaymentMethodId, CashFloat: 0 };
  });

  for (const register of counters) {
    // Methods already on the register stay in front, and the loose object keeps all their fields.
    const listed = parseList(register['PaymentMethods'], z.looseObject({}));
    registers.update(context, register, { PaymentMethods: JSON.stringify([...listed, ...offered]) });
  }
}
