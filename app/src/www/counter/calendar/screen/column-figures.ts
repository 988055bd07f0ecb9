/*
 * Adds up the minutes, units and money of a column's cards and shows them in one line.
 * `schedulesInfo` first works out the three figures per card and then sums them over the column.
 * The component recomputes them when its `bookings` input changes.
 */
import { Component, computed, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { lineTotalIncludingTax, sumOf } from '@model/transaction/line-amounts';
import { unitsLeft } from '@model/transaction/progress';
import { spreadOf } from '@model/transaction/totals';
import { KIT } from '@shared/kit';
import type { CalendarBooking } from '../grid/calendar-booking';

/** A line's card counts its line. Any other counts the time of its transaction, and the lines that fall due. */
function schedulesInfo(cards: readonly CalendarBooking[]) {
  const parts = cards.map(({ transaction, transactionDetail: line }) => {
    const lines = line ? [line] : transaction.keptLines.filter(({ Item }) => Item.DueDateTimeTracking);
    // Taken from the whole transaction even for a single line's card, because a discount on the
    // order also lowers what each line costs.
    const spread = spreadOf(transaction);
    // Time and quantity can cover different lines. An order with 30 minutes left on a tracked line
    // and 10 on an untracked one counts 40 minutes, but just the first line's units and price.
    return {
      duration: sumOf(line ? [line] : transaction.keptLines, (each) => each.minutesLeft),
      quantity: sumOf(lines, unitsLeft),
      total: sumOf(lines, (each) => lineTotalIncludingTax(each, spread)),
    };
  });
  const sum = (figure: 'duration' | 'quantity' | 'total') => sumOf(parts, (part) => part[figure]);
  return { duration: sum('duration'), quantity: sum('quantity'), total: sum('total') };
}

/** What a column's cards add up to. */
@Component({
  selector: 'column-figures',
  imports: [KIT],
  template: `
    @let info = figures();
    @let isPhone = state.currentViewSize === XS;
    @if (info.duration) {
      <span>{{ isPhone ? 'Dur: ' : 'Duration: ' }}{{ info.duration | date: 'minutetospan' }}</span>
    }
    @if (bookings().length) {
      <span>{{ isPhone ? 'Qty: ' : 'Quantity: ' }}{{ info.quantity }}</span>
      @if (state.currentStoreUser?.Role?.canViewTransactionsTotalOnCalendar) {
        <span>Total: {{ info.total | money }}</span>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      justify-content: center;
      column-gap: var(--space-3);
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class ColumnFigures {
  readonly bookings = input.required<readonly CalendarBooking[]>();

  protected readonly state = inject(StateProvider);
  protected readonly XS = ViewSize.XS;
  /**
   * Follows the input array, so a transaction changed in place shows here once the column is
   * rebuilt with new bookings.
   */
  protected readonly figures = computed(() => schedulesInfo(this.bookings()));
}
