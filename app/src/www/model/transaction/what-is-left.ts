import { pairOff } from '@core/utilities/pair-off';
import { numeric } from './line-amounts';
import { comesBack, FROM_SHOP, type TrackedLine, unitsCollected, unitsLeft } from './progress';
import { TransactionStatusCode as Status } from './status-code';
import { notePartReturn, partReturnOf, returnedUnits } from './statuses/till-notes';

// What is left of an order after a void, a return or an exchange. The work, the hand-over, the calendars, the customer's page,
// the free hours and the reminders all go by this, and the back-end asks here too.

interface Line extends TrackedLine {
  TransactionDetailId?: string | null;
  ItemId?: string | null;
  Item?: {
    ProgressTracking?: boolean;
    CollectionTracking?: boolean;
    DueDateTimeTracking?: boolean;
    SoldBy?: unknown;
  } | null;
  BookingDateTime?: unknown;
  /** On a line that comes back: the id of the line that it was sold on. */
  soldOn?: string | null;
}

interface Order<L extends Line = Line> {
  TransactionStatuses: readonly { Status?: Status | number; Notes?: string | null }[];
  TransactionDetails: readonly L[];
  DeliveryDateTime?: unknown;
}

/** What gives the money for a return back, and with it what is taken in exchange. The returned order is another one. */
export function isRefund({ TransactionStatuses }: Pick<Order, 'TransactionStatuses'>): boolean {
  return TransactionStatuses.at(0)?.Status === Status.RETURNED;
}

/** What a void has put against a sale. The voided order is another one. */
export function isVoid({ TransactionStatuses }: Pick<Order, 'TransactionStatuses'>): boolean {
  return TransactionStatuses.at(0)?.Status === Status.VOIDED;
}

/** The sale itself, whose number its void and its returns have, too. */
export function isOriginal(order: Pick<Order, 'TransactionStatuses'>): boolean {
  return !isVoid(order) && !isRefund(order);
}

/** A void, or a return without an exchange. It has the number of the sale that it takes back, and no work. */
export function takesBack(order: Order): boolean {
  if (isVoid(order)) return order.TransactionDetails.some(comesBack);
  return isRefund(order) && order.TransactionDetails.every(comesBack);
}

/** Nothing of it is left to do, to hand over or to come for. What is taken in exchange on a return still is. */
export function isWithdrawn(order: Order): boolean {
  const has = (code: Status) => order.TransactionStatuses.some((row) => row.Status === code);
  if (has(Status.VOIDED)) return true;
  if (!has(Status.RETURNED)) return false;
  if (isRefund(order)) return takesBack(order);
  return !partReturnOf(order) || !isAnythingLeft(order);
}

/** Of an order as it is stored. */
export function linesLeft<L extends Line>(order: Order<L>): L[] {
  readReturns(order);
  return isWithdrawn(order) ? [] : order.TransactionDetails.filter(unitsLeft);
}

/** Whoever deletes the status "Returned" has the whole order back, since its note goes with it. */
export function readReturns(order: Order): void {
  const note = partReturnOf(order);
  for (const line of order.TransactionDetails) Object.assign(line, returnedUnits(note, line));
}

/** Notes on an order what has come back of it. */
export function noteReturn(order: Order, broughtBack: readonly Line[]): void {
  const isSoldOn = (own: Line, line: Line) =>
    own.soldOn ? own.soldOn === line.TransactionDetailId : own.ItemId === line.ItemId;
  const goods = broughtBack.filter(comesBack);
  // What the cashier has rung up besides may be of another order.
  const known = goods.filter(({ soldOn }) => soldOn);
  for (const [own, line] of pairOff(known.length ? known : goods, order.TransactionDetails, isSoldOn)) {
    if (!line) continue;
    const atHome = unitsCollected(line);
    line.WentBack = unitsBroughtBack(own, line);
    line[FROM_SHOP] = Math.max(0, line.WentBack - atHome);
  }
  if (isAnythingLeft(order)) notePartReturn(order);
}

/** Half a kilo of washing that comes back leaves the rest of its bag to be done. */
function unitsBroughtBack(own: Line, { Amount }: Line): number {
  const isPartOfWeight = !!own.Item?.SoldBy && Math.abs(numeric(own.Amount)) < (numeric(Amount) || 1);
  return isPartOfWeight ? 0 : Math.abs(numeric(own.Quantity));
}

/**
 * A fee that the shop keeps is nothing to do, to hand over or to come for. Where no line is tracked, nobody can tell it from
 * goods, and a delivery still has to bring those.
 */
function isAnythingLeft({ TransactionDetails, DeliveryDateTime }: Order): boolean {
  const isTracked = ({ Item, BookingDateTime }: Line) =>
    Item?.ProgressTracking || Item?.CollectionTracking || Item?.DueDateTimeTracking || BookingDateTime;
  const tracked = TransactionDetails.filter(isTracked);
  const lines = DeliveryDateTime && !tracked.length ? TransactionDetails : tracked;
  return lines.some((line) => unitsLeft(line) > 0);
}
