/*
 * Lets the user edit a subscriber in a dialog, or carry its template on to the cart. The opener
 * puts the subscriber into a signal, and the handlers then change that same object in place until
 * it is handed back on closing. Because the object stays the same, the signal tells only of a new
 * subscriber and not of a changed field. Due dates follow from the start date, from the end of a
 * pause or from direct entry, and a pending retry keeps its own date.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { NameValue } from '@core/utilities/name-value';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { firstDueAfter } from '@model/subscriber/one-period-after';
import { planNextOrder } from '@model/subscriber/planned-days';
import type { Subscriber } from '@model/subscriber/subscriber';
import { takeGroupOfToday } from '@model/transaction/handed-on';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { RecordWriter } from '@shared/records/record-writer';
import { TransactionDetailsReview } from '@www/counter/saved-transaction/details-review/transaction-details-review';
import { UNSAVED_CARD_PAYMENT } from '@www/payments/charging/unsaved-card-payment';
import { setCustomer } from '../moved-address';

/**
 * These are also the field names on the subscriber, so the same list serves to lock the inputs and
 * to check that one interval is filled.
 */
const INTERVALS = ['Days', 'Months', 'Years'] as const;

/** Edits a subscriber in place and closes with it. The opener saves it. */
@Component({
  selector: 'app-newEditSubscriber',
  imports: [KIT, TransactionDetailsReview],
  templateUrl: './new-edit-subscriber.html',
})
export class NewEditSubscriber {
  readonly #dialog = inject<MatDialogRef<NewEditSubscriber, Subscriber>>(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #storeName = inject(StoreIdToNamePipe);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  /**
   * How the subscriber was when it was opened, not how the checkbox stands now.
   */
  #wasPaused = false;

  readonly currentSubscriber = signal(this.#factory.createSubscriber());

  protected readonly intervals = INTERVALS;
  protected readonly kind = computed(() =>
    this.currentSubscriber().IsRecurringTransaction ? 'recurring transaction' : 'subscription',
  );
  /** Only the store that owns a subscriber knows the items and taxes of its template. */
  protected readonly foreignNotice = computed(() => {
    const { StoreId } = this.currentSubscriber();
    // A subscriber without a store, or a counter without one, does not count as foreign.
    const isForeign = StoreId && this.#state.Store && StoreId !== this.#state.Store.StoreId;
    return isForeign ? `This ${this.kind()} belongs to ${this.#storeName.transform(StoreId)}` : '';
  });

  /**
   * The hour of the start has to be over: a start at 10:20 counts as begun from 11:00 on.
   */
  protected readonly hasStarted = computed(() => !!this.currentSubscriber().StartDate?.endOf('hour').isBefore(dayjs()));

  /**
   * A getter, since the fields it reads change in place and a computed value would not notice
   * that.
   */
  protected get isRetryPending(): boolean {
    const { DueDateTime, FailedAttempts } = this.currentSubscriber();
    return !!DueDateTime && !!FailedAttempts;
  }

  constructor() {
    effect(() => {
      // The effect depends on the signal alone, so ticking the checkbox does not run it again and
      // the state at opening is kept.
      this.#wasPaused = !this.currentSubscriber().IsActive;
    });
  }

  /** What fell due during a pause is not billed when it ends. */
  protected activeChanged(isActive: boolean): void {
    const subscriber = this.currentSubscriber();
    subscriber.IsActive = isActive;
    const { NextDueDateTime: due } = subscriber;
    // Dates move only when a schedule that was opened as paused becomes active. Unticking and
    // ticking an active one again leaves them alone.
    if (!isActive || !this.#wasPaused || !due) return;
    this.nextDueDateTimeChanged(firstDueAfter(dayjs(), due, subscriber, subscriber.StartDate?.date()));
  }

  protected nextDueDateTimeChanged(date: Dayjs): void {
    const subscriber = this.currentSubscriber();
    subscriber.NextDueDateTime = date;
    // During a retry the failed period keeps its due date and only the next one moves. Otherwise
    // both dates stay the same.
    if (!this.isRetryPending) subscriber.DueDateTime = date;
  }

  /** It can be changed until the first order is raised, which then comes on that date. */
  protected startDateChanged(date: Dayjs): void {
    const subscriber = this.currentSubscriber();
    subscriber.StartDate = date;
    // A new schedule has no `Id` yet and gets its due dates in `saveSubscription`.
    if (subscriber.Id) this.nextDueDateTimeChanged(date);
  }

  /** A schedule has one interval only. */
  protected isLocked(interval: (typeof INTERVALS)[number]): boolean {
    // With 7 days entered, months and years are locked but days stays open. Setting it to 0 frees
    // the other two.
    return INTERVALS.some((other) => other !== interval && this.currentSubscriber()[other]);
  }

  protected addExtraData(): void {
    this.currentSubscriber().ExtraDataArray.push(new NameValue({ Key: '', Value: '' }));
  }

  protected deleteExtraData(entry: NameValue): void {
    const subscriber = this.currentSubscriber();
    // Entries are compared as objects, so of two with the same key and value only the chosen one
    // goes.
    subscriber.ExtraDataArray = subscriber.ExtraDataArray.filter((other) => other !== entry);
  }

  protected saveSubscription(): void {
    const subscriber = this.currentSubscriber();
    if (this.foreignNotice()) {
      this.#toasts.toast(this.foreignNotice());
      return;
    }
    // A stored schedule keeps its due dates: past periods must not fall due again.
    if (subscriber.IsRecurringTransaction && !subscriber.Id) {
      // The first order of a new schedule is due on its start date, so both due dates begin there.
      subscriber.NextDueDateTime = subscriber.DueDateTime = subscriber.StartDate;
    }
    // One interval other than zero is enough. Without any, the dialog stays open and nothing
    // entered is lost.
    if (INTERVALS.some((interval) => subscriber[interval])) this.#dialog.close(subscriber);
    else this.#toasts.toast('Interval days, months or years must have a value.');
  }

  /** Goes on in the cart, which saves the template together with what has been edited here. */
  protected editSubscriptionTransaction(): void {
    // This comes before anything is changed, because the cart's current transaction is about to be
    // replaced.
    if (this.#state.currentTransaction?.HasUnsavedCardPayment) {
      this.#toasts.toast(UNSAVED_CARD_PAYMENT);
      return;
    }
    const subscriber = this.currentSubscriber();
    // The template is filled into a new transaction, which is then adjusted for today's customer,
    // group and next order.
    const currentTransaction = filled(this.#factory.createTransaction(), subscriber.Transaction);
    // The template has its customer as they were when it was made.
    if (subscriber.Customer) setCustomer(currentTransaction, subscriber.Customer);
    takeGroupOfToday(currentTransaction);
    planNextOrder(currentTransaction, subscriber, this.#state.currentRegister);
    // Transaction and subscriber go in hand together, so that the cart knows which schedule the
    // template belongs to.
    this.#state.putInHand({ currentTransaction, currentSubscriber: this.#writer.edit(subscriber, {}) });
    void this.#router.navigateByUrl(joinRoute(this.#state.appRoot, 'transact/cart'));
    // No result is passed on, so an opener that waits for one has nothing to save. The cart takes
    // over from here.
    this.#dialogs.closeAll();
  }

  protected close(): void {
    this.#dialog.close();
  }
}
