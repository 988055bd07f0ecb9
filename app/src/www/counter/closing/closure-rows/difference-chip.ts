import { Component, input } from '@angular/core';
import { toCents } from '@model/transaction/line-amounts';
import { MoneyPipe } from '@shared/pipes/money-pipe';

/** What a count is over or short by. */
@Component({
  selector: 'difference-chip',
  imports: [MoneyPipe],
  template: 'Diff: {{ amount() | money }}',
  host: {
    class: 'status-chip',
    '[class.error]': 'amount() < 0',
    '[class.warning]': 'amount() > 0',
    '[class.success]': '!amount()',
  },
})
export class DifferenceChip {
  readonly amount = input.required({ transform: (amount: number) => toCents(amount) });
}
