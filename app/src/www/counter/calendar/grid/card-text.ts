/*
 * Derives what a calendar card can say about its transaction, as signals that follow the card and
 * the event type passed in. A subclass brings the template that reads them.
 */
import { TitleCasePipe } from '@angular/common';
import { computed, Directive, input } from '@angular/core';
import { transactionTypeName } from '@model/transaction/transaction-type-name';
import type { EventType } from '../calendar-request';
import { sideOf, tripOf } from '../trip/trip-side';
import type { CalendarBooking } from './calendar-booking';

/** What a card and its hover card both tell. */
@Directive()
export abstract class CardText {
  readonly booking = input.required<CalendarBooking>();
  readonly eventType = input.required<EventType>();

  protected readonly trip = computed(() => {
    const { transaction } = this.booking();
    const side = sideOf(this.eventType(), transaction);
    // Without a side the result is that falsy value, and tripOf is not called. Its fields are
    // spread last, so they would win over side and name.
    return side && { side, name: new TitleCasePipe().transform(side), ...tripOf(transaction, side) };
  });
  protected readonly newName = computed(() => `New ${transactionTypeName(this.booking().transaction.TransactionType)}`);
}
