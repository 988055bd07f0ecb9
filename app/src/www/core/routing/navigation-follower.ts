/*
 * Listens to the router and carries each navigation over into the shared state, the menu, the
 * window's title and the page views. A start raises the busy flag; an end of any kind, be it
 * completed, cancelled or failed, lists the user's stores, lowers the flag, and renews the menu
 * and the title. Only a completed navigation goes on to the focus trap and, in production, to
 * analytics. Nothing happens before `start` is called, and a second call would subscribe twice.
 */
import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationCancel, NavigationEnd, NavigationError, NavigationStart, Router } from '@angular/router';
import { environment } from '@www/environments/environment';
import { Analytics } from '@www/integrations/analytics/analytics';
import { maskLinkIds } from '../log/link-ids';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';

/** The page gets a moment to set its own title. */
const PAGE_VIEW_DELAY_MS = 100;

/** "transact" in "/app/transact/cart". */
const areaOf = (address: string) => address.split(/[/?#;]/)[2];

/** Keeps everything that depends on the address in step with the router. */
@Injectable({ providedIn: 'root' })
export class NavigationFollower {
  readonly #analytics = inject(Analytics);
  readonly #destroyRef = inject(DestroyRef);
  readonly #page = inject(DOCUMENT);
  readonly #logProvider = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);

  start(): void {
    this.#router.events.pipe(takeUntilDestroyed(this.#destroyRef)).subscribe((event) => {
      if (event instanceof NavigationStart) this.#started(event);
      if (event instanceof NavigationEnd || event instanceof NavigationCancel || event instanceof NavigationError) {
        // The stores are checked against the address that was asked for, while the menu and the
        // title go by `router.url`.
        this.#listStores(event.url);
        this.#stateProvider.isNavigating = false;
        this.#highlightMenu();
        this.#setTitle();
      }
      if (event instanceof NavigationEnd) this.#completed(event);
    });
  }

  #started({ url, navigationTrigger }: NavigationStart): void {
    if (navigationTrigger === 'popstate') this.#closePopups();
    // At the start of a navigation the router still gives the address that is being left.
    const current = this.#router.url;
    this.#logProvider.log(`current route: ${current}, navigating to ${url}`);
    this.#stateProvider.isNavigating = true;
    const pageSetsItsOwnText = current.includes('stripeconnection') && !current.includes('start');
    if (!pageSetsItsOwnText) this.#stateProvider.loadingText = 'Loading...';
  }

  /** Back closes dialogs by itself, but would leave an open menu or drop-down lying over the page before. */
  #closePopups(): void {
    // A click lets each overlay close through its own handler. Dialogs with the usual dark
    // backdrop do not match this class.
    const backdrops = this.#page.querySelectorAll<HTMLElement>('.cdk-overlay-transparent-backdrop');
    for (const backdrop of backdrops) backdrop.click();
  }

  #listStores(address: string): void {
    const state = this.#stateProvider;
    const userId = state.currentStoreUser?.UserId;
    // Without a user or any stores the list stays as it was.
    if (!userId || !state.Company?.Stores.length) return;
    state.userStoreList = state.Company.Stores.filter((store) => {
      const storeUser = store.StoreUsers.find(({ UserId }) => UserId === userId);
      return storeUser && state.mayWorkHere(storeUser) && storeUser.checkAccess(address);
    });
  }

  #highlightMenu(): void {
    const links = this.#stateProvider.mainMenuLinks;
    if (links.length === 0) return;
    // Areas are compared whole: "/app/transact/cart" gives "transact", which is not the
    // "transactionhistory" of another link. Where two links share an area, only the first is
    // opened.
    const opened = links.find(({ Url }) => areaOf(Url) === areaOf(this.#router.url));
    for (const link of links) link.IsOpened = link === opened;
    this.#stateProvider.settingsSelected = !opened;
    this.#stateProvider.refreshMainMenu();
  }

  #setTitle(): void {
    const links = this.#stateProvider.allLinks;
    if (links.length === 0) return;
    const address = this.#router.url;
    // Whole segments only: "/app/transactionhistory/open" is no page of "/app/transact".
    const path = address.replace(/[?#;].*/, '');
    // An exact match wins wherever it stands in the list: with links to "/app/a" and "/app/a/b",
    // the address "/app/a/b" takes the title of the second, although the first is a prefix of it.
    const link = links.find(({ Url }) => Url === path) ?? links.find(({ Url }) => path.startsWith(`${Url}/`));
    if (link) this.#page.title = link.Label;
    else if (address.includes('settings')) this.#page.title = 'Settings';
  }

  #completed({ url, urlAfterRedirects }: NavigationEnd): void {
    this.#logProvider.log(`navigation to ${url} completed`);
    this.#logProvider.log('About to test gtag...');
    this.#stateProvider.menuFocusTrap.next(url);
    if (url === `${environment.appRoot}pin` || !environment.production) return;

    this.#logProvider.log(this.#analytics.isAvailable ? 'Gtag is not null' : 'Gtag is null');
    if (!this.#analytics.isAvailable) return;
    setTimeout(() => {
      // Read inside the timer, so that a title which the page has set meanwhile is the one that is
      // sent.
      const { title, location } = this.#page;
      this.#analytics.sendPageView({
        page_title: title,
        page_path: maskLinkIds(urlAfterRedirects),
        page_location: maskLinkIds(location.href),
      });
    }, PAGE_VIEW_DELAY_MS);
  }
}
