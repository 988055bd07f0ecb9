/*
 * Shows the verdict of updateDailySummary for one calendar column and opens or closes its
 * explanation. The figures follow from the two inputs, while the open state lives in
 * TransactionsListService, so toggling it under one column toggles it under the others. View size
 * and role decide how much is shown.
 */
import { Component, computed, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { KIT } from '@shared/kit';
import { PopOver } from '@shared/pop-over/pop-over';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import type { ScheduleColumn } from '../grid/schedule-columns';
import { updateDailySummary, type Workplace } from './daily-summary';

/** Under a due column: whether more work may be taken for its day, and on request why. */
@Component({
  selector: 'workload-summary',
  imports: [KIT, PopOver],
  templateUrl: './workload-summary.html',
  styles: `
    :host {
      display: grid;
      justify-items: center;
    }
    [matButton] {
      --mat-button-text-container-height: 40px;
      white-space: nowrap;
    }
    .text-link {
      color: inherit;
    }
  `,
})
export class WorkloadSummary {
  readonly schedule = input.required<ScheduleColumn>();
  readonly workplace = input.required<Workplace>();

  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** For all columns at once. */
  protected readonly isOpen = inject(TransactionsListService).showCalendarSummary;
  /**
   * The time comes from the workplace and is not read here, so today's remaining minutes move on
   * when a new workplace is passed in.
   */
  protected readonly summary = computed(() => updateDailySummary(this.schedule(), this.workplace()));
  /**
   * A view size that is not known yet counts as 0.
   */
  protected readonly isWide = computed(() => (this.#state.currentViewSize ?? 0) > ViewSize.MD);
  protected readonly isWidest = computed(() => (this.#state.currentViewSize ?? 0) > ViewSize.LG);

  protected toggleSummary(): void {
    this.isOpen.update((isOpen) => !isOpen);
  }

  /** Nothing for a role that may not see the money. */
  protected worth(amount: number): string {
    const maySee = this.#state.currentStoreUser?.Role?.canViewTransactionsTotalOnCalendar;
    return maySee ? ` / ${this.#utilities.formatCurrency(amount, true)}` : '';
  }
}
