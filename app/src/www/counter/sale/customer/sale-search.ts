import { ApplicationRef, Component, inject, output, viewChild } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { Finder, isCovered, isForFinder } from '@shared/finder/finder';
import { TransactService } from '../transact-service';
import { ContactPinnedFields } from './contact-pinned-fields';

/** The middle of a sale's title bar: the customer's pinned fields and, in search mode, the finder. */
@Component({
  selector: 'sale-search',
  imports: [ContactPinnedFields, Finder],
  templateUrl: './sale-search.html',
  styleUrl: './sale-search.scss',
  host: { '(document:keydown)': 'keyPressed($event)', '(document:lookup)': 'scanned($event)' },
})
export class SaleSearch {
  readonly itemScanned = output<Item>();
  readonly itemSelected = output<Item>();

  protected readonly state = inject(StateProvider);
  protected readonly transactService = inject(TransactService);
  readonly #app = inject(ApplicationRef);
  private readonly finder = viewChild(Finder);
  /** On a phone it hides the way to the cart. */
  #closesAfterScan = false;

  protected keyPressed(event: KeyboardEvent): void {
    if (!this.transactService.isSearchMode() && isForFinder(event)) this.#openFinder();
  }

  protected scanned(event: CustomEvent<string>): void {
    // The finder below must not take it either.
    if (isCovered() || this.transactService.isSending()) return event.stopImmediatePropagation();
    event.preventDefault();
    this.#openFinder();
    this.finder()?.lookUp(event.detail);
  }

  protected found(item: Item): void {
    if (this.#closesAfterScan) this.transactService.isSearchMode.set(false);
    this.#closesAfterScan = false;
    this.itemScanned.emit(item);
  }

  /** It must be there before the browser enters the first character. */
  #openFinder(): void {
    this.#closesAfterScan ||= !this.transactService.isSearchMode();
    this.transactService.isSearchMode.set(true);
    this.#app.tick();
    this.finder()?.focusBox();
  }
}
