import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import type { Payment } from '@model/transaction/payment';
import { DatePipe } from '@shared/pipes/date-pipe';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import { isRemovable } from './settlement-rules';

@Component({
  selector: 'payment-rows',
  imports: [DatePipe, MatIcon, MatIconButton, MoneyPipe],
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
