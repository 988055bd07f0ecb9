import type { Transaction } from '@model/transaction/transaction';

export interface UnitsToCollect {
  transactionDetailId: string;
  /** Unit numbers, counted from 1 within the line. */
  unitIds: number[];
}

export interface SettlementRequest {
  transactionId: string;
  mode: 'pay' | 'collect';
  /** Without it the whole transaction is collected. */
  unitsToCollect?: UnitsToCollect[];
}

/** What the dialog is given: the request, with the transaction as just loaded. */
export type SettlementData = SettlementRequest & { transaction: Transaction };

export interface SettlementResult {
  /** As last saved, here or by others when nothing is left to settle; null when nothing was saved. */
  transaction: Transaction | null;
  collected: boolean;
  paid: boolean;
  onAccount: boolean;
  /** The cashier chose "More options". */
  openedPayPage: boolean;
}

export const EMPTY_RESULT: Readonly<SettlementResult> = {
  transaction: null,
  collected: false,
  paid: false,
  onAccount: false,
  openedPayPage: false,
};
