/*
 * Fills a template with the details of a transaction or a contact and posts the result to the
 * back-end's queue of text messages. The paths for both settle a phone number first, build the
 * message and end in `queueTextMessage`, which holds the checks on content and credit. The balance
 * lives on the company in `StateProvider`: replies from the back-end overwrite it, and a purchase
 * adds to it. A purchase also raises `justPurchased`, which holds back messages until a timer
 * clears it.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { internationalNumber } from '@core/utilities/international-number';
import type { Contact } from '@model/contact/contact';
import type { QueuedTextMessage } from '@model/messaging/queued-message';
import { ModelFactory } from '@model/model-factory';
import { Encoders } from '@model/tags/encoders';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import type { Transaction } from '@model/transaction/transaction';
import { CustomerTagFigures } from '@shared/records/customer-tag-figures';
import { PaymentDialogs } from '@www/payments/payment-dialogs';
import { defer, filter, firstValueFrom, map, type Observable, switchMap, tap, timer } from 'rxjs';
import { Outbox, type SendOptions } from '../outbox';
import { RecipientFinder } from '../recipients/recipient-finder';
import { contactPhone, customerPhone, TEXT_CHANNEL } from './text-recipients';

const LINE_WIDTH = 42;
/**
 * A waiting message looks at the flag at this interval, so it can leave later than
 * `PURCHASE_WAIT_MS`: one that starts waiting at the moment of purchase looks after 2, 4 and 6
 * seconds, and goes at 6.
 */
const PURCHASE_POLL_MS = 2000;
const PURCHASE_WAIT_MS = 5000;
const RESULT_TOAST_MS = 5000;

/**
 * Answers both requests to `queuedtextmessages`: the one that posts a message, and the one without
 * a body that only asks for the balance.
 */
interface QueueReply {
  prePaidMessageBalance: number;
  /** The credits charged. */
  messageLength?: number;
  /**
   * `BalanceZero` opens the offer to buy credit; other text is shown to the user as it stands.
   */
  error?: string;
}

/** Fills text-message templates, queues the messages at the back-end and keeps the copy of the prepaid balance. */
@Injectable({ providedIn: 'root' })
export class TextMessageServiceProvider {
  readonly #busy = inject(Busy);
  readonly #dialogProvider = inject(DialogProvider);
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #paymentDialogs = inject(PaymentDialogs);
  readonly #logProvider = inject(LogProvider);
  readonly #modelFactory = inject(ModelFactory);
  readonly #outbox = inject(Outbox);
  readonly #recipientFinder = inject(RecipientFinder);
  readonly #stateProvider = inject(StateProvider);
  readonly #tagFigures = inject(CustomerTagFigures);
  readonly #toastProvider = inject(ToastProvider);

  /** While set, messages wait: the back-end needs a moment to add credit that was just bought. */
  justPurchased = false;

  /** Nothing is sent until the result is subscribed to. It emits the phone number, or empty text. */
  textMessageTransaction(
    transaction: Transaction,
    template: TextMessageTemplate,
    options: SendOptions = {},
  ): Observable<string> {
    // The number is emitted without waiting for the queueing, so a subscriber learns who the
    // message is for, but not whether it was accepted.
    return this.getRecipient(template, transaction, options.silent).pipe(
      tap((phone) => {
        if (phone) void this.#queueAbout(transaction, template, phone, options);
      }),
    );
  }

  /** As `textMessageTransaction`, for a caller that must know whether the message was queued. */
  async queueForTransaction(transaction: Transaction, template: TextMessageTemplate): Promise<boolean> {
    // `firstValueFrom` rejects when its source completes without a value; the default turns that
    // case into an empty number, and so into `false`.
    const phone = await firstValueFrom(this.getRecipient(template, transaction), { defaultValue: '' });
    return !!phone && this.#queueAbout(transaction, template, phone, {});
  }

  /** Resolves with whether the message was queued. */
  async textMessageContact(
    contact: Contact | null | undefined,
    template: TextMessageTemplate,
    options: SendOptions = {},
  ): Promise<boolean> {
    const phone = this.#recipientFinder.settle(contactPhone(contact, template));
    // A template with a custom recipient gives a number even without a contact, yet the tags below
    // need one, so both are tested.
    if (!contact || !phone) return false;
    const figures = this.#tagFigures.refresh({ Customer: contact }, template);
    // The text may be filled in only after a pending refresh has finished.
    if (figures) await figures;
    const message = this.#envelope(template, contact, phone, options);
    const autoAddCurrency = template.AutoAddCurrency;
    message.Copy = contact.replaceTags(template.Template, { autoAddCurrency, encoder: Encoders.text });
    return this.queueTextMessage(message, options);
  }

  getRecipient(template: TextMessageTemplate, transaction: Transaction, silent = false): Observable<string> {
    // Passed as a function, so the customer's numbers are examined only if the finder calls it.
    const customer = () => customerPhone(transaction, template);
    return this.#recipientFinder.find(TEXT_CHANNEL, template, transaction, { customer, silent });
  }

  /** Resolves with whether the message was queued. */
  async queueTextMessage(message: QueuedTextMessage, { silent = false } = {}): Promise<boolean> {
    // Tested again after each pause, because another purchase may have raised the flag in the
    // meantime.
    while (this.justPurchased) await firstValueFrom(timer(PURCHASE_POLL_MS));
    // This error is shown even for a silent message.
    if (!message.Copy?.trim()) {
      this.#toastProvider.toastError('Your text message has no content.');
      return false;
    }
    // A silent message gives up at once on an empty balance. Otherwise the back-end is asked for a
    // fresh count, and sending goes on if that is above zero.
    if (this.#balance <= 0 && (silent || !(await this.#findCredit()))) return false;

    const progress = silent ? undefined : this.#toastProvider.toast('Sending text message...', '', 0);
    const reply = await firstValueFrom(this.#outbox.post<QueueReply>('queuedtextmessages', message));
    progress?.dismiss();
    const isQueued = !!reply && !reply.error;
    // Must come before `#tell`, which reads the stored balance for its text.
    if (isQueued) this.#balance = reply.prePaidMessageBalance;
    // After a silent attempt, the returned value is the caller's only sign of failure.
    if (!silent) this.#tell(reply);
    return isQueued;
  }

  /** Emits nothing when the back-end does not answer. */
  getTextMessageBalance(): Observable<number> {
    return this.#httpServiceProvider.post<QueueReply>('queuedtextmessages').pipe(
      filter((reply) => !!reply),
      map((reply) => reply.prePaidMessageBalance),
    );
  }

  /** Starts when subscribed to. It emits the new balance, and nothing when no credit was bought. */
  buyTextMessage(): Observable<number> {
    // `defer` opens the payment dialog anew for each subscription, and not when the method is
    // called.
    return defer(() => this.#paymentDialogs.buyTextCredit()).pipe(
      filter((credits) => credits > 0),
      map((credits) => this.#addCredit(credits)),
    );
  }

  getUserPhone(userId: string | null | undefined): string {
    return this.#recipientFinder.user(userId)?.Phone ?? '';
  }

  get #balance(): number {
    return this.#stateProvider.Company?.PrePaidTextMessageBalance ?? 0;
  }

  /**
   * Without a company there is nowhere to keep the balance: the value is dropped, and the getter
   * goes on returning 0.
   */
  set #balance(credits: number) {
    const company = this.#stateProvider.Company;
    if (company) company.PrePaidTextMessageBalance = credits;
  }

  /** Another device may have bought credit since our copy of the balance was made. */
  async #findCredit(): Promise<boolean> {
    // When no answer comes, the present copy stays.
    this.#balance = (await this.#busy.during(this.getTextMessageBalance())) ?? this.#balance;
    // The offer is not waited for, so the message at hand is refused even if the user goes on to
    // buy credit; it has to be sent again.
    if (this.#balance <= 0) this.#offerCredit();
    return this.#balance > 0;
  }

  #tell(reply: QueueReply | null): void {
    if (!reply) {
      this.#toastProvider.toastError('Error sending text message');
    } else if (reply.error === 'BalanceZero') {
      this.#offerCredit();
    } else if (reply.error) {
      this.#toastProvider.toastError(reply.error);
    } else {
      const count = `${reply.messageLength} text message${reply.messageLength === 1 ? '' : 's'}`;
      this.#toastProvider.toast(`${count} queued to send. Remaining balance: ${this.#balance}`, '', RESULT_TOAST_MS);
    }
  }

  #offerCredit(): void {
    const text = "Your text message balance is zero. Buy more by clicking the 'Buy' button";
    this.#dialogProvider
      .showYesNo('Text message balance zero', text, 'Buy', 'Cancel')
      .pipe(
        filter(Boolean),
        switchMap(() => this.buyTextMessage()),
      )
      .subscribe();
  }

  /**
   * Adds to the local copy without asking the back-end: 10 credits and a purchase of 100 show as
   * 110, until the next reply replaces the figure.
   */
  #addCredit(credits: number): number {
    this.#balance += credits;
    this.justPurchased = true;
    setTimeout(() => (this.justPurchased = false), PURCHASE_WAIT_MS);
    const text = `SMS purchase successful. You have now ${this.#balance} text message credits in your account.`;
    this.#toastProvider.toast(text, 'OK', RESULT_TOAST_MS);
    return this.#balance;
  }

  /**
   * The shared end of both transaction paths. The caller must already have a phone number that is
   * not empty.
   */
  async #queueAbout(
    transaction: Transaction,
    template: TextMessageTemplate,
    phone: string,
    options: SendOptions,
  ): Promise<boolean> {
    const figures = this.#tagFigures.refresh(transaction, template);
    if (figures) await figures;
    const message = this.#envelope(template, transaction.Customer, phone, options);
    message.TransactionId = transaction.TransactionId;
    message.Copy = transaction.replaceTags(template.Template, {
      attributes: template.TextMessageAttributes,
      categories: template.TextMessageCategories,
      lineWidth: LINE_WIDTH,
      booking: template.Booking,
      autoAddCurrency: template.AutoAddCurrency,
      encoder: Encoders.text,
    });
    return this.queueTextMessage(message, options);
  }

  /**
   * Fills in what both kinds of message share. `Copy`, and `TransactionId` where there is one, are
   * left to the caller, and a message without `Copy` is refused by `queueTextMessage`.
   */
  #envelope(template: TextMessageTemplate, contact: Contact | null, phone: string, options: SendOptions) {
    this.#logProvider.log('To be textMessageed: ');
    const message = this.#modelFactory.createQueuedTextMessage();
    // A contact whose `Id` is zero or unset is treated like no contact, and its `ContactId` is not
    // passed on.
    message.ContactId = contact?.Id ? contact.ContactId : '';
    message.Sender = template.Sender;
    message.Recipient = internationalNumber(phone, this.#stateProvider.Store?.CountryCode);
    message.DateToSend = this.#outbox.dateToSend(options);
    return message;
  }
}
