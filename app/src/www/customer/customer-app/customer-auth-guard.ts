import { inject, Injectable } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate } from '@angular/router';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { namesStore } from '@shared/sign-in/public-store';
import { CustomerSession } from './customer-session';

/**
 * Lets a signed-in customer to the home page. Anyone else is logged out and sent to the store's log-in, and so is who opens
 * the link of another of their shops.
 */
@Injectable({ providedIn: 'root' })
export class CustomerAuthGuard implements CanActivate {
  readonly #keys = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #session = inject(CustomerSession);
  readonly #state = inject(StateProvider);

  async canActivate(route: ActivatedRouteSnapshot): Promise<boolean> {
    this.#state.queryParams ??= route.queryParams;
    const isLeftOpen = await this.#session.isLeftOpen();
    const linkedId = Utilities.normalizeGuidParam(route.paramMap.get('storeId') ?? undefined);
    if (!(await this.#session.isCustomer())) {
      if (isLeftOpen) this.#session.sayExpired();
    } else if (this.#state.currentStoreId || !namesStore(linkedId) || (await this.#keys.isLoggedInTo(linkedId)))
      return true;

    this.#log.log('Calling logOut() from auth.guard -> canactivateCustomerGuard2');
    this.#state.currentStoreId ??= linkedId;
    await this.#session.logOut();
    return false;
  }
}
