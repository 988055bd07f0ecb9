/*
 * Shows employee productivity by company, with a summary across companies when there are several.
 * A lone company gets its table without a card or heading, while several each get a card that
 * names their stores. The table is written once as a template and placed by either branch. The
 * dates come from the loaded blocks, so they match the figures even after the user picks other
 * days.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { EmployeeProductivityRow } from '../../employees/productivity/employee-productivity-row';
import { ProductivityTable } from '../../employees/productivity/productivity-table';
import { MultiStoreReportService } from '../multi-store-report-service';
import { ReportCard } from '../report-card';
import { ReportLoader } from '../report-loader';

@Component({
  selector: 'multi-store-productivity',
  imports: [NgTemplateOutlet, ProductivityTable, ReportCard],
  template: `
    @let areSeveral = companies().length > 1;
    @if (areSeveral) {
      <report-card heading="Summary" [isGrowing]="isLoading()" [subtitles]="['Employee snapshot - All companies']">
        <productivity-table
          byCompany
          label="Summary"
          [dataSource]="summary()"
          [totals]="totals()"
          [fromDate]="companies()[0].days.from"
          [toDate]="companies()[0].days.to"
        />
      </report-card>
    }
    @for (card of companies(); track card.company.CompanyId) {
      <ng-template #employees>
        <productivity-table
          [label]="card.company.Name"
          [dataSource]="card.rows"
          [totals]="card.totals"
          [fromDate]="card.days.from"
          [toDate]="card.days.to"
          [storeIds]="card.storeIds"
        />
      </ng-template>
      @if (areSeveral) {
        <report-card [heading]="card.company.Name" [subtitles]="['Including stores: ' + card.storeNames]">
          <ng-container [ngTemplateOutlet]="employees" />
        </report-card>
      } @else {
        <ng-container [ngTemplateOutlet]="employees" />
      }
    }
  `,
  styles: ':host { display: contents }',
})
export class MultiStoreProductivity {
  readonly #service = inject(MultiStoreReportService);

  protected readonly isLoading = inject(ReportLoader).isLoading;
  /**
   * One entry per company. The template reads the first entry's days for the summary, but just
   * inside the branch for two or more, where that entry exists.
   */
  protected readonly companies = computed(() => this.#service.blocks('staff'));
  /**
   * A company's totals already carry its name, so they can serve as rows without being reshaped.
   */
  protected readonly summary = computed(() => this.companies().map(({ totals }) => totals));
  /**
   * Totals the company rows anew, so a ratio comes from the summed amounts and not from the mean
   * of the ratios. Wages of 10 on sales of 100 and 60 on 300 give 70 of 400, or 17.5%, where the
   * mean of 10% and 20% would be 15%.
   */
  protected readonly totals = computed(() => EmployeeProductivityRow.total(this.summary()));
}
