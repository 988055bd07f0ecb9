/*
 * Draws the sold items as bars or as a pie with two rings, ranked by the measure in the shared
 * choices. Clicks on the legend and the ring buttons go to `choices`, whose signals feed back into
 * `chartOption`, so the chart is rebuilt from state and keeps none of its own.
 */
import { Component, computed, inject, input } from '@angular/core';
import { horizontalBarsChartOption } from '@shared/charts/bar-charts';
import { Echart } from '@shared/charts/echart';
import { twoRingPieChartOption } from '@shared/charts/pie-charts';
import { KIT } from '@shared/kit';
import { asCount, FigureColumns } from '../table/figure-columns';
import type { ItemsChartChoices } from './items-chart-choices';

interface ChartedItem {
  name: string;
  Quantity: number;
  Total: number;
}

@Component({
  selector: 'items-chart',
  imports: [Echart, KIT],
  template: `
    <app-echart [option]="chartOption()" (legendChange)="choices().onChartLegendChange($event)" />
    @if (mode() === 'pie') {
      <div class="row">
        @for (ring of rings(); track ring.measure) {
          <button
            matButton
            [attr.aria-pressed]="ring.shows"
            [style.opacity]="ring.shows ? 1 : 0.4"
            (click)="choices().togglePieMeasure(ring.measure)"
          >
            <mat-icon>{{ ring.icon }}</mat-icon>{{ ring.name }}
          </button>
        }
      </div>
    }
  `,
  styles: `
    :host {
      flex: 1 0 360px;
      align-items: center;
    }
    app-echart {
      flex: 1 1 0;
      min-block-size: 0;
    }
  `,
  host: { class: 'card' },
})
export class ItemsChart {
  readonly items = input.required<readonly ChartedItem[]>();
  readonly mode = input.required<'bars' | 'pie'>();
  readonly choices = input.required<ItemsChartChoices>();

  /**
   * Taken off its object and passed on as a plain function, so it has to work without `this`.
   */
  readonly #asMoney = inject(FigureColumns).asMoney;

  /** The colours tell the items apart, so each ring is known by its shape. */
  protected readonly rings = computed(() => [
    { measure: 'qty' as const, name: 'Quantity', icon: 'pie_chart', shows: this.choices().pieShowQty() },
    { measure: 'amount' as const, name: 'Amount', icon: 'donut_large', shows: this.choices().pieShowAmount() },
  ]);
  /**
   * Reads the choices of the mode being drawn: ring buttons don't rebuild the bars, and legend
   * clicks don't rebuild the pie unless they change the rank.
   */
  protected readonly chartOption = computed(() => {
    // The measure called Amount in the choices is the field Total on an item.
    const rank = this.choices().chartRankBy() === 'Amount' ? 'Total' : 'Quantity';
    // Sorts a copy, largest first, because the input belongs to the parent. An item with 2 sold
    // for 50 comes before one with 5 sold for 20 when ranked by Amount, and after it when ranked
    // by Quantity.
    const items = this.items().toSorted((a, b) => b[rank] - a[rank]);
    return this.mode() === 'pie' ? this.#pie(items) : this.#bars(items);
  });

  #pie(items: ChartedItem[]) {
    return twoRingPieChartOption(
      items.map(({ name, Quantity, Total }) => ({ name, inner: Quantity, outer: Total })),
      {
        innerName: 'Quantity',
        outerName: 'Amount',
        innerFormat: (quantity) => String(asCount(quantity)),
        outerFormat: this.#asMoney,
        showInner: this.choices().pieShowQty(),
        showOuter: this.choices().pieShowAmount(),
      },
    );
  }

  /**
   * The names and both series come from the same sorted list, so position n means the same item in
   * all three. The selection is passed back in because a legend click can rebuild the option, and
   * the new one has to show the same series.
   */
  #bars(items: ChartedItem[]) {
    return horizontalBarsChartOption(
      items.map(({ name }) => name),
      [
        { name: 'Quantity', data: items.map(({ Quantity }) => Quantity) },
        { name: 'Amount', data: items.map(({ Total }) => Total), format: this.#asMoney },
      ],
      { selected: this.choices().chartLegendSelection() },
    );
  }
}
