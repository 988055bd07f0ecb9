/*
 * Prepares the lines, statuses and payments of a sent transaction for storage by pairing them with
 * the stored rows. A row with a twin takes over the twin's key, and one without gets a new key.
 * For a late copy, withUnseenRows runs after stampChildren, because it merges by the keys that
 * were settled there. Work is the exception: it is matched by content and capped for each unit.
 */
import { pairOff } from '@core/utilities/pair-off';
import { sumOf } from '@model/transaction/line-amounts';
import { randomUUID } from 'node:crypto';
import { findItem, ITEM_TWINS } from '../catalogue/items';
import type { StoreContext } from '../frame/context';
import { nextNumber } from '../storage/counters';
import { type Fields, keyOrNull, withoutClientFields } from '../storage/fields';
import { numberLines } from './order-numbers';
import type { Line, Payment, SentTransaction, Status, StoredTransaction } from './transaction-schema';

type Children = Pick<StoredTransaction, 'TransactionDetails' | 'TransactionStatuses' | 'Payments'>;

/**
 * Stands in for the stored rows of a new transaction, so that no row finds a twin and all get
 * fresh keys.
 */
const NO_CHILDREN: Children = { TransactionDetails: [], TransactionStatuses: [], Payments: [] };
const LINE_TWINS = ['Category', 'isEditable', 'showDetail', 'TransactionDetailDisplayId', 'soldOn'];

/**
 * Gives the lines, statuses and payments their keys and owners. A key counts only when the stored transaction has
 * it: returns and voids arrive with the keys of the sale that they copy.
 */
export function stampChildren(
  context: StoreContext & { workplaceId: string },
  sent: SentTransaction,
  stored: Children = NO_CHILDREN,
): Children {
  // Spread last over lines and payments, so these values replace any owner that a row copied from
  // another transaction brings along.
  const owners = { TransactionId: sent.TransactionId, StoreId: context.storeId, CompanyId: context.companyId };
  // Numbering has to come first, because the stamped lines are built from its result. It gets the
  // stored lines too, so that an added line can join the number its sequence already has.
  const lines = numberLines(context, sent.TransactionDetails, stored.TransactionDetails);
  return {
    TransactionDetails: pairOff(lines, stored.TransactionDetails, isSameLine).map(([line, twin]) => ({
      ...stampLine(context, line, twin),
      ...owners,
    })),
    TransactionStatuses: pairOff(sent.TransactionStatuses, stored.TransactionStatuses, isSameStatus).map(
      ([status, twin]) => ({
        ...withoutClientFields(status),
        TransactionId: sent.TransactionId,
        TransactionStatusId: twin?.TransactionStatusId ?? randomUUID(),
        Id: twin?.['Id'] ?? nextNumber(context, 'TransactionStatuses'),
        StatusDateTime: status.StatusDateTime ?? context.now,
      }),
    ),
    Payments: pairOff(sent.Payments, stored.Payments, isSamePayment).map(([payment, twin]) => ({
      ...stampPayment(context, payment, twin),
      ...owners,
    })),
  };
}

/** Adds what the sender cannot have seen, so that a late offline edit loses no payment or work recorded meanwhile. */
export function withUnseenRows(children: Children, stored: Children): Children {
  // Statuses and payments that the sent copy lacks are put back, but a missing line is not: only
  // the work and collections of lines that were sent are completed. A line that is new here finds
  // no stored one and keeps just its own.
  const storedLines = new Map(stored.TransactionDetails.map((line) => [line.TransactionDetailId, line]));
  return {
    TransactionStatuses: union(children.TransactionStatuses, stored.TransactionStatuses, 'TransactionStatusId'),
    Payments: union(children.Payments, stored.Payments, 'Id'),
    TransactionDetails: children.TransactionDetails.map((line) => {
      const { Processes = [], Collections = [] } = storedLines.get(line.TransactionDetailId) ?? {};
      return {
        ...line,
        Processes: withUnseenWork(line.Processes, Processes),
        Collections: union(line.Collections, Collections, 'Id'),
      };
    }),
  };
}

function withUnseenWork(sent: Fields[], stored: Fields[]): Fields[] {
  // Holds the paired rows themselves, and the filter below compares by identity. A stored row that
  // stays unpaired is therefore still added, even if its content equals that of a paired one.
  const seen = pairOff(sent, stored, isSameWork).map(([, twin]) => twin);
  return withMoreWork(
    sent,
    stored.filter((row) => !seen.includes(row)),
  );
}

/** A unit can be processed in several steps, which together never pass 100 percent. */
export function withMoreWork(done: Fields[], more: Fields[]): Fields[] {
  // A missing or unreadable percentage counts as 0.
  const percentOf = (process: Fields) => Number(process['PercentageProcessed']) || 0;
  const work = [...done];
  for (const process of more) {
    const ofUnit = work.filter((other) => other['Id'] === process['Id']);
    // Summed anew for each row, so rows added earlier in the loop count too. With 60 percent done,
    // a further 60 is cut to 40, and a third row for that unit finds 0 left and is dropped. Rows
    // in `done` are never cut themselves.
    const left = 100 - sumOf(ofUnit, percentOf);
    if (left > 0) work.push({ ...process, PercentageProcessed: Math.min(left, percentOf(process)) });
  }
  return work;
}

// Not by key: work whose reply was lost arrives again without one.
const isSameWork = (sent: Fields, stored: Fields) =>
  ['Id', 'PercentageProcessed', 'ProcessLabelId', 'ProcessedByUserId'].every((field) => sent[field] === stored[field]);

/**
 * Stored lines always have a key, so a line sent without one matches none and gets a new key.
 */
const isSameLine = (sent: Line, stored: Line) => sent.TransactionDetailId === stored.TransactionDetailId;

// A client that never got its reply sends a stored status or payment again without a key.
const isSameStatus = (sent: Status, stored: Status) =>
  sent.TransactionStatusId
    ? sent.TransactionStatusId === stored.TransactionStatusId
    : sent.Status === stored.Status && sent.StatusDateTime === stored.StatusDateTime;

// By `Id`, since the client clears `PaymentId` whenever it splits its payments anew.
export function isSamePayment(sent: Payment, stored: Payment): boolean {
  // An `Id` decides alone: if it differs, the payments differ, even when tender or amount agree.
  if (sent.Id) return sent.Id === stored.Id;
  // Tenders decide only when both sides have one; otherwise method, amount and time must all
  // agree.
  if (sent.TenderId && stored.TenderId) return sent.TenderId === stored.TenderId;
  return (
    sent.PaymentMethodId === stored.PaymentMethodId &&
    sent.Amount === stored.Amount &&
    sent.PaymentDateTime === stored.PaymentDateTime
  );
}

function stampLine(context: StoreContext & { workplaceId: string }, line: Line, stored?: Line): Line {
  const TransactionDetailId = stored?.TransactionDetailId ?? randomUUID();
  // The copy sent with the line goes before the catalogue, so a line keeps its item as it was
  // sold. The catalogue only fills in a missing one.
  const item = line.Item ?? findItem(context, line.ItemId ?? '');
  // The time that was sent is kept, so work recorded offline holds its real moment; only a missing
  // time becomes now.
  const stamp = (row: Fields, key: string, time: string) => ({
    ...withKey(row, key),
    TransactionDetailId,
    [time]: row[time] ?? context.now,
  });
  // A process sent without a ProcessId is new and gets the store where the work was done. That can
  // differ from the owning store, since saveTransaction passes the caller's store as workplaceId.
  // The test reads the row as it was sent, because stamp has given its own result a key by then.
  return {
    ...withoutClientFields(line, LINE_TWINS),
    TransactionDetailId,
    Item: item && withoutClientFields(item, ITEM_TWINS),
    TransactionDetailTaxes: line.TransactionDetailTaxes.map((tax) => ({
      ...withKey(tax, 'TransactionDetailTaxId'),
      TransactionDetailId,
    })),
    Processes: line.Processes.map((process) => ({
      ...stamp(process, 'ProcessId', 'DateTimeProcessed'),
      StoreId: process['ProcessId'] ? process['StoreId'] : context.workplaceId,
    })),
    Collections: line.Collections.map((collection) => stamp(collection, 'CollectionId', 'DateTimeCollected')),
  };
}

function stampPayment(context: StoreContext, payment: Payment, stored?: Payment): Payment {
  // Settled before the rest because the tax and category shares below must carry the same value. A
  // PaymentId that was sent is not used: it comes from the twin or is new.
  const PaymentId = stored?.['PaymentId'] ?? randomUUID();
  return {
    ...withoutClientFields(payment, ['Transaction', 'PaymentMethod']),
    PaymentId,
    Id: stored?.Id ?? nextNumber(context, 'Payments'),
    PaymentDateTime: payment.PaymentDateTime ?? context.now,
    PaymentTaxes: payment.PaymentTaxes.map((share) => ({ ...withKey(share, 'PaymentTaxId'), PaymentId })),
    PaymentCategories: payment.PaymentCategories.map((share) => ({
      ...withKey(share, 'PaymentCategoryId'),
      PaymentId,
    })),
  };
}

function withKey(row: Fields, key: string): Fields {
  return { ...withoutClientFields(row, ['Tax', 'Category']), [key]: keyOrNull(row[key]) ?? randomUUID() };
}

/**
 * On equal keys the sent row wins, and stored rows that were not sent follow at the end.
 */
function union<Row extends Fields>(sent: Row[], stored: Row[], key: string): Row[] {
  return [...sent, ...stored.filter((row) => !sent.some((other) => other[key] === row[key]))];
}
