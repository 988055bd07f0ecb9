/*
 * Holds the legend of the bars and the two rings of the pie as separate choices that share one
 * ranking, set by whichever changed last.
 */
import { signal } from '@angular/core';

type Measure = 'Quantity' | 'Amount';

/** Which measures the charts show. Whenever only one shows, the items are ranked by it. */
export class ItemsChartChoices {
  readonly pieShowQty = signal(true);
  readonly pieShowAmount = signal(true);
  readonly chartLegendSelection = signal<Partial<Record<Measure, boolean>>>({});
  readonly chartRankBy = signal<Measure>('Quantity');

  onChartLegendChange(selection: Partial<Record<Measure, boolean>>): void {
    this.chartLegendSelection.set(selection);
    // A series missing from the selection counts as shown; it takes an explicit false to hide it.
    this.#rankByLone(selection.Quantity !== false, selection.Amount !== false);
  }

  /** One ring always shows. */
  togglePieMeasure(measure: 'qty' | 'amount'): void {
    const rings = [this.pieShowQty, this.pieShowAmount];
    const [toggled, other] = measure === 'qty' ? rings : rings.toReversed();
    toggled.update((shows) => !shows);
    if (!toggled()) other.set(true);
    this.#rankByLone(this.pieShowQty(), this.pieShowAmount());
  }

  #rankByLone(showsQuantity: boolean, showsAmount: boolean): void {
    // With both or neither showing there is no lone measure, so the earlier rank stays.
    if (showsQuantity !== showsAmount) this.chartRankBy.set(showsQuantity ? 'Quantity' : 'Amount');
  }
}
