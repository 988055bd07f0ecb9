import { inject, Injectable } from '@angular/core';
import { PRIMARY_OUTLET, Router } from '@angular/router';
import type { StoreUser } from '@model/access/store-user';
import { ConfigurationProvider } from '../configuration/configuration-provider';
import { joinRoute } from '../routing/join-route';
import { StateProvider } from '../state/state-provider';
import { governingPage } from './governing-page';

/** Which pages a store user's role opens. */
@Injectable({ providedIn: 'root' })
export class PageAccess {
  readonly #configuration = inject(ConfigurationProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  mayOpen(user: StoreUser, address: string): boolean {
    const names = this.#namesIn(address);
    return user.checkAccess(joinRoute(this.#state.appRoot, this.#pageOf(names) ?? names.join('/')));
  }

  /** The cart works without a line. Who may not open it stays on their own pages, which load once the line is back. */
  get canGoToCart(): boolean {
    const { appRoot, currentStoreUser } = this.#state;
    return !currentStoreUser || this.mayOpen(currentStoreUser, joinRoute(appRoot, 'transact/cart'));
  }

  /** Where the user can begin: the first of the wanted addresses that their role opens, or else of all pages. */
  firstPage(user: StoreUser, wanted: (string | undefined)[] = []): string | undefined {
    const { appRoot, hiddenMenus } = this.#state;
    const pages = this.#configuration.menus
      // In a store that is set up, nobody is led to setting it up.
      .filter(({ KEY, ROUTE }) => ROUTE !== 'wizard' && !hiddenMenus.includes(KEY))
      .flatMap(({ ROUTE }) => ROUTE ?? []);
    return [...wanted, ...pages]
      .map((page) => joinRoute(appRoot, page))
      .find((address) => this.#exists(address) && this.mayOpen(user, address));
  }

  /** A store user's stored default page may be empty, or an address of an earlier version. */
  #exists(address: string): boolean {
    return !!this.#pageOf(this.#namesIn(address));
  }

  #namesIn(address: string): string[] {
    const segments = this.#router.parseUrl(address).root.children[PRIMARY_OUTLET]?.segments ?? [];
    return segments.slice(1).map(({ path }) => path);
  }

  #pageOf(names: string[]): string | undefined {
    return governingPage(names, (page) => this.#configuration.menus.some(({ ROUTE }) => ROUTE === page));
  }
}
