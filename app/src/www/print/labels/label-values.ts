import { categoryPieces } from '@model/transaction/line-groups';
import type { PrintTemplate } from '@model/templates/print-template';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

export const isAddOn = (line: TransactionDetail) => !!line.Item?.IsAddOn;
export const piecesOf = (line: TransactionDetail) => line.Item?.Pieces ?? 1;

/** How many labels there are. What comes back has none, and is not taken off the others. */
export function labelCount({ keptLines }: Transaction, { PrintCategories }: PrintTemplate): number {
  return categoryPieces(keptLines, PrintCategories);
}

/** 1 to `count`; nothing for a returned line, whose quantity is negative. */
export const countTo = (count: number) => Array.from({ length: Math.ceil(count) }, (_, index) => index + 1);

/** The customer's name and phone, each empty unless the template shows it. */
export function shownCustomer({ Customer }: Transaction, template: PrintTemplate): { name: string; phone: string } {
  return {
    name: template.Customer ? (Customer?.DisplayName ?? '') : '',
    phone: template.CustomerPhone ? (Customer?.getPhoneNumber() ?? '') : '',
  };
}
