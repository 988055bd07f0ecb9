/*
 * Takes a clicked or dropped card through its dialog and stores the outcome. `updateCalendar`
 * picks one of three paths: a booked line, a pickup or delivery, or a due date. Each path puts the
 * drop's values on a copy, waits for the dialog, saves, and then lets the board follow the card to
 * its new date. A sale without an Id is changed in place and kept locally instead of being sent.
 * The shown transaction is the object the board's cards are built from, so it is updated rather
 * than replaced.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { merge } from '@core/utilities/merge';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { DatePipe } from '@shared/pipes/date-pipe';
import { saveLocally } from '@www/counter/sale/current-sale';
import { EventActions, FIRES } from '@www/counter/saved-transaction/actions/event-actions';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { WaitingMessages } from '@www/messaging/actions/waiting-messages';
import type { CalendarBooking } from '../grid/calendar-booking';
import type { Drop } from '../grid/scheduler';
import { PutOffDeliveries } from '../trip/put-off-deliveries';
import { type Side, SIDE_FIELDS, sideOf } from '../trip/trip-side';
import { CalendarBoard } from './calendar-board';
import { CardDialogs } from './card-dialogs';

/**
 * What a drop changes. A mere click passes none of it, and the copy then opens with its own
 * values.
 */
type Move = Partial<Omit<Drop, 'booking'>>;

/** Opens a clicked or dropped card's dialog on copies, and saves what comes back. The card changes only after that. */
@Injectable()
export class CardActions {
  readonly #actions = inject(EventActions);
  readonly #board = inject(CalendarBoard);
  readonly #cardDialogs = inject(CardDialogs);
  readonly #dates = inject(DatePipe);
  readonly #deliveries = new PutOffDeliveries();
  readonly #factory = inject(ModelFactory);
  readonly #messages = inject(WaitingMessages);
  readonly #saved = inject(SavedTransactions);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  async updateCalendar({ transaction, transactionDetail }: CalendarBooking, move: Move = {}): Promise<void> {
    const side = sideOf(this.#board.eventType(), transaction);
    // A line decides before the side does: a card with a transaction detail is edited as a booking
    // whatever the calendar's event type.
    if (transactionDetail) await this.#editBooking(transaction, transactionDetail, move);
    else if (side) await this.#editTrip(transaction, side, move);
    else await this.#editDueDate(transaction, move);
    // Reached after a cancelled dialog too, where it puts a dragged card back in its old place.
    this.#board.refill();
  }

  async #editBooking(shown: Transaction, line: TransactionDetail, { bookingDate, bookingWith }: Move): Promise<void> {
    // Noted before the dialog opens, because `follow` compares it with the day selected after
    // saving and stays put if the user has moved on.
    const day = this.#board.selectedDate();
    const copy = filled(this.#factory.createTransactionDetail(), line);
    if (bookingDate) copy.BookingDateTime = bookingDate;
    if (bookingWith) copy.BookingWith = bookingWith;

    const result = await this.#cardDialogs.viewBookingDetails(this.#saved.copyOf(shown), copy);
    if (!result) return;
    // This result carries a newer state of the transaction instead of an edit, so the card takes
    // it over and nothing is saved here.
    if ('refresh' in result) return shown.updateFrom(result.transaction);

    if (shown.Id) {
      const saved = await this.#saveBooking(shown, line, copy);
      if (saved) this.#board.follow(saved.BookingDateTime, day);
    } else {
      // An unsaved sale has no stored version to merge with, so its line takes the booking
      // directly.
      line.takeBooking(copy);
      this.#keepCurrentSale();
      this.#board.follow(copy.BookingDateTime, day);
    }
  }

  /** The card may have stood open for hours: what the user has not changed on it stays as it is stored now. */
  async #saveBooking(
    shown: Transaction,
    line: TransactionDetail,
    edited: TransactionDetail,
  ): Promise<TransactionDetail | undefined> {
    const latest = await this.#saved.reload(shown.TransactionId);
    if (!latest || this.#saved.refuseWithdrawn(shown, latest)) return undefined;
    const stored = latest.TransactionDetails.find((own) => own.TransactionDetailId === line.TransactionDetailId);
    if (stored) {
      // `line` still holds the values from before the edit, which tells the user's changes from
      // those made elsewhere. If the user moves 10:00 to 11:00 while the stored turnaround went
      // from 30 to 45 minutes, the line ends up with 11:00 and 45.
      const [before, ours, theirs] = [line, edited, stored].map(plainBooking);
      const { start, ...booking } = merge({ opened: before, edited: ours, stored: theirs });
      stored.takeBooking({ ...booking, BookingDateTime: start ? dayjs(start) : null });
    }
    // Stays false when the stored transaction no longer has the line. The card is still reloaded
    // below, but the board does not follow it.
    const isSaved = !!stored && !!(await this.#saved.written(stored.save(true)));
    // Saving a line raises its transaction's revision.
    shown.updateFrom(await this.#saved.reload(shown.TransactionId));
    if (isSaved && latest.told) void this.#messages.follow(shown, latest.told);
    return isSaved ? stored : undefined;
  }

  async #editTrip(shown: Transaction, side: Side, { bookingDate, bookingWith }: Move): Promise<void> {
    const day = this.#board.selectedDate();
    // The side decides which fields a drop fills, so the same code moves a pickup or a delivery.
    const [copy, { start, userId }] = [await this.#saved.open(shown), SIDE_FIELDS[side]];
    if (bookingDate) copy[start] = bookingDate;
    if (bookingWith) copy[userId] = bookingWith;

    const result = await this.#cardDialogs.viewPickupDeliveryDetail(copy, side);
    if (!result) return;
    if ('refresh' in result) return shown.updateFrom(result.transaction);
    // Read before the next assignment overwrites it, so that a delivery moved by `deliveryOf` can
    // be told from one that the user chose in the dialog.
    const { DeliveryDateTime: before } = result;
    const skipDays = this.#state.currentRegister?.RegisterDeliveryDateTimeDelay.SkipDays;
    // Set on the result before it is stored, so the adjusted delivery is saved together with the
    // rest. If the dialog returns Tuesday and this gives Wednesday, Wednesday is saved and the
    // toast below names it.
    const delivery = (result.DeliveryDateTime = this.#deliveries.deliveryOf(result, shown, skipDays));
    if (!(await this.#store(shown, result))) return;
    // The notices of the text that the customer gets would replace a mere toast at once.
    if (delivery && !delivery.isSame(before)) {
      const order = shown.TransactionIds && ` of ${shown.TransactionIds}`;
      this.#toasts.toastUntilRead(`Delivery${order} is now on ${this.#dates.transform(delivery, 'daydatetime')}`);
    }
    this.#board.follow(shown[start], day);
  }

  async #editDueDate(shown: Transaction, { bookingDate }: Move): Promise<void> {
    const day = this.#board.selectedDate();
    const copy = await this.#saved.open(shown);
    if (bookingDate) copy.DueDateTime = bookingDate;

    const result = await this.#cardDialogs.viewTransactionDueDateTime(copy, this.#board.transactions());
    if (result && 'refresh' in result) return shown.updateFrom(result.transaction);
    // A cancelled dialog or a failed save ends here, so the event below is not run for a date that
    // was not stored.
    if (!result || !(await this.#store(shown, result))) return;
    // Runs on its own without holding up the calendar. An unsaved sale has no Id and sets off
    // nothing.
    if (shown.Id) void this.#actions.run(shown, FIRES.dueDateMoved());
    this.#board.follow(shown.DueDateTime, day);
  }

  /** False when nothing was saved, which the user has been told. */
  async #store(shown: Transaction, edited: Transaction): Promise<boolean> {
    // An Id means the transaction exists in storage, and success then depends on the save. Without
    // one the edit goes into the shown sale, which cannot be refused.
    if (edited.Id) return !!(await this.#saved.saveCopy(shown, edited));
    shown.updateFrom(edited);
    this.#keepCurrentSale();
    return true;
  }

  #keepCurrentSale(): void {
    if (this.#state.currentTransaction) saveLocally(this.#state.currentTransaction);
  }
}

function plainBooking({ BookingDateTime, BookingWith, TurnaroundTimeMinutes }: TransactionDetail) {
  // The time goes into the merge as text, since two date objects for the same moment are not equal
  // by identity. `#saveBooking` turns it back into a date, or into null when there is none.
  return { start: BookingDateTime?.toISOString(), BookingWith, TurnaroundTimeMinutes };
}
