/*
 * Turns a click on a free slot into a time on a sale, by the calendar's event type and by what the
 * screen was opened with. A booking goes on one line, on a whole sale or into a new sale; a trip
 * or a due date goes on the sale at hand. The screen's result differs with the path: the edited
 * copy of a line, nothing for a whole sale, true for a due date. A placed trip leaves the screen
 * open and shows the sale on the board instead. The sale that was passed in is changed directly,
 * except when a single line is booked.
 */
import { inject, Injectable } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { markup } from '@model/tags/markup';
import { bookOn, type Slot as Booking } from '@model/transaction/appointment';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { transactionTypeName } from '@model/transaction/transaction-type-name';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import type { CalendarResult } from '../calendar-request';
import type { Slot } from '../grid/scheduler';
import { type Side, SIDE_FIELDS } from '../trip/trip-side';
import { CalendarBoard } from './calendar-board';
import { CardDialogs } from './card-dialogs';

/** What a click on a free slot does: it places what the screen was opened for, or begins a booking. */
@Injectable()
export class SlotActions {
  readonly #board = inject(CalendarBoard);
  readonly #cardDialogs = inject(CardDialogs);
  readonly #cart = inject(CartOpener);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #log = inject(LogProvider);
  readonly #screen = inject<MatDialogRef<unknown, CalendarResult>>(MatDialogRef);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  async intervalSelected({ interval, schedule }: Slot): Promise<void> {
    this.#log.log(['Clicked on interval: ', interval]);
    this.#log.log(['Clicked on schedule: ', schedule.DisplayName]);
    const { currentTransaction: sale, currentTransactionDetail: line } = this.#board.request;
    // A column without a user gives null here, which #placeTrip takes as a reason to leave the
    // user alone.
    const slot = { BookingDateTime: interval.time, BookingWith: schedule.UserId ?? null };
    const eventType = this.#board.eventType();

    if (eventType === 'booking') {
      // The chosen line goes first: with a line, only that one is booked, even if the sale has
      // more. Without one the whole sale is booked, and a missing or empty sale begins a new
      // booking.
      if (sale && line) return this.#bookLine(sale, line, slot);
      return sale?.TransactionDetails.length ? this.#bookSale(sale, slot) : this.#beginBooking(slot);
    }
    // From here on a sale with lines is needed. The combined calendar names no single side whose
    // time could be set, so a click there does nothing. After this check only pickup, delivery and
    // due are left.
    if (!sale?.TransactionDetails.length || eventType === 'pickup & delivery') return;
    if (eventType !== 'due') return this.#placeTrip(sale, eventType, slot);
    return this.#board.differentStoreSelected()
      ? this.#outsource(sale, interval.time)
      : this.#setDue(sale, interval.time);
  }

  async #bookLine(sale: Transaction, line: TransactionDetail, slot: Booking): Promise<void> {
    // The slot is assigned last, so the clicked time and user replace those that the line had. The
    // dialog edits this copy, and the copy is what the screen closes with.
    const copy = Object.assign(filled(this.#factory.createTransactionDetail(), line), slot);
    const saleCopy = filled(this.#factory.createTransaction(), sale);
    if (await this.#cardDialogs.viewBookingDetails(saleCopy, copy, { offersActions: false })) this.#screen.close(copy);
  }

  async #bookSale(sale: Transaction, slot: Booking): Promise<void> {
    // Only the wording differs: an invoice is asked about as "allocate the transaction to this
    // time slot", any other type as "book the transaction on this time slot".
    const [verb, where] = sale.TransactionType === TransactionType.Invoice ? ['Allocate', 'to'] : ['Book', 'on'];
    const text = `Would you like to ${verb.toLowerCase()} the transaction ${where} this time slot?`;
    if (!(await this.#dialogs.confirm({ title: `${verb} the transaction?`, text, yes: 'Yes', no: 'No' }))) return;

    // The sale itself is changed, so the screen has no result to hand over. After a "No" the sale
    // is untouched and the screen stays open.
    bookOn(sale, slot);
    this.#screen.close();
  }

  async #beginBooking(slot: Booking): Promise<void> {
    const [sale, line] = [
      this.#factory.createTransaction(),
      Object.assign(this.#factory.createTransactionDetail(), slot),
    ];
    const result = await this.#cardDialogs.viewBookingDetails(sale, line, { isNew: true });
    // Only a result that carries a transaction type leads to a new sale; a cancelled dialog or a
    // mere refresh ends here.
    if (!result || 'refresh' in result) return;

    // Read back from the line and not from the slot, so that a time or user changed in the dialog
    // counts.
    Object.assign(sale, { BookingDateTime: line.BookingDateTime, BookingWith: line.BookingWith });
    // The type is set only once the sale has been started. If that is refused, the till keeps the
    // type it had.
    if (!(await this.#cart.startSale(sale))) return;
    this.#globals.setTransactionType(result.transactionType);
    this.#toasts.toast(`Add items to the ${transactionTypeName(result.transactionType).toLowerCase()}`);
  }

  #placeTrip(sale: Transaction, side: Side, { BookingDateTime, BookingWith }: Booking): void {
    // A sale that has an Id isn't moved by a click on a slot.
    if (sale.Id) return;
    const { start, userId } = SIDE_FIELDS[side];
    sale[start] = BookingDateTime;
    if (BookingWith) sale[userId] = BookingWith;
    // The Set keeps a sale that is placed twice from showing twice: a second click changes the
    // same object, and the list stays as long as it was. The array is a new one each time, so that
    // the change is noticed.
    this.#board.transactions.update((shown) => [...new Set([...shown, sale])]);
  }

  /**
   * Without a store the default null also clears an earlier outsourcing, so a due date in the own
   * store takes the work back.
   */
  #setDue(sale: Transaction, time: Dayjs, outsourcedTo: string | null = null): void {
    sale.OutsourcedStoreId = outsourcedTo;
    sale.DueDateTime = time;
    this.#screen.close(true);
  }

  async #outsource(sale: Transaction, time: Dayjs): Promise<void> {
    const { Company, currentRegister, currentStoreUser } = this.#state;
    // The store, the user's right and the register's list of destinations are checked before the
    // question is asked, and the sale is changed only after a yes.
    const store = Company?.Stores.find(({ StoreId }) => StoreId === this.#board.selectedStoreId());
    if (!store || !currentStoreUser?.Role?.canOutsource) {
      this.#toasts.toastError("Please switch to current store's calendar to set the due date.");
      return;
    }
    if (!currentRegister?.OutsourcingSettings.StoreIds.includes(store.StoreId)) {
      this.#toasts.toast(`Store "${store.Name}" is not selected as outsourcing destination`);
      return;
    }

    const text = markup`Would you like to outsource ${sale.TransactionIds || 'transaction'} to ${store.Name}?`.html;
    if (!(await this.#dialogs.confirm({ title: 'Outsource transaction', text, yes: 'Yes, outsource' }))) return;
    this.#log.log(['Timeslot selected', time]);
    // The history entry comes before #setDue changes the sale, and only for one that has been
    // saved.
    if (sale.Id) sale.addEditHistory();
    this.#setDue(sale, time, store.StoreId);
  }
}
