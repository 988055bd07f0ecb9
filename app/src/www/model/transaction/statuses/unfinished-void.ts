import type { TransactionFields } from '../transaction-fields';
import { type TransactionStatus, TransactionStatusCode } from '../transaction-status';

const BEGUN = 'Void begun: ';

/** What another till must know to finish a void. */
export interface UnfinishedVoid {
  counterTransactionId: string;
  /** Where the money was given back. */
  registerId?: string;
  /** Of the card refund. */
  refundReference?: string;
}

type Sale = Pick<TransactionFields, 'TransactionStatuses'>;

/** A void takes two saves. The first notes it as unfinished, and once the second is stored the note goes. */
export function noteVoid(sale: Sale, unfinished?: UnfinishedVoid): void {
  const Notes = unfinished ? BEGUN + JSON.stringify(unfinished) : '';
  Object.assign(voidedStatus(sale) ?? {}, { Notes });
}

export function unfinishedVoidOf(sale: Sale): UnfinishedVoid | undefined {
  const notes = voidedStatus(sale)?.Notes;
  return notes?.startsWith(BEGUN) ? (JSON.parse(notes.slice(BEGUN.length)) as UnfinishedVoid) : undefined;
}

function voidedStatus({ TransactionStatuses }: Sale): TransactionStatus | undefined {
  return TransactionStatuses.find(({ Status }) => Status === TransactionStatusCode.VOIDED);
}
