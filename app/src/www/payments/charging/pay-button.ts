/*
 * Shows the amount in its currency on a full-width button and reports clicks. It guards against
 * nothing beyond disabled, so the parent has to stop a second payment.
 */
import { Component, computed, input, output } from '@angular/core';
import { formatInCurrency } from '@core/utilities/money';
import { KIT } from '@shared/kit';

@Component({
  selector: 'pay-button',
  imports: [KIT],
  template: `
    <button
      matButton="filled"
      type="submit"
      class="full-width"
      [class.danger]="color() === 'warn'"
      [disabled]="disabled()"
      (click)="pay.emit()"
    >
      Pay {{ price() }}
    </button>
  `,
})
export class PayButton {
  readonly amount = input.required<number>();
  readonly currencyCode = input<string>();
  readonly currencyDisplay = input<string>();
  /** The themes have one accent, so only "warn" looks different. */
  readonly color = input<string>();
  readonly disabled = input(false);
  readonly pay = output();

  /**
   * Follows the amount and both currency inputs. A blank currencyDisplay is handed on as
   * undefined, just like one that was not set.
   */
  protected readonly price = computed(() =>
    formatInCurrency(this.amount(), {
      CurrencyCode: this.currencyCode(),
      CurrencyDisplay: this.currencyDisplay() || undefined,
    }),
  );
}
