import { Component, effect, inject, untracked, viewChild } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { ALREADY_PAID } from '@model/booking/refusals';
import { VendaroPayComponent } from '@www/payments/own-pay/vendaro-pay/vendaro-pay';
import { StripePayment } from '@www/payments/stripe/stripe-payment/stripe-payment';
import { BookingWizard } from './booking-wizard';

/** How long the own pay service's notice, which carries the payment's reference, is waited for. */
const NOTICE_WAIT_MS = 5000;

/** Takes the card for a booking. */
@Component({
  selector: 'pay-card',
  imports: [StripePayment, VendaroPayComponent],
  // The card entries must not take the wizard's dialog for their own.
  viewProviders: [{ provide: MatDialogRef, useValue: null }],
  templateUrl: './pay-card.html',
  host: { class: 'card' },
})
export class PayCard {
  protected readonly state = inject(StateProvider);
  protected readonly wizard = inject(BookingWizard);
  private readonly ownPay = viewChild(VendaroPayComponent);
  private readonly stripe = viewChild(StripePayment);

  constructor() {
    const paid = () => void this.wizard.paymentSucceeded('');
    // A reload or a lost reply may have kept the news of the charge from this browser.
    effect(() => {
      if ((this.ownPay() ?? this.stripe())?.error().includes(ALREADY_PAID)) untracked(paid);
    });
    effect((onCleanup) => {
      if (!this.ownPay()?.isAuthorised()) return;
      const timer = setTimeout(paid, NOTICE_WAIT_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }
}
