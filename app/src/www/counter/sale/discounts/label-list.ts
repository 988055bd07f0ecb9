import { DecimalPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import type { SurchargeDiscountLabel } from '@model/discounts/surcharge-discount-label';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import { RegisterDiscounts } from './register-discounts';

/** Surcharge and discount labels to choose from. One that its rules refuse tells why instead. */
@Component({
  selector: 'label-list',
  imports: [DecimalPipe, KIT],
  templateUrl: './label-list.html',
  styleUrl: './label-list.scss',
  // The line changes in place.
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'card flush' },
})
export class LabelList {
  readonly labels = input.required<readonly SurchargeDiscountLabel[]>();
  /** What the labels are for; without it, the whole sale. */
  readonly line = input<TransactionDetail>();
  readonly selectedId = input<string | null>();
  readonly chosen = output<SurchargeDiscountLabel>();

  protected readonly discounts = inject(RegisterDiscounts);
}
