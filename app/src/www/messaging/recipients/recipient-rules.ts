import type { staffOf } from '@model/transaction/told';
import type { Transaction } from '@model/transaction/transaction';

export type StaffRecipient = keyof ReturnType<typeof staffOf>;

/** An address or phone number, or why there is none. Without either, the message is dropped without a word. */
export interface Lookup {
  recipient?: string | null;
  refusal?: string;
}

/** A template without categories covers every transaction. */
export function coversAnyLine(categories: readonly string[], { TransactionDetails }: Transaction): boolean {
  return !categories.length || TransactionDetails.some((line) => categories.includes(line.Item?.CategoryId ?? ''));
}
