/*
 * Changes the time, person or duration of one stored line and saves its whole transaction again.
 * The schema strips a sent line down to its id and booking fields; rebookLine then finds the
 * transaction by that id, swaps in the changed line and derives the transaction's own booking and
 * total turnaround from the new set of lines.
 */
import { sumOf } from '@model/transaction/line-amounts';
import { turnaroundMinutes, unitsLeft } from '@model/transaction/progress';
import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { selectTransactions } from '../lists/transaction-page';
import { optionalDateTime, optionalText } from '../storage/fields';
import type { Line } from '../transactions/transaction-schema';
import { stateOf } from '../transactions/transaction-state';
import { writeTransaction } from '../transactions/transactions';

/** The rest of a sent line is left out, so that a stale copy undoes no work and changes no price. */
export const lineBooking = z.object({
  TransactionDetailId: z.string(),
  BookingDateTime: optionalDateTime,
  BookingWith: optionalText,
  TurnaroundTimeMinutes: z.coerce.number().min(0).nullish(),
});

/** Moves one saved line to another time or person. Answers the line, with its transaction's new revision. */
export function rebookLine(context: CompanyContext, booking: z.output<typeof lineBooking>): Line {
  const isSent = (line: Line) => line.TransactionDetailId === booking.TransactionDetailId;
  const stored = selectTransactions(context, {
    through: 'transaction_lines l INDEXED BY lines_by_id',
    where: 'l.line_id = ?',
    values: [booking.TransactionDetailId],
  }).at(0);
  const line = stored?.TransactionDetails.find(isSent);
  // An unknown line and a line of a voided transaction get the same refusal.
  if (!stored || !line || stateOf(stored) === 'voided') throw new Refusal('The booking no longer exists.');

  // What the schema stripped, such as the price, keeps its stored value here.
  const rebooked: Line = { ...line, ...booking };
  // The line's item carries the duration too, so both must change together. A line without an item
  // is left without one.
  rebooked.Item &&= { ...rebooked.Item, TurnaroundTimeMinutes: rebooked['TurnaroundTimeMinutes'] };
  const lines = stored.TransactionDetails.map((other) => (isSent(other) ? rebooked : other));
  // The transaction takes the booking of its earliest line with units left. With a finished line
  // on the 3rd and open ones on the 5th and 4th, that is the 4th. The filter makes a new array, so
  // sorting does not reorder the saved lines.
  const first = lines
    .filter((other) => unitsLeft(other) > 0 && other['BookingDateTime'])
    .sort((a, b) => Date.parse(String(a['BookingDateTime'])) - Date.parse(String(b['BookingDateTime'])))
    .at(0);
  const { Revision } = writeTransaction(context, {
    ...stored,
    TransactionDetails: lines,
    BookingDateTime: first?.['BookingDateTime'] ?? null,
    BookingWith: first?.['BookingWith'] ?? null,
    Calc_TotalTurnaroundMinutes: sumOf(lines, turnaroundMinutes),
  });
  return { ...rebooked, Revision };
}
