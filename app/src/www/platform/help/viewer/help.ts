import {
  afterNextRender,
  Component,
  DestroyRef,
  inject,
  Injector,
  type OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatMiniFabButton } from '@angular/material/button';
import { ActivatedRoute, Router } from '@angular/router';
import { HELP_HOME, SUPPORT_TICKET, TRAINING_VIDEOS } from '@core/dialogs/help-screens';
import { parseAddress } from '@core/device/outside-address';
import { LogProvider } from '@core/log/log-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { Busy } from '@core/state/busy';
import { isInstalledApp } from '@core/utilities/addresses';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Page } from '@model/links/page';
import { SafeHtmlPipe } from '@shared/html/safe-html-pipe';
import { KIT } from '@shared/kit';
import { HelpDialogs } from '../help-dialogs';
import { HelpScreen } from '../help-screen';
import { helpAddress, PublishedPages } from '../published-pages';
import { HelpMenu } from './help-menu';
import { HelpSearch } from './help-search';
import { elementNamed, opensNewWindow, ownPathOf, withPicturesFrom } from './page-links';
import { ScrollToTop } from './scroll-to-top';

/** Shows the service's pages: the menu, or one page. */
@Component({
  selector: 'app-help',
  imports: [HelpMenu, HelpSearch, KIT, MatMiniFabButton, SafeHtmlPipe],
  templateUrl: './help.html',
  styleUrl: './help.scss',
  host: { '(click)': 'documentClick($event)' },
})
export class HelpComponent extends HelpScreen implements OnInit {
  readonly #busy = inject(Busy);
  readonly #destroyRef = inject(DestroyRef);
  readonly #help = inject(HelpDialogs);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #pages = inject(PublishedPages);
  readonly #route = inject(ActivatedRoute);
  readonly #router = inject(Router);
  readonly #utilities = inject(UtilitiesProvider);

  protected readonly currentPage = signal<Page | undefined>(undefined);
  protected readonly pageHistory = signal<string[]>([]);
  protected readonly isLoading = signal(false);
  protected readonly scrolling = new ScrollToTop();
  private readonly search = viewChild.required(HelpSearch);
  #latestLoad = 0;

  constructor() {
    super();
    const { Store, defaultTheme, defaultThemeType, appName } = this.state;
    if (!Store) inject(GlobalsProvider).setTheme(defaultTheme, defaultThemeType);
    this.setWindowTitle(`${appName} - Help`);
    this.#destroyRef.onDestroy(() => this.#latestLoad++);
  }

  ngOnInit(): void {
    if (this.isInPlace()) return;
    this.#route.paramMap.pipe(takeUntilDestroyed(this.#destroyRef)).subscribe((params) => {
      void this.loadPage(params.get('permalink'), true, true, this.#route.snapshot.fragment ?? '');
    });
  }

  /** Shows a help address that was asked for from outside. */
  show(path: string): void {
    if (path === HELP_HOME) this.homeClicked();
    else void this.loadPage(path, false, true);
  }

  async loadPage(path: string | null, addToHistory: boolean, scroll: boolean, anchor = ''): Promise<void> {
    if (!path) return;
    const permalink = path.replace(`${HELP_HOME}/`, '');
    if (addToHistory) this.pageHistory.update((history) => [...history, permalink]);

    const load = ++this.#latestLoad;
    this.isLoading.set(true);
    const page = await this.#busy.during(this.#pages.get(permalink));
    if (load !== this.#latestLoad) return;
    this.isLoading.set(false);
    if (!page) return;

    if (isInstalledApp()) page.Copy = withPicturesFrom(this.state.host, page.Copy);
    this.currentPage.set(page);
    this.setWindowTitle(page.Title);
    if (scroll) afterNextRender(() => this.scrolling.scrollTo(elementNamed(anchor)), { injector: this.#injector });
  }

  homeClicked(): void {
    if (!this.isInPlace()) return void this.#router.navigateByUrl(HELP_HOME);
    this.#latestLoad++;
    this.isLoading.set(false);
    this.currentPage.set(undefined);
  }

  protected navigateToPag(permalink: string, addToHistory = true): void {
    this.search().clear();
    if (this.isInPlace()) void this.loadPage(permalink, addToHistory, true);
    else void this.#router.navigate([HELP_HOME, permalink]);
  }

  protected backClicked(): void {
    if (!this.isInPlace()) return this.back();
    this.pageHistory.update((history) => history.slice(0, -1));
    const previous = this.pageHistory().at(-1);
    if (previous) this.navigateToPag(previous, false);
    else this.homeClicked();
  }

  protected closeHelp(): void {
    this.back();
  }

  protected openInNewWindow(): void {
    this.#utilities.openUrl(helpAddress(this.currentPage()?.Permalink ?? ''));
  }

  protected sendFeedback(type: string): void {
    if (this.dialog) {
      void this.#help.sendFeedback(type);
    } else if (this.doNotNavigate()) {
      this.#help.panelFeedbackType.set(type);
      this.state.showHelp = 'SendFeedback';
    } else {
      void this.#router.navigate([HELP_HOME, 'send-feedback', type]);
    }
  }

  /** A page's links know nothing of the router, and would make the browser leave the application. */
  protected documentClick(event: Event): void {
    const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
    const url = link instanceof HTMLAnchorElement && parseAddress(link.href);
    if (!url) return;
    const isNewWindow = opensNewWindow(link);
    this.#log.log('Clicked on help page with this data: ');
    this.#log.log(
      `Path: ${url.pathname}; Origin: ${url.origin}; Target: ${link.target}; openin new page: ${isNewWindow}`,
    );
    if (isNewWindow) return this.#utilities.handleClick(event);

    const href = link.getAttribute('href') ?? '';
    const [element, path] = [elementNamed(url.hash), ownPathOf(url, href, location)];
    if (element || path || href.startsWith('#')) event.preventDefault();
    if (element) this.scrolling.scrollTo(element);
    else if (path) this.#follow(path, url.hash);
  }

  #follow(path: string, anchor: string): void {
    this.#log.log(['Navigating to help page...', path]);
    if (!this.isInPlace()) void this.#router.navigate([path]);
    else if (path === HELP_HOME) this.homeClicked();
    else if (path === SUPPORT_TICKET || path === TRAINING_VIDEOS) void this.#help.openHelp(path);
    else void this.loadPage(path, true, true, anchor);
  }
}
