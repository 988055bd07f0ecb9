/*
 * Shows a difference as a coloured chip: error when short, warning when over, success when the
 * count matches.
 */
import { Component, input } from '@angular/core';
import { roundToCents } from '@model/transaction/line-amounts';
import { KIT } from '@shared/kit';

/** What a count is over or short by. */
@Component({
  selector: 'difference-chip',
  imports: [KIT],
  template: 'Diff: {{ amount() | money }}',
  host: {
    class: 'status-chip',
    '[class.error]': 'amount() < 0',
    '[class.warning]': 'amount() > 0',
    '[class.success]': '!amount()',
  },
})
export class DifferenceChip {
  /**
   * Rounded on the way in, so a tiny rest of adding fractions is 0 and shows as a match.
   */
  readonly amount = input.required({ transform: (amount: number) => roundToCents(amount) });
}
