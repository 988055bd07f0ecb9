/*
 * Shows payments under a heading and passes the one to be removed to the parent, which does the
 * removing; `isRemovable` is exposed so that the template can ask it for each payment.
 */
import { Component, input, output } from '@angular/core';
import type { Payment } from '@model/transaction/payment';
import { KIT } from '@shared/kit';
import { isRemovable } from './settlement-rules';

@Component({
  selector: 'payment-rows',
  imports: [KIT],
  templateUrl: './payment-rows.html',
  host: { class: 'stack tight' },
})
export class PaymentRows {
  readonly heading = input.required<string>();
  readonly payments = input.required<readonly Payment[]>();
  readonly offersRemoval = input(false);
  readonly disabled = input(false);
  readonly remove = output<Payment>();

  protected readonly isRemovable = isRemovable;
}
