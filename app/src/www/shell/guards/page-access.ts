/*
 * Answers whether a store user may open an address, by reducing the address to the page that
 * governs it and checking that page against the user's access.
 */
import { inject, Injectable } from '@angular/core';
import { PRIMARY_OUTLET, Router } from '@angular/router';
import { InstalledPages } from '@core/routing/installed-pages';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import type { StoreUser } from '@model/access/store-user';
import { governingPage } from './governing-page';

@Injectable({ providedIn: 'root' })
export class PageAccess {
  readonly #pages = inject(InstalledPages);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  mayOpen(user: StoreUser, address: string): boolean {
    const segments = this.#router.parseUrl(address).root.children[PRIMARY_OUTLET]?.segments ?? [];
    // The first segment is the app's root: '/app/contact/12' gives 'contact' and '12'. Query and
    // fragment are not part of the segments.
    const names = segments.slice(1).map(({ path }) => path);
    // Where no governing page is found, the whole remaining path is checked.
    const route = governingPage(names, (page) => this.#pages.hasStaffPage(page)) ?? names.join('/');
    return user.checkAccess(joinRoute(this.#state.appRoot, route));
  }
}
