import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { paymentMethods, registers } from '../settings/settings-records';
import { parseList } from '../storage/fields';

/** By register. "Card" is a terminal that the till does not drive; "Member card" only earns points. */
const METHODS: Record<string, string[]> = {
  'Front counter': ['Cash', 'Card', 'Pay terminal', 'Store credit', 'Loyalty points', 'Member card'],
  'Fitting room': [
    'Cash',
    'Countertop terminal',
    'Pay online',
    'Stripe',
    'Bank transfer',
    'Store credit',
    'Loyalty points',
    'Member card',
  ],
};

/** Leaves print, text, done, collected and pay, with convert and confirm for the orders that wait for them. */
const QUICK_ACTIONS = {
  Email: false,
  HttpRequest: false,
  Edit: false,
  SetExtraFields: false,
  Duplicate: false,
  ReturnRefund: false,
  Void: false,
  Delete: false,
  Outsource: false,
};

/** Trims a store's registers, which offer everything for the tests' sake, to what a real counter uses. */
export function trimRegisters(context: StoreContext): void {
  const names = new Map(paymentMethods.list(context).map(({ PaymentMethodId, Name }) => [PaymentMethodId, Name]));
  for (const register of registers.list(context)) {
    const listed = parseList(register['PaymentMethods'], z.looseObject({ PaymentMethodId: z.string() }));
    const kept = METHODS[String(register['Name'])].flatMap((name) =>
      listed.filter(({ PaymentMethodId }) => names.get(PaymentMethodId) === name),
    );
    registers.update(context, register, {
      PaymentMethods: JSON.stringify(kept),
      QuickActionSettingsJson: JSON.stringify(QUICK_ACTIONS),
    });
  }
}
