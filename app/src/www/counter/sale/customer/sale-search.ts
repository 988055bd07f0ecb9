import { Component, inject, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import { Finder } from '@shared/finder/finder';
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
}
