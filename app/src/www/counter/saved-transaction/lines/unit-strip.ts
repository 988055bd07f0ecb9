/*
 * Turns one transaction line into a row of chips, one for each of its units. The computed list
 * asks `unitState` about each number that `unitsOf` gives, and the template draws what comes back.
 */
import { Component, computed, input } from '@angular/core';
import { roundTo } from '@core/utilities/numbers';
import { unitsOf } from '@model/transaction/progress';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';

/** Beyond this many, the line's bar and count tell more than a wall of chips. */
const MOST_UNITS = 24;

/** Where each unit of a line stands, at a glance. */
@Component({
  selector: 'unit-strip',
  imports: [KIT],
  template: `
    @for (unit of units(); track unit.number) {
      <span class="status-chip" role="img" [class]="unit.tone" [tip]="unit.label">
        #{{ unit.number }}
        @if (unit.icon) {
          <mat-icon>{{ unit.icon }}</mat-icon>
        } @else if (unit.percent) {
          · {{ unit.percent }}%
        }
      </span>
    }
  `,
  styles: ':host { display: flex; flex-wrap: wrap; gap: var(--space-1); }',
})
export class UnitStrip {
  readonly line = input.required<TransactionDetail>();

  protected readonly units = computed(() => {
    const line = this.line();
    // A line with neither kind of tracking gives an empty list, and so does one of more than 24
    // units; exactly 24 still show.
    const isShown = (line.Item.ProgressTracking || line.Item.CollectionTracking) && line.Quantity <= MOST_UNITS;
    return isShown ? unitsOf(line).map((unit) => unitState(line, unit)) : [];
  });
}

export function unitState(line: TransactionDetail, number: number) {
  // Rounded before the tests below, so 99.996 becomes 100 and counts as done.
  const percent = roundTo(line.GetTotalProcessed(number), 2);
  const as = (state: string, tone = '', icon = '') => {
    return { number, state, percent, tone, icon, label: `#${number} ${state}` };
  };
  // Collected comes first, so a collected unit shows its basket even when it is only half
  // processed.
  if (line.Collections.some(({ Id }) => Id === number)) return as('collected', 'info', 'shopping_basket');
  if (percent >= 100) return as('done', 'success', 'done');
  return percent ? as(`${percent}% processed`, 'warning') : as('waiting');
}
