import type { TransactionDetail } from '@model/transaction/transaction-detail';

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';

/** Two letters that tell a line from the others of its order. A barcode has no room for more, nor for small letters. */
export function lineMark({ TransactionDetailId }: TransactionDetail): string {
  const number = Number.parseInt((TransactionDetailId ?? '').slice(0, 4), 16);
  return [number / LETTERS.length, number].map((part) => LETTERS[Math.floor(part) % LETTERS.length]).join('');
}
