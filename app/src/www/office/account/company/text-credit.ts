/*
 * Shows the company's prepaid text message balance and lets the user buy more. The request made on
 * opening and the purchase both end in a number that is put on the shared company, from which the
 * heading reads it.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { formatCount } from '@core/utilities/numbers';
import { KIT } from '@shared/kit';
import { TextMessageServiceProvider } from '@www/messaging/text-messages/text-message-service-provider';

@Component({
  selector: 'text-credit',
  imports: [KIT],
  template: `
    <div class="row wrap spread">
      <h2 class="card-title">Total text message balance: {{ balance }}</h2>
      <button matButton="filled" (click)="buyMoreSMS()">Buy more</button>
    </div>
  `,
})
export class TextCredit {
  readonly #state = inject(StateProvider);
  readonly #texts = inject(TextMessageServiceProvider);

  constructor() {
    this.#texts.getTextMessageBalance().subscribe((credits) => this.#keep(credits));
  }

  protected get balance(): string {
    // Without a company or a balance the heading shows a formatted 0.
    return formatCount(this.#state.Company?.PrePaidTextMessageBalance ?? 0, this.#state.Store?.Culture);
  }

  protected buyMoreSMS(): void {
    this.#texts.buyTextMessage().subscribe((credits) => this.#keep(credits));
  }

  #keep(credits: number): void {
    // The number replaces the balance and is not added to it: with 40 left and 100 bought, 140 has
    // to arrive.
    if (this.#state.Company) this.#state.Company.PrePaidTextMessageBalance = credits;
    this.#state.refreshCompany();
  }
}
