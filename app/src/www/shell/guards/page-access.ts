import { inject, Injectable } from '@angular/core';
import { PRIMARY_OUTLET, Router } from '@angular/router';
import { InstalledPages } from '@core/routing/installed-pages';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import type { StoreUser } from '@model/access/store-user';

@Injectable({ providedIn: 'root' })
export class PageAccess {
  readonly #pages = inject(InstalledPages);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /** An address without a permission of its own is judged by the nearest page above it that has one. */
  mayOpen(user: StoreUser, address: string): boolean {
    const segments = this.#router.parseUrl(address).root.children[PRIMARY_OUTLET]?.segments ?? [];
    const names = segments.slice(1).map(({ path }) => path);
    const routes = names.map((_, index) => names.slice(0, index + 1).join('/'));
    const route = routes.findLast((candidate) => this.#pages.hasStaffPage(candidate)) ?? routes.at(-1);
    return user.checkAccess(joinRoute(this.#state.appRoot, route));
  }
}
