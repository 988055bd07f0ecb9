/*
 * Opens the calendar screens and hands their outcome back to the callers. Requests about the sale
 * in the cart run through #planCurrentSale, which lets the screen work on a copy and saves the
 * sale afterwards; the others go straight to #open with the caller's own transaction. Both end in
 * #open, which loads the screen and waits for it to close. editBooking shows a card's dialog
 * instead.
 */
import { inject, Injectable, Injector } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import type { BookingEdit, TransactionCalendar } from '@www/counter/saved-transaction/actions/transaction-calendar';
import { firstValueFrom } from 'rxjs';
import type { CalendarRequest, CalendarResult, EventType } from './calendar-request';

export type { EventType };

/**
 * The dynamic imports keep the screens out of the first script. Callers must handle an empty
 * result, which ends the request without a dialog.
 */
const loadCards = loadOnce(() => import('./screen/card-dialogs'));
const loadCalendars = loadOnce(() => import('./screen/calendars'));

/** The door through which the other areas open the calendars, which load when first used. */
@Injectable({ providedIn: 'root' })
export class CalendarDialogs implements TransactionCalendar {
  readonly #dialogs = inject(DialogProvider);
  readonly #injector = inject(Injector);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  async openCalendars(eventType: EventType): Promise<void> {
    await this.#planCurrentSale({ eventType, view: eventType === 'due' ? 'week' : 'day' });
  }

  async allocate({ BookingDateTime, DueDateTime }: Transaction): Promise<void> {
    // A sale without a booking date falls back to its due date, and without either the screen
    // opens on today.
    const selectedDate = (BookingDateTime ?? DueDateTime)?.startOf('day');
    await this.#planCurrentSale({ eventType: 'booking', selectedDate });
  }

  async setOnCalendar(sale: Transaction): Promise<void> {
    this.#toasts.toast('Click on a time slot to set the due date/time');
    // The sale being placed is the one in the cart; the argument gives the day to open on and the
    // store to name afterwards.
    await this.#planCurrentSale({ eventType: 'due', view: 'week', selectedDate: sale.DueDateTime });
    const store = this.#state.Company?.Stores.find(({ StoreId }) => StoreId === sale.OutsourcedStoreId);
    if (store) this.#toasts.toast(`Transaction outsourced to ${store.Name}`);
  }

  async showCalendar(sale: Transaction, eventType: 'pickup' | 'delivery'): Promise<void> {
    const selectedDate = eventType === 'pickup' ? sale.PickupDateTime : sale.DeliveryDateTime;
    await this.#open({ eventType, view: 'week', selectedDate, currentTransaction: sale });
    // The screen has changed the caller's sale itself, and this method saves it only when it is
    // the cart's.
    if (this.#state.currentTransaction === sale) await firstValueFrom(sale.persistChanges());
  }

  async pickOutsourcingSlot(currentTransaction: Transaction, selectedStoreId: string): Promise<boolean> {
    // Only a due date that was set counts as success; a screen closed without a result gives
    // false.
    return (await this.#open({ eventType: 'due', view: 'week', currentTransaction, selectedStoreId })) === true;
  }

  async book(currentTransaction: Transaction, line: TransactionDetail): Promise<TransactionDetail | undefined> {
    const booked = await this.#open({ eventType: 'booking', currentTransaction, currentTransactionDetail: line });
    // True reports a due date and not a booked line, so it becomes undefined here.
    return booked === true ? undefined : booked;
  }

  async editBooking(transaction: Transaction, line: TransactionDetail): Promise<BookingEdit | undefined> {
    const code = await loadCards();
    if (!code) return undefined;
    // Whatever saved the cart's sale from here would save its unfinished edits too.
    const offersActions = transaction.TransactionId !== this.#state.currentTransaction?.TransactionId;
    return this.#injector.get(code.CardDialogs).viewBookingDetails(transaction, line, { offersActions });
  }

  /** The screen works on a copy, which is taken back unless something there has put another sale into the cart. */
  async #planCurrentSale(request: CalendarRequest): Promise<CalendarResult> {
    const sale = this.#state.currentTransaction;
    // With no sale, or one without lines, there is nothing to place, and the screen opens without
    // a transaction.
    if (!sale?.TransactionDetails.length) return this.#open(request);

    // This door is in the first script of every page, where the models must not be.
    const { ModelFactory } = await import('@model/model-factory');
    const copy = this.#injector.get(ModelFactory).createTransaction();
    copy.updateFrom(sale);
    const result = await this.#open({ ...request, currentTransaction: copy });
    if (this.#state.currentTransaction !== sale) return result;
    // Must run before the copy is taken back, so that the delivery details that go with the new
    // due date are saved along with it.
    if (result && copy.DueDateTime) Object.assign(copy, sale.deliveryWhenDue(copy.DueDateTime, { isSlot: true }));
    // Runs even when the screen closed without a result, so changes made to the copy on the way
    // are kept too.
    sale.updateFrom(copy);
    await firstValueFrom(sale.persistChanges());
    return result;
  }

  async #open(data: CalendarRequest): Promise<CalendarResult> {
    const code = await loadCalendars();
    if (!code) return undefined;
    const dialog = this.#dialogs.openFullScreen<unknown, CalendarResult>(code.Calendars, { data });
    return firstValueFrom(dialog.afterClosed());
  }
}
