import { inject, Injectable, Injector } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import { firstDueAfter } from '@model/subscriber/one-period-after';
import { planFirstOrder } from '@model/subscriber/planned-days';
import type { Subscriber } from '@model/subscriber/subscriber';
import { giveBookedTime } from '@model/transaction/appointment';
import { handOn, type Today } from '@model/transaction/handed-on';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import type { SentSchedule } from '@model/transaction/transaction-fields';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { firstValueFrom } from 'rxjs';
import { SaleSaver } from '../sale-saver';
import { SentSchedules } from './sent-schedules';

const SUCCESS_TOAST_DELAY_MS = 1000;

type Schedule = Pick<Subscriber, 'StartDate' | 'LastProcessed' | 'Days' | 'Months' | 'Years'>;

/** Turns a sale into the template of a subscription or of a recurring transaction. */
@Injectable({ providedIn: 'root' })
export class SaleSubscriptions {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #saver = inject(SaleSaver);
  readonly #schedules = inject(SentSchedules);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  /** The schedule chosen last for a sale. */
  readonly #chosen = new WeakMap<Transaction, Subscriber>();

  /** The store to which the register sends its new work. */
  get #workroom() {
    return this.#state.currentRegister?.OutsourcingSettings.DefaultStoreId;
  }

  /** What stands in the way of billing the sale on a schedule, other than a missing customer. */
  refusal(sale: Transaction, isRecurring: boolean): string | undefined {
    if (sale.returnedSale) return 'A return cannot be repeated. Pay it out, or cancel it.';
    if (!isRecurring && !ownPaymentMethods(this.#state.Store).some((method) => method.EcommerceRegisterId)) {
      return 'Cannot find a payment method for Ecommerce / Online transactions.';
    }
    // The sale is dropped afterwards, and its payments would be lost with it or billed again each time.
    if (sale.Payments.length) {
      return `Remove the payment(s) before creating a ${isRecurring ? 'recurring transaction' : 'subscription'}.`;
    }
    return undefined;
  }

  /** True when the schedule is stored. */
  async create(
    sale: Transaction,
    { isRecurring, usualOffer }: { isRecurring: boolean } & Pick<Today, 'usualOffer'>,
  ): Promise<boolean> {
    const earlier = sale.sentSchedule?.IsRecurringTransaction === isRecurring ? sale.sentSchedule : undefined;
    const chosen = this.#chosen.get(sale);
    const isSameKind = chosen?.IsRecurringTransaction === isRecurring;
    const schedule = isSameKind ? chosen : this.#newSchedule(isRecurring, earlier);
    const template = (schedule.Transaction = this.#templateFrom(sale, usualOffer));
    const subscriber = await this.#askForSchedule(schedule);
    if (!subscriber) return false;
    this.#chosen.set(sale, subscriber);

    // Should a new sale be paid instead after a lost reply, it is still the same order.
    const firstId = earlier?.firstId ?? (sale.Id ? newGuid() : sale.TransactionId);
    sale.SubscriberId = template.SubscriberId = subscriber.SubscriberId = earlier?.SubscriberId ?? newGuid();
    // What is planned for each order follows from what is planned for the first.
    const NextDueDateTime = (isRecurring && subscriber.StartDate) || dayjs();
    planFirstOrder(template, { NextDueDateTime, Days: subscriber.Days }, this.#state.currentRegister);
    subscriber.TransactionCopy = Utilities.stringify(template);
    subscriber.ContactId = sale.Customer?.ContactId;
    subscriber.FailedAttempts = 0;
    subscriber.writeExtraData();

    if (!earlier) void this.#schedules.followUp(sale);
    const { SubscriberId, StartDate } = subscriber;
    const sentSchedule = {
      SubscriberId,
      IsRecurringTransaction: isRecurring,
      firstId,
      startDate: StartDate?.toISOString(),
    };
    await this.#saver.keepUntilFinished(sale, { sentSchedule });
    // A new sale is the first order itself.
    const order = sale.Id ? template : sale;
    const first = isRecurring ? undefined : await this.#subscribe(order, subscriber, firstId);
    const saved = isRecurring ? await this.#saver.saveSchedule(subscriber) : first;
    const isDone = !!saved && (!earlier || (await this.#replaceStored(subscriber)));
    if (!isDone) {
      // The first transaction's save may have removed the note.
      await this.#saver.keepUntilFinished(sale, { sentSchedule });
      return false;
    }
    if (first) void this.#runActions(first).catch((error: unknown) => this.#log.handleError(error));
    const text = isRecurring ? 'Recurring transaction created successfully' : 'Subscription created successfully';
    setTimeout(() => this.#toasts.toast(text), SUCCESS_TOAST_DELAY_MS);
    return true;
  }

  async #runActions(first: SavedTransaction): Promise<void> {
    const { ActionsProvider } = await import('@www/messaging/actions/actions-provider');
    const order = filled(this.#factory.createTransaction(), first);
    this.#injector.get(ActionsProvider).processSubscriptionActions(order);
  }

  #templateFrom(sale: Transaction, usualOffer: Today['usualOffer']): Transaction {
    const template = handOn(sale.copyAsNew(), 'Schedule', { store: this.#state.Store, usualOffer });
    template.InsertedBy = sale.actingUserId;
    template.OutsourcedStoreId = this.#workroom;
    // The cart may have stood open for hours.
    if (!sale.Id) template.TransactionDateTime = dayjs();
    giveBookedTime(template, this.#state.Store);
    template.refreshCalculations();
    return template;
  }

  #newSchedule(isRecurring: boolean, earlier?: SentSchedule): Subscriber {
    const subscriber = this.#factory.createSubscriber();
    subscriber.IsRecurringTransaction = isRecurring;
    if (isRecurring) subscriber.StartDate = dayjs(earlier?.startDate);
    return subscriber;
  }

  async #askForSchedule(subscriber: Subscriber): Promise<Subscriber | undefined> {
    const { NewEditSubscriber } = await import('@www/counter/contacts/subscribers/new-edit-subscriber');
    const dialog = this.#dialogs.openFullScreenNarrow<InstanceType<typeof NewEditSubscriber>, Subscriber>(
      NewEditSubscriber,
    );
    dialog.componentInstance.currentSubscriber.set(subscriber);
    return firstValueFrom(dialog.afterClosed());
  }

  /** An earlier attempt may have been stored, and the back-end keeps that when it is sent again: only an edit changes it. */
  async #replaceStored(chosen: Subscriber): Promise<boolean> {
    const stored = await this.#schedules.find(chosen);
    if (!stored) return !!this.#saver.fail();

    const { Id, CompanyId, StoreId, LastProcessed } = stored;
    const StartDate = dayjs(chosen.StartDate ?? stored.StartDate);
    const due = nextDue({ ...chosen, StartDate, LastProcessed });
    const kept = { Id, CompanyId, StoreId, LastProcessed, StartDate, DueDateTime: due, NextDueDateTime: due };
    return !!(await this.#saver.saveSchedule(Object.assign(this.#factory.createSubscriber(), chosen, kept)));
  }

  /** The first transaction goes on account and carries the subscriber to the back-end. */
  #subscribe(order: Transaction, subscriber: Subscriber, firstId: string): Promise<SavedTransaction | null> {
    const first = order.copyAsNew();
    first.TransactionId = firstId;
    first.addStatus(TransactionStatusCode.ONACCOUNT);
    first.Customer = order.Customer;
    first.CustomerId = order.Customer?.ContactId;
    first.addInitialStatus();
    first.Subscriber = subscriber;
    first.OutsourcedStoreId ||= this.#workroom;

    return this.#saver.submit(first, { cloudOnly: true });
  }
}

/** The first date of the schedule for which nothing has been billed yet. */
function nextDue({ StartDate, LastProcessed, ...interval }: Schedule): Dayjs {
  const start = dayjs(StartDate);
  return LastProcessed ? firstDueAfter(dayjs(LastProcessed), start, interval) : start;
}
