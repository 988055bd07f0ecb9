/*
 * Frames the history tabs and sends typed or scanned text to the right place: item labels go to
 * `LabelScan`, other text becomes a search route. The URL is the source of truth for the active
 * tab, and navigation goes through `#open()`, which also leaves the start filters in the list
 * service for the tab. The date type is shared through `history.updateByDateReport`, which this
 * page writes and the first tab's label follows.
 */
import { Component, computed, DestroyRef, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { KeptInView } from '@shared/directives/kept-in-view';
import { Finder } from '@shared/finder/finder';
import { KIT } from '@shared/kit';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { chosen, type TransactionListFilter } from '@www/counter/saved-transaction/transaction-list-filter';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { filter, map } from 'rxjs';
import { HistoryPages } from './history-pages';
import { isItemLabel } from './item-label';
import { LabelScan } from './label-scan';

const AREA = 'transactionhistory';

/** The frame of the history: the search-or-scan box and the tabs. */
@Component({
  selector: 'transaction-history-page',
  imports: [Finder, KeptInView, KIT, RouterOutlet],
  templateUrl: './transaction-history-page.html',
  styleUrl: './transaction-history-page.scss',
  host: { class: 'page' },
})
export class TransactionHistoryPage {
  protected readonly state = inject(StateProvider);
  protected readonly history = inject(TransactionHistoryService);
  protected readonly pages = inject(HistoryPages);
  readonly #router = inject(Router);
  readonly #listService = inject(TransactionsListService);
  readonly #labelScan = inject(LabelScan);
  readonly #log = inject(LogProvider);

  /**
   * Router events are not replayed to late subscribers, so the URL at construction serves until
   * the next `NavigationEnd`.
   */
  readonly #url = toSignal(
    this.#router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map((event) => event.urlAfterRedirects),
    ),
    { initialValue: this.#router.url },
  );
  /** The path of the tab on show. */
  protected readonly activePage = computed(
    () =>
      this.#url()
        .split(`${AREA}/`)
        .at(1)
        ?.split(/[/?#;]/)[0],
  );
  /**
   * A URL ending in `transactionhistory/search/123` gives `search`. One without the area gives
   * undefined, so this is false.
   */
  protected readonly isSearchRoute = computed(() => this.activePage() === 'search');
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  private readonly finder = viewChild.required(Finder);
  /** One after another. The flag itself is asked: the box hears of it only with the next drawing, and a scan can be quicker. */
  protected readonly readCode = (code: string) => !this.state.IsBusy && this.finder().lookUp(code);
  /**
   * `requireSync` demands a value at the moment of subscribing. A plain subject in its place would
   * make this throw.
   */
  protected readonly dateTypeIndex = toSignal(this.history.updateByDateReport, { requireSync: true });
  protected readonly tabLinks = computed(() => [
    { label: this.history.dateTypes[this.dateTypeIndex()].label, link: 'bydate' },
    { label: 'By due date', link: 'byduedate' },
    { label: 'Outsourced', link: 'outsourced-transactions' },
    { label: 'Select`n Action', link: 'selectnaction' },
  ]);

  constructor() {
    // Leaves no filters, results or date type behind in the injected services, so the date type is
    // back at index 0 for the next visit.
    inject(DestroyRef).onDestroy(() => {
      this.#listService.initiallySelectedFilters = [];
      this.history.clear();
      this.history.updateByDateReport.next(0);
    });
  }

  protected navigateToPage(link: string): void {
    // A click on the tab already on show does nothing, so filters that the user has changed there
    // are not set anew.
    if (link !== this.activePage()) void this.#open([link], link === 'byduedate' ? this.#dueDateFilters() : []);
  }

  protected setDateType(index: number): void {
    // The navigation is not awaited. A tab created only afterwards still gets the index, because
    // the subject hands its latest value to a new subscriber.
    this.navigateToPage('bydate');
    this.history.updateByDateReport.next(index);
  }

  protected searchByTransactionNumber(text: string): void {
    this.#log.log(`Transaction to search: ${text}`);
    // Labels are tested first, since they would otherwise be searched for as transaction numbers.
    // Empty text that is no label is ignored.
    if (isItemLabel(text)) void this.#labelScan.processOrCollection(text);
    else if (text) void this.#open(['search', text]);
  }

  /**
   * Filters are set once the navigation has settled. `NavigationEnd` comes before the promise
   * resolves, so `activePage()` already tells where the router ended up. Leaving out `filters`
   * clears those of an earlier tab.
   */
  async #open(path: string[], filters: TransactionListFilter[] = []): Promise<void> {
    // The text is a path segment of its own, so the router encodes it: `12/3` becomes `12%2F3` and
    // does not split into two segments.
    const url = this.#router.createUrlTree([joinRoute(this.state.appRoot, AREA), ...path]);
    // By default the router ignores a navigation to the URL it is already at. A repeated search is
    // therefore announced through `searchRepeated`, to which the search results listen.
    if (this.#router.serializeUrl(url) === this.#router.url) this.history.searchRepeated.next();
    else await this.#router.navigateByUrl(url);
    // A tab that the role denies leaves the one on show as it is.
    if (this.activePage() === path[0]) this.#listService.initiallySelectedFilters = filters;
  }

  /** Leaves what still has to be worked on. */
  #dueDateFilters(): TransactionListFilter[] {
    const hidden: [string, Status][] = [
      ['Voided', Status.VOIDED],
      ['Returned', Status.RETURNED],
    ];
    // Without progress tracking only Voided and Returned are hidden; with it the order is Done,
    // Voided, Returned.
    if (this.state.enableProgressTracking) hidden.unshift(['Done', Status.DONE]);
    // The code goes in negated, which marks the status as one to leave out.
    return hidden.map(([name, code]) => chosen(this.#listService.createFilter(name, code), { NumberSelected: -code }));
  }
}
