import { Component, effect, inject, untracked, viewChild } from '@angular/core';
import { ALREADY_PAID } from '@model/booking/refusals';
import { OnlineCard } from '@www/payments/online-card/online-card';
import { BookingWizard } from './booking-wizard';

/** Takes the card for a booking. */
@Component({
  selector: 'pay-card',
  imports: [OnlineCard],
  templateUrl: './pay-card.html',
  host: { class: 'card' },
})
export class PayCard {
  protected readonly wizard = inject(BookingWizard);
  private readonly card = viewChild(OnlineCard);

  constructor() {
    // A reload or a lost reply may have kept the news of the charge from this browser.
    effect(() => {
      if (this.card()?.error().includes(ALREADY_PAID)) untracked(() => void this.wizard.paymentSucceeded(''));
    });
  }
}
