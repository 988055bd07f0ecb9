import { Utilities } from '@core/utilities/utilities';
import { type Address, storedAddressText } from '@model/contact/address';
import type { Transaction } from '@model/transaction/transaction';

const ADDRESSES = ['PickupAddress', 'DeliveryAddress'] as const;

/** A customer's move. Addresses are compared as they read. */
export interface Move {
  from: string;
  to: Address;
}

/** An order keeps its addresses as texts. Sends what goes to the old one to the new one, and tells whether anything did. */
export function followMove(order: Pick<Transaction, (typeof ADDRESSES)[number]>, { from, to }: Move): boolean {
  const behind = ADDRESSES.filter((field) => storedAddressText(order[field]) === from);
  for (const field of behind) order[field] = Utilities.stringify(to);
  return behind.length > 0;
}
