import { RecipientType } from '@model/templates/recipient-type';
import type { Transaction } from '@model/transaction/transaction';

export type StaffRecipient = RecipientType.AllocatedTo | RecipientType.PickupBy | RecipientType.DeliveryBy;

/** An address or phone number, or why there is none. Without either, the message is dropped without a word. */
export interface Lookup {
  recipient?: string | null;
  refusal?: string;
}

/** The user whom a template for staff addresses. */
export function staffMemberOf(transaction: Transaction, type: StaffRecipient): string | null | undefined {
  switch (type) {
    case RecipientType.AllocatedTo:
      return transaction.TransactionDetails.find((line) => line.BookingWith)?.BookingWith;
    case RecipientType.PickupBy:
      return transaction.PickupBy;
    case RecipientType.DeliveryBy:
      return transaction.DeliveryBy;
  }
}

/** A template without categories covers every transaction. */
export function coversAnyLine(categories: readonly string[], { TransactionDetails }: Transaction): boolean {
  return !categories.length || TransactionDetails.some((line) => categories.includes(line.Item?.CategoryId ?? ''));
}
