import { keptInPlace } from '@core/utilities/texts';
import type { Transaction } from '@model/transaction/transaction';

/** The customer's name and first phone number; empty without a customer. */
export function customerLine({ Customer }: Transaction): string {
  const unbrokenPhone = Customer?.PhoneNums.at(0)?.replaceAll(' ', '\u00a0').replaceAll('-', '-\u2060');
  return [keptInPlace(Customer?.DisplayName ?? ''), unbrokenPhone].filter(Boolean).join(' | ');
}
