import { ApplicationRef, Component, computed, ElementRef, inject, output, viewChild } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { Finder } from '@shared/finder/finder';
import { Scans } from '@shared/finder/scans';
import { TransactService } from '../transact-service';
import { ContactPinnedFields } from './contact-pinned-fields';

/** The middle of a sale's title bar: the customer's pinned fields and, in search mode, the finder. */
@Component({
  selector: 'sale-search',
  imports: [ContactPinnedFields, Finder],
  templateUrl: './sale-search.html',
  styleUrl: './sale-search.scss',
})
export class SaleSearch {
  readonly itemScanned = output<Item>();
  readonly itemSelected = output<Item>();

  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
  /** A page that is just coming up has no sale yet. */
  protected readonly isReady = computed(() => !!this.state.currentTransaction && !this.transactService.isSending());
  readonly #app = inject(ApplicationRef);
  private readonly finder = viewChild(Finder);
  /** On a phone it hides the way to the cart. */
  #closesAfterScan = false;

  constructor() {
    inject(Scans).offerTo({
      host: inject<ElementRef<HTMLElement>>(ElementRef).nativeElement,
      read: (code) => this.isReady() && !!this.#openFinder()?.lookUp(code),
      fieldFor: () => this.#openFinder()?.input,
    });
  }

  protected found(item: Item): void {
    if (this.#closesAfterScan) this.transactService.isSearchMode.set(false);
    this.#closesAfterScan = false;
    this.itemScanned.emit(item);
  }

  #openFinder(): Finder | undefined {
    this.#closesAfterScan ||= !this.transactService.isSearchMode();
    this.transactService.isSearchMode.set(true);
    this.#app.tick();
    return this.finder();
  }
}
