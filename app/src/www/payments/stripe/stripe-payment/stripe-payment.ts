/*
 * Mounts Stripe's card entry, then takes one payment with the card typed there or with a stored
 * one. Both ways pass through #submit, which admits one attempt at a time, and #payOnce, which
 * first settles an earlier attempt whose outcome was not learned. A payment step gives a text when
 * the card was not charged and undefined when it was, so an unknown outcome must not be returned
 * as undefined. Success closes the entry, and on a public page it also leads to the receipt.
 */
import {
  afterNextRender,
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import type { CreditCard } from '@model/contact/contact';
import type { Invoice } from '@model/invoice/invoice';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { type StripeAnswer, type StripeCard, StripeKit } from '@www/integrations/card-kits/stripe-kit';
import { delay, firstValueFrom, from, type Observable } from 'rxjs';
import { CardEntry } from '../../charging/card-entry';
import { PayButton } from '../../charging/pay-button';
import { PaymentResultStatus } from '../../charging/payment-result';
import { UnansweredCard } from '../../charging/unanswered-card';
import { SavedCards } from '../../saved-cards/saved-cards';
import { NOT_PROCESSED, type StripeOrder, StripeProvider, type StripeReply } from '../stripe-provider';

const PAUSE_AFTER_REPLY_MS = 1000;

/** Takes one payment through a store's Stripe account, by a new card or a stored one. */
@Component({
  selector: 'stripe-payment',
  imports: [KIT, PayButton, SavedCards],
  templateUrl: './stripe-payment.html',
  styleUrl: './stripe-payment.scss',
  host: { '[class.dialog]': 'dialog()' },
})
export class StripePayment extends CardEntry {
  readonly amount = input(0);
  readonly description = input('');
  readonly transaction = input<Transaction>();
  readonly invoice = input<Invoice>();
  readonly paymentSuccess = output();

  readonly error = signal('');
  protected readonly isPending = signal(false);
  /**
   * Starts from autoPayment and can be overwritten; a later change of autoPayment sets it anew.
   */
  protected readonly saveMyCard = linkedSignal(() => this.autoPayment());
  protected readonly useSavedCard = signal(false);
  protected readonly card = signal<StripeCard | undefined>(undefined);
  /**
   * An invoice outranks a transaction even when it has no customer: then currentCustomer is taken,
   * not the transaction's.
   */
  protected readonly customer = computed(
    () => (this.invoice() ?? this.transaction())?.Customer ?? this.currentCustomer(),
  );

  private readonly cardBox = viewChild.required<ElementRef<HTMLElement>>('cardBox');
  readonly #busy = inject(Busy);
  readonly #kit = inject(StripeKit);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #stripe = inject(StripeProvider);
  readonly #unanswered = inject(UnansweredCard);
  /** The secret of an intent that may have been paid without this page's hearing of it. */
  #unheard = '';

  constructor() {
    super();
    afterNextRender(() => void this.#mountCard());
    this.destroyRef.onDestroy(() => this.card()?.destroy());
  }

  protected async payWithNewCard(): Promise<void> {
    const card = this.card();
    if (!this.amount()) this.error.set('Payment amount is zero');
    else if (card) await this.#submit(() => this.#confirmNewCard(card));
  }

  protected payWithStoredCard(card: CreditCard): Promise<void> {
    return this.#submit(() => this.#chargeStoredCard(card));
  }

  async #mountCard(): Promise<void> {
    const onChange = (problem: string) => this.error.set(this.useSavedCard() ? '' : problem);
    try {
      const card = await this.#kit.mountCard(this.cardBox().nativeElement, this.#order().connectedAccountId, onChange);
      // The entry can close while the card is still mounting. The destroy hook found no card then,
      // so this one is destroyed here.
      if (this.destroyRef.destroyed) card.destroy();
      else this.card.set(card);
    } catch (error) {
      this.#log.handleError(error);
      this.error.set('Could not start card entry. Please check the connection and try again.');
    }
  }

  /** `pay` gives the reason why the card was not charged, or nothing when it was. */
  async #submit(pay: () => Promise<string | undefined>): Promise<void> {
    // A second press while a payment runs ends here. The guard is given back only if the entry
    // stays open for another try.
    if (!this.guard.tryAcquire()) return;
    this.error.set('');
    this.isPending.set(true);
    // A closed entry may never hear from Stripe.
    const work = from(this.#payOnce(pay)).pipe(takeUntilDestroyed(this.destroyRef));
    // An unexpected failure becomes a text, because no problem would be read as paid.
    const problem = await this.#busy.during(work).catch((error: unknown) => {
      this.#log.handleError(error);
      return NOT_PROCESSED;
    });
    // Must come before the problem is read: work cut short by closing yields no text, and no text
    // means paid.
    if (this.destroyRef.destroyed) return;
    this.error.set(problem ?? '');
    if (!problem) this.#finishAsPaid();
    // A dialog that is closing as paid takes no other card.
    if (!problem && this.dialog() && this.closeOnSuccess()) return;
    this.isPending.set(false);
    this.guard.release();
  }

  /** Another intent would charge the card again, so the earlier one is asked about first. */
  async #payOnce(pay: () => Promise<string | undefined>): Promise<string | undefined> {
    // Without an earlier secret this is the empty string, and pay runs. With one, undefined means
    // it was paid and nothing more is charged. A text with #unheard cleared means it was not paid,
    // so pay runs; a text with #unheard still set is shown and no new charge starts.
    const problem = this.#unheard && (await this.#outcomeOf(this.#unheard, NOT_PROCESSED));
    return problem === undefined || this.#unheard ? problem : pay();
  }

  /** A confirmation that fails may only have lost its reply. */
  async #outcomeOf(clientSecret: string, problem: string | undefined): Promise<string | undefined> {
    // Stripe is asked only when there is a problem. A missing card entry or a failed question
    // leaves isPaid undefined, which is neither yes nor no.
    const isPaid =
      !problem ||
      (await this.card()
        ?.isPaid(clientSecret)
        .catch(() => undefined));
    // Kept only while the outcome is unknown, so that the next attempt asks about it first; a
    // known outcome clears it.
    this.#unheard = isPaid === undefined ? clientSecret : '';
    if (isPaid === undefined) return this.#withoutAnswer();
    return isPaid ? undefined : problem;
  }

  /** A customer cannot look it up at the processor. */
  async #withoutAnswer(): Promise<string | undefined> {
    // Away from public pages the user can settle it by hand, and a yes counts as paid. On a public
    // page nobody is asked and the advice is shown.
    return this.notExternalPage() && (await this.#unanswered.ask('payment'))
      ? undefined
      : `${NOT_PROCESSED}. ${this.#unanswered.advice}`;
  }

  async #confirmNewCard(card: StripeCard): Promise<string | undefined> {
    const order = this.#order();
    const intent = await afterPause(this.#stripe.getIntent(order, this.saveMyCard()));
    if (!intent?.ClientSecret || intent.error) return refusalIn(intent) ?? NOT_PROCESSED;

    const billingName = order.customer?.DisplayName ?? 'Walk-in customer';
    const futureUse = this.saveMyCard() ? 'off_session' : 'on_session';
    const answer = await problemOf(card.confirmNewCard(intent.ClientSecret, { billingName, futureUse }));
    const problem = await this.#outcomeOf(intent.ClientSecret, answer);
    if (problem) this.#stripe.cancelIntent(intent.Id ?? '', order.connectedAccountId);
    else this.#updateCustomer(intent);
    return problem;
  }

  async #chargeStoredCard({ PayLoad }: CreditCard): Promise<string | undefined> {
    const reply = await afterPause(this.#stripe.chargeExistingCustomer(this.#order(), PayLoad));
    // Without a reply there is no secret to ask Stripe about, so only the user can settle it.
    if (!reply) return this.#withoutAnswer();
    if (reply.error !== 'authentication_required') return refusalIn(reply);
    this.error.set('Authentication required, attempting to authenticate...');
    const secret = reply.ClientSecret ?? '';
    const answer = await problemOf(this.card()?.confirmStoredCard(secret, reply.stripePaymentMethodId ?? PayLoad));
    return this.#outcomeOf(secret, answer);
  }

  #order(): StripeOrder {
    return {
      transactionId: this.transaction()?.TransactionId,
      invoiceId: this.invoice()?.InvoiceId,
      amount: this.amount(),
      currency: this.currencyCode(),
      description: this.description(),
      connectedAccountId: this.paymentMethod()?.StripeUserId ?? '',
      paymentMethodId: this.paymentMethod()?.PaymentMethodId,
      customer: this.customer(),
    };
  }

  /** The customer may have become a customer at Stripe, which the next payment needs to know. */
  #updateCustomer({ Customer }: StripeReply): void {
    // The current sale may belong to another customer, so only a contact with the same id is
    // updated.
    const current = this.state.currentTransaction?.Customer;
    if (Customer && current?.ContactId === Customer.ContactId) current?.updateFrom(Customer);
  }

  #finishAsPaid(): void {
    this.closeAsPaid(PaymentResultStatus.Success);
    this.paymentSuccess.emit();
    if (this.notExternalPage()) return;

    // On a public page the back-end records the payment; the receipt page only has to show it.
    const { currentTransaction, currentInvoice } = this.state;
    if (this.transaction()?.TransactionId && currentTransaction) this.#showReceipt('transaction', [currentTransaction]);
    if (this.invoice()?.InvoiceId && currentInvoice) {
      currentInvoice.IsPaid = true;
      this.#showReceipt('invoice', currentInvoice.Transactions);
    }
  }

  #showReceipt(page: 'transaction' | 'invoice', paid: Transaction[]): void {
    const method = this.paymentMethod();
    // Adds the full TotalDue to each sale in memory, unsaved. Without a payment method the receipt
    // is opened all the same.
    if (method) for (const sale of paid) sale.addPayment(sale.TotalDue, method, { persist: false });
    void this.#router.navigateByUrl(`${page}/receipt`);
  }
}

function afterPause<T>(reply: Observable<T>): Promise<T> {
  return firstValueFrom(reply.pipe(delay(PAUSE_AFTER_REPLY_MS)));
}

function refusalIn(reply: StripeReply | null): string | undefined {
  // Gives the first text that is not empty: with error '' and Error 'Declined' it is 'Declined',
  // and with neither it is undefined.
  return [reply?.error, reply?.Error].find(Boolean);
}

/**
 * A confirmation that was not made, that failed or that gave nothing counts as a problem, though
 * the card may have been charged; #outcomeOf sorts that out. An error with an empty message gets
 * the general text.
 */
async function problemOf(confirmation: Promise<StripeAnswer> | undefined): Promise<string | undefined> {
  const answer = await confirmation?.catch(() => undefined);
  if (!answer) return NOT_PROCESSED;
  return answer.error && ([answer.error.message].find(Boolean) ?? NOT_PROCESSED);
}
