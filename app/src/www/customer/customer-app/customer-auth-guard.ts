import { inject, Injectable } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { CustomerSession } from './customer-session';

/** Lets a signed-in customer to the home page. Anyone else is logged out and sent to the store's log-in. */
@Injectable({ providedIn: 'root' })
export class CustomerAuthGuard implements CanActivate {
  readonly #log = inject(LogProvider);
  readonly #session = inject(CustomerSession);
  readonly #state = inject(StateProvider);

  async canActivate(route: ActivatedRouteSnapshot): Promise<boolean> {
    this.#state.queryParams ??= route.queryParams;
    const isLeftOpen = await this.#session.isLeftOpen();
    if (await this.#session.isCustomer()) return true;
    if (isLeftOpen) this.#session.sayExpired();

    this.#log.log('Calling logOut() from auth.guard -> canactivateCustomerGuard2');
    this.#state.currentStoreId ??= Utilities.normalizeGuidParam(route.paramMap.get('storeId') ?? undefined);
    await this.#session.logOut();
    return false;
  }
}
