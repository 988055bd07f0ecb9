/*
 * Lets a page open by who is at the counter. While customers have the device, the user who started
 * the kiosk is restored if need be and the page opens without a role check. With staff, a missing
 * user leads to the PIN page, and a present one is measured against the page by PageAccess.
 */
import { inject, Injectable } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type CanActivate,
  type GuardResult,
  Router,
  type RouterStateSnapshot,
} from '@angular/router';
import { PageAccess } from '@core/access/page-access';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { KioskWindow } from '@core/session/kiosk-window';
import { StateProvider } from '@core/state/state-provider';

/** Requires a store user at the counter whose role grants the page. */
@Injectable({ providedIn: 'root' })
export class PinGuard implements CanActivate {
  readonly #access = inject(PageAccess);
  readonly #configuration = inject(ConfigurationProvider);
  readonly #kiosk = inject(KioskWindow);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  canActivate(_route: ActivatedRouteSnapshot, { url }: RouterStateSnapshot): GuardResult {
    this.#log.log('checking access from pin guard...');
    const { Store, isWithStaff } = this.#state;
    if (!isWithStaff) {
      // After a reload, it goes on under whoever has started it.
      this.#state.currentStoreUser ??= Store?.StoreUsers.find(({ UserId }) => UserId === this.#kiosk.note.userId);
      return true;
    }
    const user = this.#state.currentStoreUser;
    if (!user) {
      this.#log.log('Current user is not available. Redirecting to pin entry');
      // The PIN page itself must stay outside this guard, or it would redirect to itself for as
      // long as nobody is signed in at the counter.
      return this.#router.parseUrl(joinRoute(this.#state.appRoot, 'pin'));
    }
    const isGranted = this.#access.mayOpen(user, url);
    this.#log.log(`Pin access checked. Result is: ${isGranted}`);
    // Returning false cancels the navigation and leaves the user on the page they were on, so this
    // message is the only sign that something was refused.
    if (!isGranted) this.#toasts.toast(this.#configuration.text('GENERAL.ACCESSDENIED'));
    return isGranted;
  }
}
