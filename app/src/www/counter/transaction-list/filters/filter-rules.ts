/*
 * Decides whether a transaction passes one filter of the list. The chosen number is first looked
 * up in RULES; without a rule there, it is treated as a status code that must be present, or
 * absent if negative. The helpers share the convention that no wanted person means anybody will
 * do.
 */
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { PROGRESSED_CHOICE, type TransactionListFilter } from '@www/counter/saved-transaction/transaction-list-filter';

/** Stands for a line without a category. */
export const NO_CATEGORY = '-1';

type Rule = (sale: Transaction, filter: TransactionListFilter) => boolean;

const WORKED_ON = [Status.DONE, Status.PROGRESSED];
/**
 * Codes from here on are not looked up among the statuses and need an entry in RULES. That is why
 * 550 lets nothing pass.
 */
const FIRST_OTHER_CODE: number = Status.Grouped;

/** The choices that ask for something other than a status. "Done" does ask for one, although "Not done" does not. */
const RULES: Partial<Record<number, Rule>> = {
  // One matching line is enough for the whole sale to pass.
  [Status.Categories]: (sale, filter) =>
    sale.TransactionDetails.some((line) => lists(filter, line.CategoryId || NO_CATEGORY)),
  [Status.TransactionTypes]: (sale, filter) => lists(filter, sale.TransactionType),
  // Without a user, any progress counts, or a worked-on status that names nobody. With a user,
  // only a worked-on status by that user counts, whatever the percentage.
  [PROGRESSED_CHOICE]: (sale, { Value }) =>
    (!Value && sale.AveragePercentProcessed > 0) ||
    sale.TransactionStatuses.some(
      (row) => WORKED_ON.some((code) => code === row.Status) && (row.StatusBy ?? '') === (Value ?? ''),
    ),
  // With a user, having received part of the money is enough, even if something is still due.
  // Without one, the sale must be fully settled.
  [Status.PAID]: (sale, { Value }) =>
    Value
      ? sale.Payments.some((payment) => payment.ReceivedByUserId === Value) || hasStatus(sale, Status.PAID, Value)
      : sale.TotalDue === 0,
  [-Status.PAID]: (sale) => sale.TotalDue !== 0,
  // Goes by the sale's progress and not by its statuses, so a sale with a DONE status can pass as
  // not done.
  [-Status.DONE]: (sale) => !sale.IsDone,
  // Where only a part came back, the rest is still to be done.
  [-Status.RETURNED]: (sale) => !sale.IsReturned || !sale.isWithdrawn,
  [Status.Grouped]: (sale, { Value }) => names(sale.CustomerGroupContactId, Value),
  [-Status.Grouped]: (sale) => !sale.CustomerGroupContactId,
  [Status.Referred]: (sale, { Value }) => names(sale.ReferrerContactId, Value),
  [-Status.Referred]: (sale) => !sale.ReferrerContactId,
};

/**
 * A filter without a choice counts as 0 and lets nothing pass, so such filters must be dropped
 * before they get here, as TransactionFilters does.
 */
export function passes(sale: Transaction, filter: TransactionListFilter): boolean {
  const choice = filter.NumberSelected ?? 0;
  const rule = RULES[choice];
  if (rule) return rule(sale, filter);
  // For example, -100 without a rule passes the sales that have no status 100. The filter's person
  // is not considered here.
  if (choice < 0) return !hasStatus(sale, -choice);
  return choice > 0 && choice < FIRST_OTHER_CODE && hasStatus(sale, choice, filter.Value);
}

function hasStatus(sale: Transaction, code: Status, userId?: string): boolean {
  return sale.TransactionStatuses.some((row) => row.Status === code && (!userId || row.StatusBy === userId));
}

function names(contactId: string | null | undefined, wanted: string | undefined): boolean {
  return !!contactId && (!wanted || contactId === wanted);
}

/**
 * An empty or missing list matches nothing; it does not mean "all".
 */
function lists(filter: TransactionListFilter, value: unknown): boolean {
  return Array.isArray(filter.Object) && filter.Object.includes(value);
}
