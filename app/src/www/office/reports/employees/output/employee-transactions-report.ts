/*
 * Charts one employee's sales per period. Loading, axis label and series come from `PeriodTab`;
 * this class adds the template and passes 'Transactions', which tells the service what to fetch
 * and, in lower case, ends the name of the series.
 */
import { Component } from '@angular/core';
import { KIT } from '@shared/kit';
import { PeriodChart } from '../../periods/period-chart';
import { PeriodTab } from './period-tab';

@Component({
  selector: 'transactions-report',
  imports: [KIT, PeriodChart],
  template: `
    <load-state [status]="figures.status()" (retry)="updateReport()">
      @if (data().length) {
        <period-chart yAxisLabel="Total transactions" [xAxisLabel]="xAxisLabel()" [data]="data()" />
      } @else {
        <empty-state
          icon="receipt_long"
          heading="No transactions found"
          message="This employee made no sale on these days."
        />
      }
    </load-state>
  `,
  host: { class: 'page-content' },
})
export class EmployeeTransactionsReport extends PeriodTab {
  constructor() {
    super('Transactions');
  }
}
