/*
 * Shows the balance held in the session at once, then replaces it with the back-end's answer.
 * Purchases take the same path, so both end in #show.
 */
import { DecimalPipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { MapProvider } from './map-provider';

/** The company's route credit, and the way to buy more. */
@Component({
  selector: 'route-credit',
  imports: [DecimalPipe, KIT],
  template: `
    <div class="row wrap spread">
      <h2 class="card-title">Route calculation credit balance: {{ balance() | number: '1.0-0' }}</h2>
      <button matButton="tonal" (click)="buyMoreRoutes()">Buy more</button>
    </div>
  `,
  host: { class: 'card' },
})
export class RouteCredit {
  readonly #mapProvider = inject(MapProvider);

  /**
   * A copy taken at creation: later changes to the company's record reach the display through
   * #show alone.
   */
  protected readonly balance = signal(inject(StateProvider).Company?.PrePaidRouteCalculationBalance ?? 0);

  constructor() {
    void this.#checkRoutesBalance();
  }

  protected buyMoreRoutes(): Promise<void> {
    return this.#show(this.#mapProvider.buyRouteCalculation());
  }

  #checkRoutesBalance(): Promise<void> {
    return this.#show(this.#mapProvider.getRouteCalculationBalance());
  }

  async #show(asked: Promise<number | undefined>): Promise<void> {
    const balance = await asked;
    // No reply or no purchase leaves the last number standing, whereas a balance of 0 is a real
    // answer and is shown.
    if (balance !== undefined) this.balance.set(balance);
  }
}
