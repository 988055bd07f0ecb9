import type { TransactionFields } from '../transaction-fields';
import { type TransactionStatus, TransactionStatusCode } from '../transaction-status';

const BEGUN = /^Void begun: counter transaction (\S+), register (\S*?)(?:, card refund (.+))?$/;

/** What another till must know to finish a void. */
export interface UnfinishedVoid {
  counterTransactionId: string;
  /** Where the money was given back. */
  registerId: string;
  /** Of the card refund. */
  refundReference?: string;
}

type Sale = Pick<TransactionFields, 'TransactionStatuses'>;

/** A void takes two saves. The first notes it as unfinished, and once the second is stored the note goes. */
export function noteVoid(sale: Sale, unfinished?: UnfinishedVoid): void {
  Object.assign(voidedStatus(sale) ?? {}, { Notes: unfinished ? noteOf(unfinished) : '' });
}

export function unfinishedVoidOf(sale: Sale): UnfinishedVoid | undefined {
  const [, counterTransactionId, registerId = '', refundReference] = BEGUN.exec(voidedStatus(sale)?.Notes ?? '') ?? [];
  return counterTransactionId ? { counterTransactionId, registerId, refundReference } : undefined;
}

function voidedStatus({ TransactionStatuses }: Sale): TransactionStatus | undefined {
  return TransactionStatuses.find(({ Status }) => Status === TransactionStatusCode.VOIDED);
}

function noteOf({ counterTransactionId, registerId, refundReference }: UnfinishedVoid): string {
  const refund = refundReference ? `, card refund ${refundReference}` : '';
  return `Void begun: counter transaction ${counterTransactionId}, register ${registerId}${refund}`;
}
