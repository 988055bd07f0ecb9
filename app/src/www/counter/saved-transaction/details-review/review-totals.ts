import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, input, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import type { Transaction } from '@model/transaction/transaction';
import { MoneyPipe } from '@shared/pipes/money-pipe';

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
}
