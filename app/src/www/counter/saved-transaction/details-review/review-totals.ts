import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, input, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { MoneyPipe } from '@shared/pipes/money-pipe';
import { isHandedOver } from '@www/payments/gate/payment-verdict';

@Component({
  selector: 'review-totals',
  imports: [MatIcon, MatIconButton, MoneyPipe, NgTemplateOutlet],
  templateUrl: './review-totals.html',
  styleUrl: './review-totals.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'card', role: 'region', 'aria-label': 'Totals' },
})
export class ReviewTotals {
  readonly sale = input.required<Transaction>();
  readonly totalDueText = input.required<string>();
  /** The tax rows wait behind an arrow. */
  readonly foldsTaxes = input(false);

  protected readonly showPayments = signal(false);
  protected readonly showTaxes = signal(false);

  /** Of a return. What went to a linked card or a balance is there already: as cash, it would be given back twice. */
  protected get toGiveBack(): number {
    const byHand = this.sale().Payments.filter(({ PaymentMethod: method }) => method && isHandedOver(method));
    return -sumOf(byHand, ({ Amount }) => Amount);
  }
}
