import { computed, effect, inject, Injectable, untracked } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { RoutePoint } from '@core/state/kept-route';
import { StateProvider } from '@core/state/state-provider';
import { Maps, type Position } from '@www/integrations/maps/maps';
import { PaymentDialogs } from '@www/payments/payment-dialogs';
import { firstValueFrom } from 'rxjs';

const BALANCE_PATH = 'googlemaps/GetRouteBalance';
const TOAST_MS = 5000;

/** Calculates routes, keeps the last one, and looks after the credit that they are paid from. */
@Injectable({ providedIn: 'root' })
export class MapProvider {
  /** Where the route starts and ends. */
  origin?: Position;
  destination?: Position;

  readonly #http = inject(HttpServiceProvider);
  readonly #maps = inject(Maps);
  readonly #payments = inject(PaymentDialogs);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #storeId = computed(() => this.#state.Store?.StoreId);
  #routeStoreId?: string;

  constructor() {
    // The route names customers, so it must not outlast the store's session, however that ends.
    effect(() => {
      if (this.#storeId() !== this.#routeStoreId) untracked(() => this.forgetRoute());
    });
  }

  forgetRoute(): void {
    this.#state.googleMapLastRoute = undefined;
    this.#state.waypts = [];
  }

  /** Asks for the route through the stops and keeps it. Only a route that was found takes a credit. */
  async calculate(points: readonly RoutePoint[], optimized: boolean): Promise<void> {
    const [{ origin, destination }, storeId] = [this, this.#storeId()];
    if (!origin || !destination || !points.length) return;
    const stops = points.map(({ lat, lng }) => ({ lat, lng }));
    const { status, route } = await this.#maps.route({ origin, destination, stops, optimized });
    if (storeId !== this.#storeId()) return;
    if (status !== 'OK' || !route) return alert(`Directions request failed due to ${status}`);

    this.#routeStoreId = storeId;
    this.#state.googleMapLastRoute = route;
    this.#state.waypts = points.map((location) => ({ location, stopover: true }));
    void this.#deduct();
  }

  /** Brings the company's record up to date too. Nothing without a reply. */
  getRouteCalculationBalance(): Promise<number | undefined> {
    return this.#readBalance(BALANCE_PATH, { retryOnFailure: true });
  }

  /** The new balance; nothing when no purchase was paid and recorded. */
  async buyRouteCalculation(): Promise<number | undefined> {
    const bought = await this.#payments.buyRouteCredit();
    const company = this.#state.Company;
    if (!bought || !company) return undefined;
    company.PrePaidRouteCalculationBalance = (company.PrePaidRouteCalculationBalance ?? 0) + bought.count;
    if (bought.isEarlier) await this.getRouteCalculationBalance();
    const balance = company.PrePaidRouteCalculationBalance;
    const news = `Route calculations purchase successful. You have now ${balance} route calculations credits in your account.`;
    this.#toasts.toast(news, 'OK', TOAST_MS);
    return balance;
  }

  /** Sent once: the back-end could not tell a resend from another route. */
  async #deduct(): Promise<void> {
    const balance = await this.#readBalance(`${BALANCE_PATH}?deduct=true`, { retryOnFailure: false });
    if (balance !== undefined)
      this.#toasts.toast(`Route calculated successfully. Remaining balance: ${balance}`, '', TOAST_MS);
  }

  async #readBalance(path: string, options: { retryOnFailure: boolean }): Promise<number | undefined> {
    const call = this.#http.send<{ prePaidRouteCalculationBalance?: number }>({ method: 'GET', path, ...options });
    const balance = (await firstValueFrom(call)).reply?.prePaidRouteCalculationBalance;
    if (balance !== undefined && this.#state.Company) this.#state.Company.PrePaidRouteCalculationBalance = balance;
    return balance;
  }
}
