import type { Transaction } from '@model/transaction/transaction';

/** The customer's name and first phone number; empty without a customer. */
export function customerLine({ Customer }: Transaction): string {
  return [Customer?.DisplayName, Customer?.PhoneNums.at(0)].filter(Boolean).join(' | ');
}
