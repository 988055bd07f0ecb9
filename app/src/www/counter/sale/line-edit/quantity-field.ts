import { Component, computed, input } from '@angular/core';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';
import { GoodsField } from './goods-field';

/** A whole quantity with step buttons, inside a form. Its content is the message for a fraction. */
@Component({
  selector: 'quantity-field',
  imports: [KIT],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './quantity-field.html',
  styleUrl: './quantity-field.scss',
})
export class QuantityField extends GoodsField<number> {
  /** Explains a fraction while it is being typed, not only once the field is left. */
  readonly explainAtOnce = input(false);

  protected readonly steps = ['-5', '-1', '+1', '+5'];
  /** Refunds and returns are rung up with any quantity. */
  protected readonly floor = computed(() =>
    this.state.currentTransaction && !this.state.currentTransaction.returnedSale ? 1 : null,
  );

  protected qty(step: number): void {
    this.count.update((count) => Math.max(Math.trunc(count) + step, this.floor() ?? -Infinity));
  }
}
