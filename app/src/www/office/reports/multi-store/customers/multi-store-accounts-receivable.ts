/*
 * Shows what customers owe, with a summary table of all stores and a card for each store.
 * Everything derives from the service's blocks of kind 'debts', so the tables follow as soon as
 * that data changes. One helper makes the amount columns for the summary and the cards, which
 * keeps their keys, headings and order alike.
 */
import { Component, computed, inject } from '@angular/core';
import { ClickToCall } from '@shared/click-to-call/click-to-call';
import { FigureColumns } from '../../table/figure-columns';
import type { ReportColumn } from '../../table/report-column';
import { ReportCell, ReportTable } from '../../table/report-table';
import { MultiStoreReportService } from '../multi-store-report-service';
import { ReportCard } from '../report-card';
import { ReportLoader } from '../report-loader';
import { byCompany, type Debt, debtTotals, type StoreDebts } from './customer-figures';

@Component({
  selector: 'multi-store-accounts-receivable',
  imports: [ClickToCall, ReportCard, ReportCell, ReportTable],
  template: `
    @if (cards().length) {
      <report-card heading="Summary" [isGrowing]="isLoading()" [subtitles]="['Accounts receivable - All stores']">
        <report-table label="Summary" [columns]="summary().columns" [rows]="summary().rows" />
      </report-card>
    }
    @for (card of cards(); track card.store.StoreId) {
      <report-card [heading]="card.store.Name" [subtitles]="card.subtitles">
        <report-table [label]="card.store.Name" [columns]="card.columns" [rows]="card.data">
          <ng-template let-row reportCell="CustomerName">
            <div class="customer truncate">
              {{ row.Customer.DisplayName }}
              @if (row.Customer.Email) {
                <span class="muted">| {{ row.Customer.Email }}</span>
              }
              <click-to-call [contact]="row.Customer" />
            </div>
          </ng-template>
        </report-table>
      </report-card>
    }
  `,
  styles: `
    @use 'breakpoints' as view;
    :host {
      display: contents;
    }
    @include view.below-md {
      .customer {
        max-inline-size: 250px;
      }
    }
    @include view.xs {
      .customer {
        max-inline-size: 100px;
      }
    }
  `,
})
export class MultiStoreAccountsReceivable {
  readonly #figureColumns = inject(FigureColumns);
  readonly #service = inject(MultiStoreReportService);
  /**
   * Picks the debt blocks out of the service's mixed list. Blocks of another report that are still
   * held there are passed over, and the page then shows no cards.
   */
  readonly #debts = computed(() => this.#service.blocks('debts'));

  /**
   * The loader's own signal, which marks the summary card as growing while stores are still being
   * loaded.
   */
  protected readonly isLoading = inject(ReportLoader).isLoading;
  /**
   * One row per store, in the order of the loaded blocks. The columns are rebuilt together with
   * the rows, because they are made over exactly these rows and would otherwise belong to an
   * earlier load.
   */
  protected readonly summary = computed(() => {
    const rows = this.#debts().map(debtTotals);
    const columns: ReportColumn<(typeof rows)[number]>[] = [
      { key: 'Store', header: 'Store', cell: (row) => row.name, footer: 'Total', kind: 'text', pinned: 'start' },
      this.#figureColumns.over(rows).count('TotalCustomers', 'Total customers', (row) => row.TotalCustomers),
      ...this.#amounts(rows),
    ];
    return { rows, columns };
  });

  /**
   * Stores of one company stand next to each other here, unlike in the summary. The company is
   * named under the heading only if there are at least two: with North1, North2 and South1 each
   * card names its company, with North1 and North2 alone none does.
   */
  protected readonly cards = computed(() => {
    const companies = byCompany(this.#debts());
    return companies.flat().map((debts) => ({
      ...debts,
      subtitles: companies.length > 1 ? [`Company: ${debts.company.Name}`] : [],
      columns: this.#customerColumns(debts),
    }));
  });

  /**
   * The key 'CustomerName' ties this column to the reportCell template above, which draws name,
   * email and call button. Change both together, as the column has no cell function of its own.
   */
  #customerColumns({ data }: StoreDebts): ReportColumn<Debt>[] {
    return [
      { key: 'CustomerName', header: 'Customer', footer: `Total customers: ${data.length}` },
      ...this.#amounts(data),
    ];
  }

  /**
   * Accepts whatever has the three debt fields, so customers and store totals both fit. The rows
   * passed must be those the table shows, since the columns are made over them.
   */
  #amounts(rows: readonly Debt[]): ReportColumn<Debt>[] {
    const { money } = this.#figureColumns.over(rows);
    // Spread to add the pin, which holds the outstanding amount at the end of the table, opposite
    // the pinned store name in the summary.
    return [
      money('Total', 'Total transactions', (row) => row.Total),
      money('TotalPaid', 'Total paid', (row) => row.TotalPaid),
      { ...money('Outstanding', 'Outstanding', (row) => row.Outstanding), pinned: 'end' },
    ];
  }
}
