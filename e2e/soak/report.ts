/*
 * Condenses a finished day into counts and a few lines of text. The counts come from the stored
 * sales, while the text sets those books beside the daybook, which holds what the windows showed.
 * ShopDay also asks for the counts during trade and goes on while one of them is zero, so a kind
 * that no sale can satisfy would hold the day open.
 */
import { STATUS } from '../counter/saved-transaction/fixtures';
import { METHODS } from '../customer/pay-links/fixtures';
import { cardDifferences } from './audit';
import type { Books, Sale } from './books';
import type { Daybook } from './daybook';

/** How much of each kind of business the day has left in the books. */
export function businessIn({ sales }: Books): Record<string, number> {
  const count = (isOne: (sale: Sale) => boolean) => sales.filter(isOne).length;
  // A sale counts under each status in its list, so one sale can raise several counts and they
  // need not add up to the number of sales. A total of zero or less is left out.
  const having = (status: number) => count(({ total, statuses }) => total > 0 && statuses.includes(status));
  // Only the end of the method's name has to match, with its case. A sale split between two
  // methods counts under both, but two payments by one method count once.
  const paidBy = (name: string) => count(({ payments }) => payments.some(({ method }) => method.endsWith(name)));
  return {
    cash: paidBy('Cash'),
    credit: paidBy('Store credit'),
    points: paidBy('Loyalty points'),
    terminal: paidBy('terminal'),
    'on account': having(STATUS.ONACCOUNT),
    processed: having(STATUS.DONE),
    collected: having(STATUS.COLLECTEDBYCUSTOMER),
    edited: having(STATUS.EDITED),
    'given back by an edit': count(({ total, payments }) => total > 0 && payments.some(({ Amount }) => Amount < 0)),
    voided: having(STATUS.VOIDED),
    returned: having(STATUS.RETURNED),
    'paid by link': count(({ mark, payments }) => !mark && payments.some(({ method }) => METHODS.includes(method))),
    'booked online': count(({ mark }) => !!mark),
    'booked at the counter': count(({ mark, slots, isCounter }) => !mark && !isCounter && slots.length > 0),
  };
}

export function describeDay(books: Books, book: Daybook): string {
  const list = (counts: Iterable<[string, number]>) =>
    [...counts].map(([what, count]) => `${what} ${count}`).join(', ');
  // A set, because one transaction may differ in several ways and should count once.
  const differing = new Set(cardDifferences(books).map(({ transactionId }) => transactionId));
  // A dot in the number marks a sale as made offline.
  const offline = book.shown.filter(({ number, total }) => total > 0 && number.includes('.'));
  return [
    `${book.sales} sales reached the summary, ${offline.length} of them offline.`,
    `Stored: ${books.sales.length} transactions and ${books.closures.length} closures.`,
    `Voids that the till reported as unfinished: ${book.unfinishedVoids.size}.`,
    `Business: ${list(Object.entries(businessIn(books)))}.`,
    `Cards: ${books.charges.length} charges, warnings on ${book.unverified.size} transactions, ${differing.size} differ.`,
    `Cash: ${books.drawers.map(({ name, cash }) => `${name} ${cash}`).join(', ')}; ${book.cash.length} times, ${book.cash.filter(({ isSure }) => !isSure).length} of them with an open end.`,
    `Events: ${list(book.tally)}.`,
  ].join('\n');
}
