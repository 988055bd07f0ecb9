import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Subscriber } from '@model/subscriber/subscriber';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { firstValueFrom } from 'rxjs';
import { SaleSaver } from '../sale-saver';

const SUCCESS_TOAST_DELAY_MS = 1000;

/** Turns a sale into the template of a subscription or of a recurring transaction. */
@Injectable({ providedIn: 'root' })
export class SaleSubscriptions {
  readonly #actions = inject(ActionsProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #saver = inject(SaleSaver);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  /** The last schedule that was sent for a sale. Its reply may have been lost, and it must not become a second one. */
  readonly #sent = new WeakMap<Transaction, Subscriber>();

  /** What stands in the way of billing the sale on a schedule, other than a missing customer. */
  refusal(sale: Transaction, isRecurring: boolean): string | undefined {
    if (!isRecurring && !this.#state.Store?.PaymentMethods.some((method) => method.EcommerceRegisterId)) {
      return 'Cannot find a payment method for Ecommerce / Online transactions.';
    }
    // The sale is dropped afterwards, and its payments would be lost with it or billed again each time.
    if (sale.Payments.length) {
      return `Remove the payment(s) before creating a ${isRecurring ? 'recurring transaction' : 'subscription'}.`;
    }
    return undefined;
  }

  /** True when the schedule is stored. */
  async create(sale: Transaction, isRecurring: boolean): Promise<boolean> {
    const subscriber = await this.#askForSchedule(sale, isRecurring);
    if (!subscriber) return false;

    const earlier = this.#sent.get(sale);
    const isRepeat = earlier?.IsRecurringTransaction === isRecurring;
    sale.SubscriberId = subscriber.SubscriberId = isRepeat ? earlier.SubscriberId : newGuid();
    this.#sent.set(sale, subscriber);
    subscriber.TransactionCopy = Utilities.stringify({ ...sale, InStoreCredits: [], LoyaltyPoints: [] });
    subscriber.ContactId = sale.Customer?.ContactId;
    subscriber.FailedAttempts = 0;
    subscriber.writeExtraData();

    const saved = isRecurring ? await this.#saver.saveToCloud(subscriber) : await this.#subscribe(sale, subscriber);
    if (!saved) return false;
    const text = isRecurring ? 'Recurring transaction created successfully' : 'Subscription created successfully';
    setTimeout(() => this.#toasts.toast(text), SUCCESS_TOAST_DELAY_MS);
    return true;
  }

  async #askForSchedule(sale: Transaction, isRecurring: boolean): Promise<Subscriber | undefined> {
    const subscriber = this.#factory.createSubscriber();
    subscriber.IsRecurringTransaction = isRecurring;
    subscriber.Transaction = sale;
    if (isRecurring) subscriber.StartDate = dayjs();

    const { NewEditSubscriber } = await import('@www/counter/contacts/subscribers/new-edit-subscriber');
    const dialog = this.#dialogs.openFullScreenNarrow<InstanceType<typeof NewEditSubscriber>, Subscriber>(
      NewEditSubscriber,
    );
    dialog.componentInstance.currentSubscriber.set(subscriber);
    return firstValueFrom(dialog.afterClosed());
  }

  /** The first transaction goes on account and carries the subscriber to the back-end. */
  async #subscribe(sale: Transaction, subscriber: Subscriber): Promise<boolean> {
    const first = sale.copyAsNew();
    // Should the sale be paid instead after a lost reply, it is still the same order.
    if (!sale.Id) first.TransactionId = sale.TransactionId;
    first.addStatus(TransactionStatusCode.ONACCOUNT);
    first.Customer = sale.Customer;
    first.CustomerId = sale.Customer?.ContactId;
    first.addInitialStatus();
    first.Subscriber = subscriber;

    const saved = await this.#saver.submit(first, { cloudOnly: true });
    if (!sale.Id) sale.wasSent = !saved;
    if (saved) this.#actions.processSubscriptionActions(filled(this.#factory.createTransaction(), saved));
    return !!saved;
  }
}
