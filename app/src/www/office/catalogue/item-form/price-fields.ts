import { ChangeDetectionStrategy, Component, input, linkedSignal } from '@angular/core';
import type { Item } from '@model/catalogue/item';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

/** The prices of an item, or of its record in one store, edited in place. */
@Component({
  selector: 'price-fields',
  imports: [KIT],
  templateUrl: './price-fields.html',
  styles: ':host { display: contents; }',
  viewProviders: [JOIN_ENCLOSING_FORM],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PriceFields {
  readonly prices = input.required<Pick<Item, 'RetailPrice' | 'SupplyPrice' | 'CalculatecPricePercentage'>>();
  protected readonly byTotal = linkedSignal(() => !!this.prices().CalculatecPricePercentage);

  protected priceByTotal(checked: boolean): void {
    const prices = this.prices();
    this.byTotal.set(checked);
    prices.CalculatecPricePercentage = 0;
    // An emptied field that is hidden is no longer checked.
    if (checked) prices.RetailPrice ||= 0;
  }
}
