import type { CalendarBooking } from './calendar-booking';

type Card = Pick<CalendarBooking, 'topMargin' | 'height' | 'column' | 'leftMargin' | 'width'>;

/** Heights are fractions, so cards that only touch can seem to overlap by a hair. */
const HAIR = 1e-6;

function bookingsCoincide(a: Card, b: Card): boolean {
  return a.topMargin + HAIR < b.topMargin + b.height && b.topMargin + HAIR < a.topMargin + a.height;
}

function colidesWithColumn(card: Card, column: readonly Card[]): boolean {
  return column.some((other) => bookingsCoincide(card, other));
}

/**
 * Puts each card, in the given order, into the first sub-column with room, and widens it as far as the way is free. Gives the
 * number of sub-columns.
 */
export function updateMarginAndWidth(cards: readonly Card[]): number {
  const columns: Card[][] = [];
  for (const card of cards) {
    const free = columns.findIndex((column) => !colidesWithColumn(card, column));
    card.column = free < 0 ? columns.push([]) - 1 : free;
    columns[card.column].push(card);
  }

  const share = 100 / columns.length;
  for (const card of cards) {
    const blocked = columns.findIndex((column, index) => index > card.column && colidesWithColumn(card, column));
    card.leftMargin = share * card.column;
    card.width = share * ((blocked < 0 ? columns.length : blocked) - card.column);
  }
  return columns.length;
}
