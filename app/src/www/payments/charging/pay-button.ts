import { CurrencyPipe } from '@angular/common';
import { Component, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';

@Component({
  selector: 'pay-button',
  imports: [CurrencyPipe, MatButton],
  template: `
    <button
      matButton="filled"
      type="submit"
      class="full-width"
      [class.danger]="color() === 'warn'"
      [disabled]="disabled()"
      (click)="pay.emit()"
    >
      Pay {{ amount() | currency: currencyCode() || undefined : currencyDisplay() || undefined }}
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
}
