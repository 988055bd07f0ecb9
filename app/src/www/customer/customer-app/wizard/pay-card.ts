import { afterNextRender, Component, effect, inject, untracked, viewChild } from '@angular/core';
import { ALREADY_PAID, AMOUNT_CHANGED } from '@model/booking/refusals';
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
    // A phone that is turned must not lose the card that is being typed or charged.
    afterNextRender(() => this.wizard.showMobilePayForm.set(true));
    effect(() => {
      const error = this.card()?.error() ?? '';
      // A reload or a lost reply may have kept the news of the charge from this browser.
      if (error.includes(ALREADY_PAID)) untracked(() => void this.wizard.paymentSucceeded(''));
      // Another window has placed the booking, which is then only shown.
      else if (error.includes(AMOUNT_CHANGED)) untracked(() => void this.wizard.placeBooking());
    });
  }
}
