/*
 * Shows what surcharges and discounts did to the totals, in one table for whole transactions and
 * one for single items. Each successful load stores its rows together with the days they were
 * asked for, and both tables are computed from that value. From a row, the transactions behind it
 * are fetched for those same days and shown through ReportLists.
 */
import { Component, computed, inject } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { ReportReader } from '@core/storage/report-reader';
import { numeric } from '@model/transaction/line-amounts';
import { KIT } from '@shared/kit';
import { SurchargeDiscountIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { firstValueFrom } from 'rxjs';
import { ReportControls } from '../frame/report-controls';
import { ReportFigures } from '../frame/report-figures';
import { ReportLists } from '../frame/report-lists';
import { ReportRange } from '../frame/report-range';
import { ReportToolbar } from '../frame/report-toolbar';
import { FigureColumns } from '../table/figure-columns';
import type { ReportColumn } from '../table/report-column';
import { ReportTable } from '../table/report-table';

const CONTROLLER = 'SurchargeDiscounts';

/** What one label did to the amounts that it was applied to. One that was entered by hand has no label. */
interface LabelRow {
  SurchargeDiscountLabelId: string | null;
  IsTransaction: boolean;
  OriginalTotal: number | string;
  Total: number | string;
}

@Component({
  selector: 'surchargesDiscounts',
  imports: [KIT, ReportControls, ReportTable, ReportToolbar],
  providers: [ReportLists],
  templateUrl: './surcharges-discounts.html',
  styles: 'report-table { flex: none; max-block-size: 300px }',
  host: { class: 'page' },
})
export class SurchargesDiscounts {
  readonly #figures = inject(FigureColumns);
  readonly #labelNames = inject(SurchargeDiscountIdToNamePipe);
  readonly #lists = inject(ReportLists);
  readonly #log = inject(LogProvider);
  readonly #reader = inject(ReportReader);

  protected readonly range = new ReportRange();
  /** With the days that the rows are of: after a failed load those are not the picker's. */
  protected readonly report = new ReportFigures(
    { days: this.range.days(), rows: [] as LabelRow[] },
    { onFailure: 'keep', logAs: 'Surcahrges/Discounts: ' },
  );
  protected readonly levels = computed(() => [
    this.#level('Surcharges & Discounts applied at transaction level:', true),
    this.#level('Surcharges & Discounts applied at item level:', false),
  ]);

  constructor() {
    // A change announced by ReportLists reloads the rows; the first load does not wait for one.
    this.#lists.changed.subscribe(() => void this.updateReport());
    void this.updateReport();
  }

  protected updateReport(): Promise<void> {
    this.#log.log('Updating surcharges/discounts report');
    // Read once, so that the query and the stored value carry the same days even if the picker
    // moves while the call runs.
    const days = this.range.days();
    const call = this.#reader.list<LabelRow>(CONTROLLER, '', { ...days, isVersionAfter12: false });
    return this.report.load(call, (rows) => ({ days, rows }));
  }

  /**
   * An arrow property keeps this bound when the function is passed on as a callback. The days come
   * from the loaded report and not from the picker, so the list matches the row that was chosen.
   */
  protected readonly viewTransactions = (row: LabelRow): Promise<void> => {
    this.#log.log('Getting Surcharge/Discount transactions...');
    const call = this.#reader.list<object>(CONTROLLER, 'GetTransactionsBySurchargeDiscount', {
      ...this.report.value().days,
      surchargeDiscountLabelId: row.SurchargeDiscountLabelId,
      appliedToTransactionOrItem: row.IsTransaction,
    });
    return this.#lists.showTransactions(async () => {
      const transactions = await firstValueFrom(call);
      this.#log.log(['Surcharge/discount transactions: ', transactions]);
      return transactions;
    });
  };

  #level(heading: string, isTransaction: boolean) {
    // A row lands at one level by its flag, so no amount is counted in both tables.
    const rows = this.report.value().rows.filter(({ IsTransaction }) => IsTransaction === isTransaction);
    const { money } = this.#figures.over(rows);
    // A null id, or an id for which the pipe gives an empty name, gets the fallback text.
    const name = (row: LabelRow) =>
      this.#labelNames.transform(row.SurchargeDiscountLabelId) || 'No surcharge/discount label';
    // Amounts may arrive as strings, so numeric is applied before the subtraction. An original
    // total of '100' and a total of 90 give -10, a discount; a positive result is a surcharge.
    const columns: ReportColumn<LabelRow>[] = [
      { key: 'name', header: 'Surcharge / Discount', kind: 'text', cell: name, footer: 'Total' },
      money('originalTotal', 'Total before surc/disc', (row) => numeric(row.OriginalTotal)),
      money('surcDisc', 'Total surc/disc', (row) => numeric(row.Total) - numeric(row.OriginalTotal)),
      { ...money('total', 'Total', (row) => numeric(row.Total)), pinned: 'end' },
    ];
    return { heading, rows, columns };
  }
}
