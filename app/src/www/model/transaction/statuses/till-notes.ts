import { FROM_SHOP, type TrackedLine } from '../progress';
import { TransactionStatusCode } from '../status-code';

// What a till tells the others about its work on a sale. It stands as a sentence in the notes of a status, where people
// read it too, and no other module writes or reads such notes.

const REFUND_BEGUN = 'Refund begun: ';
const RETURNED_IN_PART = 'Returned in part';
const VOID_BEGUN = /^Void begun: counter transaction (\S+), register (\S*?)(?:, card refund (.+))?$/;

interface Status {
  Status?: TransactionStatusCode | number;
  Notes?: string | null;
}

interface Sale {
  TransactionStatuses: readonly Status[];
}

interface ReturnedLine extends Pick<TrackedLine, 'WentBack' | typeof FROM_SHOP> {
  TransactionDetailId?: string | null;
}

/** Mostly enough of a line's id to tell it from the others of its order. */
const SHORT_ID = 8;

/** The refund that a till has begun, in words, unless its result is known. */
export function refundBegunOn(sale: Sale): string | undefined {
  return refundNoted(sale)?.Notes?.slice(REFUND_BEGUN.length);
}

/** Without a refund, takes the note off. */
export function noteRefund(sale: Sale, refund = ''): void {
  const status = refundNoted(sale) ?? sale.TransactionStatuses.find(({ Notes }) => !Notes);
  Object.assign(status ?? {}, { Notes: refund && REFUND_BEGUN + refund });
}

/** Takes off the note of a refund whose result is known, which a version read from the back-end can bring back. */
export function dropRefundNote(sale: Sale, known: string | undefined): void {
  if (known && refundBegunOn(sale) === known) noteRefund(sale);
}

/**
 * What has not come back is still to be done and handed over. The note says how many units of which lines have, as in
 * "Returned in part: 1 of 8ddf23e0, 2 (1 uncollected) of 77ab01cd". A line that was never sent has no id yet, and then counts
 * as whole.
 */
export function notePartReturn(sale: Sale & { TransactionDetails: readonly ReturnedLine[] }): void {
  const beginWith = (start: string) =>
    sale.TransactionDetails.filter(({ TransactionDetailId: id }) => id?.startsWith(start)).length;
  const units = sale.TransactionDetails.flatMap(({ TransactionDetailId: id, WentBack, [FROM_SHOP]: uncollected }) => {
    if (!id || !WentBack) return [];
    const count = uncollected ? `${WentBack} (${uncollected} uncollected)` : WentBack;
    // Ids that are made by the clock begin alike, and then another line would pass for returned.
    const start = id.slice(0, SHORT_ID);
    return `${count} of ${beginWith(start) > 1 ? id : start}`;
  });
  const Notes = units.length ? `${RETURNED_IN_PART}: ${units.join(', ')}` : RETURNED_IN_PART;
  Object.assign(statusOf(sale, TransactionStatusCode.RETURNED) ?? {}, { Notes });
}

/** The note of a part return, if there was one. */
export function partReturnOf(sale: Sale): string | undefined {
  const notes = statusOf(sale, TransactionStatusCode.RETURNED)?.Notes;
  return notes?.startsWith(RETURNED_IN_PART) ? notes : undefined;
}

/** How many units of a line have come back, by the note of its order. */
export function returnedUnits(note: string | undefined, { TransactionDetailId: id }: ReturnedLine): ReturnedLine {
  const parts = note?.split(/[:,] /).map((part) => part.split(' of ')) ?? [];
  const count = parts.find(([, start]) => start && id?.startsWith(start))?.[0];
  const [WentBack, uncollected] = count?.match(/\d+/g)?.map(Number) ?? [];
  return { WentBack, [FROM_SHOP]: uncollected };
}

/** What another till must know to finish a void. */
export interface UnfinishedVoid {
  counterTransactionId: string;
  /** Where the money was given back. */
  registerId: string;
  /** Of the card refund. */
  refundReference?: string;
}

/** A void takes two saves. The first notes it as unfinished, and once the second is stored the note goes. */
export function noteVoid(sale: Sale, unfinished?: UnfinishedVoid): void {
  Object.assign(statusOf(sale, TransactionStatusCode.VOIDED) ?? {}, { Notes: unfinished ? noteOf(unfinished) : '' });
}

export function unfinishedVoidOf(sale: Sale): UnfinishedVoid | undefined {
  const [, counterTransactionId, registerId = '', refundReference] =
    VOID_BEGUN.exec(statusOf(sale, TransactionStatusCode.VOIDED)?.Notes ?? '') ?? [];
  return counterTransactionId ? { counterTransactionId, registerId, refundReference } : undefined;
}

function refundNoted({ TransactionStatuses }: Sale): Status | undefined {
  return TransactionStatuses.find(({ Notes }) => Notes?.startsWith(REFUND_BEGUN));
}

function statusOf({ TransactionStatuses }: Sale, code: TransactionStatusCode): Status | undefined {
  return TransactionStatuses.find(({ Status }) => Status === code);
}

function noteOf({ counterTransactionId, registerId, refundReference }: UnfinishedVoid): string {
  const refund = refundReference ? `, card refund ${refundReference}` : '';
  return `Void begun: counter transaction ${counterTransactionId}, register ${registerId}${refund}`;
}
