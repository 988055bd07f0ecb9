import { Component, computed, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { roundTo } from '@core/utilities/numbers';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { DatePipe } from '@shared/pipes/date-pipe';

export function summaryOf(sales: Transaction[]) {
  const standing = sales.filter((sale) => !sale.isReversed);
  return {
    transactionsQuantity: sales.length,
    itemsQuantity: roundTo(
      sumOf(sales, (sale) => sale.TotalItemQuantity),
      3,
    ),
    subItemsQuantity: roundTo(
      sumOf(sales, (sale) => sale.SubItemQuantity),
      3,
    ),
    totalPieces: roundTo(
      sumOf(sales, (sale) => sale.TotalPiecesQuantity),
      3,
    ),
    totalTurnaroundMinutes: sumOf(standing, (sale) => sale.TotalTurnaroundMinutes),
    totalPrice: roundToCents(sumOf(sales, (sale) => roundToCents(sale.TotalCalculatedIncludingTax))),
  };
}

/** The totals strip under a list. */
@Component({
  selector: 'transactions-summary',
  template: `
    @for (figure of figures(); track figure.long) {
      <span
        >{{ isWide() ? figure.long : figure.short }}: <b>{{ figure.value }}</b></span
      >
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-1) var(--space-4);
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-medium);
      font-variant-numeric: tabular-nums;
    }
    b {
      color: var(--mat-sys-on-surface);
    }
  `,
  host: { role: 'group', 'aria-label': 'Totals' },
})
export class TransactionsSummary {
  readonly transactions = input.required<Transaction[]>();

  readonly #state = inject(StateProvider);
  readonly #dates = inject(DatePipe);
  readonly #utilities = inject(UtilitiesProvider);

  protected readonly isWide = computed(() => (this.#state.currentViewSize ?? ViewSize.XS) >= ViewSize.LG);
  protected readonly figures = computed(() => {
    const summary = summaryOf(this.transactions());
    const duration = this.#dates.transform(summary.totalTurnaroundMinutes, 'minutetospan');
    const price = this.#utilities.formatCurrency(summary.totalPrice, true);
    const showsPrice = this.#state.currentStoreUser?.Role?.canViewTransactionHistoryTotalPrice;
    return [
      { long: 'Transactions', short: 'Trans', value: summary.transactionsQuantity },
      { long: 'Items quantity', short: 'Items', value: summary.itemsQuantity },
      { long: 'Sub-items quantity', short: 'Sub-items', value: summary.subItemsQuantity },
      { long: 'Item pieces', short: 'Pieces', value: summary.totalPieces },
      ...(this.#state.enableProgressTracking ? [{ long: 'Duration', short: 'Duration', value: duration }] : []),
      ...(showsPrice ? [{ long: 'Total price', short: 'Total', value: price }] : []),
    ];
  });
}
