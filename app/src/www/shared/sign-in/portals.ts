import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { InstalledPages } from '@core/routing/installed-pages';
import { AuthProvider } from '@core/session/auth-provider';
import { StateProvider } from '@core/state/state-provider';

const AREAS: Partial<Record<string, string>> = { Customer: 'customerapp', Reseller: 'resellerapp' };
const NOTICE_MS = 10_000;

/** Customers and resellers work in areas of their own, which a build may lack. */
@Injectable({ providedIn: 'root' })
export class Portals {
  readonly #auth = inject(AuthProvider);
  readonly #pages = inject(InstalledPages);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /** None for a store's staff. */
  areaOf(role: string | undefined): string | undefined {
    return AREAS[role ?? ''];
  }

  /** Without its area the account is logged out: its session would keep the device's staff from the start page. */
  async admit(area: string): Promise<boolean> {
    if (this.#pages.hasArea(area)) return true;
    await this.#auth.logOut();
    this.#toasts.toastError(`Only a store's staff can log in to ${this.#state.appName} here.`, 'OK', NOTICE_MS);
    return false;
  }
}
