import { ApplicationRef, Component, computed, ElementRef, inject, output, viewChild } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { Finder } from '@shared/finder/finder';
import { ItemCodes } from '@shared/finder/item-search';
import { Scans } from '@shared/finder/scans';
import { TransactService } from '../transact-service';
import { ContactPinnedFields } from './contact-pinned-fields';

/**
 * The middle of a sale's title bar: the customer's pinned fields and, in search mode, the finder. What is scanned is the
 * sale's own affair: the finder may close, and the page change, before a customer's card has been looked up.
 */
@Component({
  selector: 'sale-search',
  imports: [ContactPinnedFields, Finder],
  templateUrl: './sale-search.html',
  styleUrl: './sale-search.scss',
  host: { 'data-codes': 'read' },
})
export class SaleSearch {
  readonly itemScanned = output<Item>();
  readonly itemSelected = output<Item>();

  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
  /** A page that is just coming up has no sale yet. */
  protected readonly isReady = computed(() => !!this.state.currentTransaction && !this.state.isSavingSale);
  readonly #app = inject(ApplicationRef);
  readonly #itemCodes = inject(ItemCodes);
  private readonly finder = viewChild(Finder);
  /** The finder was opened by a key that was pressed nowhere. */
  #openedItself = false;

  constructor() {
    inject(Scans).offerTo({
      host: inject<ElementRef<HTMLElement>>(ElementRef).nativeElement,
      read: this.readCode,
      fieldFor: () => this.#openFinder()?.input,
    });
  }

  protected readonly readCode = (code: string): boolean => {
    if (!this.isReady()) return false;
    // Somebody may have begun to type into it.
    if (!this.finder()?.input.value) this.#closeFinder();
    const item = this.#itemCodes.find(code);
    if (item) this.itemScanned.emit(item);
    else if (item === undefined) void this.transactService.takeCard(code);
    return true;
  };

  protected found(item: Item): void {
    this.#closeFinder();
    this.itemScanned.emit(item);
  }

  #openFinder(): Finder | undefined {
    this.#openedItself ||= !this.transactService.isSearchMode();
    this.transactService.isSearchMode.set(true);
    this.#app.tick();
    return this.finder();
  }

  /** The first key of a scan has opened it, and on a phone it hides the way to the cart. */
  #closeFinder(): void {
    if (this.#openedItself) this.transactService.isSearchMode.set(false);
    this.#openedItself = false;
  }
}
