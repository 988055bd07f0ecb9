import { Component, computed, inject, input, model, type OnInit } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

/** A whole quantity with step buttons, inside a form. Its content is the message for a fraction. */
@Component({
  selector: 'quantity-field',
  imports: [KIT],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './quantity-field.html',
  styleUrl: './quantity-field.scss',
})
export class QuantityField implements OnInit {
  readonly quantity = model.required<number>();
  readonly disabled = input(false);
  /** Explains a fraction while it is being typed, not only once the field is left. */
  readonly explainAtOnce = input(false);

  readonly #state = inject(StateProvider);
  protected readonly steps = ['-5', '-1', '+1', '+5'];
  /** Refunds and returns are rung up with any quantity. */
  protected readonly floor = computed(() =>
    this.#state.currentTransaction && !this.#state.currentTransaction.returnedSale ? 1 : null,
  );

  /** The line came from the sale that is being returned, whose customer gets its money back. */
  #isReturned = false;

  ngOnInit(): void {
    this.#isReturned = !!this.#state.currentTransaction?.returnedSale && this.quantity() < 0;
  }

  /** Who types 1 there means one returned, and not one more sold. */
  protected typed(quantity: number): void {
    this.quantity.set(this.#isReturned && quantity > 0 ? -quantity : quantity);
  }

  protected qty(step: number): void {
    this.quantity.update((quantity) => Math.max(Math.trunc(quantity) + step, this.floor() ?? -Infinity));
  }
}
