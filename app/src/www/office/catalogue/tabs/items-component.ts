/*
 * Frames the item settings: the address decides which tab is marked, and the back button either
 * reopens the list or leaves for the settings menu. The address is read once on creation and again
 * after each finished navigation. Whether the list is open is kept in ItemSettingsService, so it
 * is shared with whatever else injects that service.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { KeptInView } from '@shared/directives/kept-in-view';
import { KIT } from '@shared/kit';
import { ItemSettingsService } from '../item-settings-service';

/**
 * The order matters: the last link found in an address wins, so "items" has to stay first or it
 * would hide the tabs before it.
 */
const TAB_LINKS = [
  { label: 'Items', link: 'items' },
  { label: 'Layouts', link: 'layouts' },
  { label: 'Taxes', link: 'taxes' },
  { label: 'Categories', link: 'categories' },
  { label: 'Attributes', link: 'attributes' },
  { label: 'Price books', link: 'pricebooks' },
  { label: 'Images', link: 'images' },
];

/** The title bar and the tabs around every page of the item settings. */
@Component({
  selector: 'items-component',
  imports: [KeptInView, KIT, RouterOutlet],
  templateUrl: './items-component.html',
  host: { class: 'page' },
})
export class ItemsComponent {
  protected readonly state = inject(StateProvider);
  protected readonly tabLinks = TAB_LINKS;
  protected readonly activeLinkIndex = signal(0);
  readonly #router = inject(Router);
  readonly #listOpen = inject(ItemSettingsService).itemsListSideNavOpen;

  constructor() {
    this.#listOpen.set(true);
    this.setActiveLinkIndex(this.#router.url);
    this.#router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.setActiveLinkIndex(event.urlAfterRedirects);
    });
  }

  /** The area's own path holds "items", so an address that names no other tab marks the first. */
  setActiveLinkIndex(url: string): void {
    // An address ending in "items/taxes" holds both "items" at 0 and "taxes" at 2, and the later
    // index, 2, is taken.
    const index = TAB_LINKS.findLastIndex(({ link }) => url.includes(link));
    // Must compare before the new index is set, or the two would never differ. Moving within one
    // tab leaves the list as it is.
    if (index !== this.activeLinkIndex()) this.#listOpen.set(true);
    this.activeLinkIndex.set(index);
  }

  protected backClicked(): void {
    // On the smallest view with the list closed, the first click brings the list back and the next
    // one leaves.
    if (this.state.currentViewSize === ViewSize.XS && !this.#listOpen()) this.#listOpen.set(true);
    else void this.#router.navigateByUrl(joinRoute(this.state.appRoot, 'settings/menu'));
  }
}
