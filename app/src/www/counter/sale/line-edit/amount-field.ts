import { booleanAttribute, Component, input } from '@angular/core';
import type { Item } from '@model/catalogue/item';
import { KIT } from '@shared/kit';
import { SoldByPipe } from '@shared/pipes/lookup-pipes';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { GoodsField } from './goods-field';

/** The measured amount of an item sold by weight, size or time, inside a form. Its content is the message for none. */
@Component({
  selector: 'amount-field',
  imports: [KIT, SoldByPipe],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './amount-field.html',
  host: { class: 'stack' },
})
export class AmountField extends GoodsField<number | null | undefined> {
  readonly item = input.required<Item>();
  readonly required = input(false, { transform: booleanAttribute });

  /** No amount counts as 1, which would be sold. */
  protected get most(): number {
    return this.isReturned ? -Number.MIN_VALUE : NaN;
  }
}
