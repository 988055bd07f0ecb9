import { Component, computed, effect, inject, input, output, viewChild } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { Invoice } from '@model/invoice/invoice';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';
import { UnansweredCard } from '../charging/unanswered-card';
import { VendaroPayComponent } from '../own-pay/vendaro-pay/vendaro-pay';
import { StripePayment } from '../stripe/stripe-payment/stripe-payment';

/** How long the own pay service's notice, which carries the payment's reference, is waited for. */
const NOTICE_WAIT_MS = 5000;

const TO_CUSTOMERS: Pick<UnansweredCard, 'advice' | 'ask'> = {
  advice:
    'No answer came, so your card may have been charged. Please check the connection and reload this page before you pay again.',
  ask: () => Promise.resolve(false),
};

/** What the card is asked to pay. */
export interface Bill {
  amount: number;
  paymentReference: string;
  description?: string;
  /** The card must be kept. */
  autoPayment: boolean;
  customer?: Contact | null;
  transaction?: Transaction;
  invoice?: Invoice;
}

/** The card entry on a customer's own device, with whichever processor the store's online method belongs to. */
@Component({
  selector: 'online-card',
  imports: [StripePayment, VendaroPayComponent],
  viewProviders: [
    // The card entries must not take a dialog around this page for their own.
    { provide: MatDialogRef, useValue: null },
    // A customer cannot look a charge up at the processor, so none is believed to have been paid.
    { provide: UnansweredCard, useValue: TO_CUSTOMERS },
  ],
  templateUrl: './online-card.html',
})
export class OnlineCard {
  readonly bill = input.required<Bill>();
  readonly method = input.required<PaymentMethod>();
  /** Off: a payment with Stripe ends at its own receipt page, without `paid`. */
  readonly notExternalPage = input(false);
  /** With the processor's reference, if that has come. */
  readonly paid = output<string>();

  protected readonly state = inject(StateProvider);
  private readonly ownPay = viewChild(VendaroPayComponent);
  private readonly stripe = viewChild(StripePayment);
  readonly error = computed(() => (this.ownPay() ?? this.stripe())?.error() ?? '');

  constructor() {
    // A phone that has been in the bank's app may have missed the notice of its charged card.
    effect((onCleanup) => {
      if (!this.ownPay()?.isAuthorised()) return;
      const wait = setTimeout(() => this.paid.emit(''), NOTICE_WAIT_MS);
      onCleanup(() => clearTimeout(wait));
    });
  }
}
