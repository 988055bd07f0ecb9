/*
 * Shows the export menu and the chart switch, and passes both through the shared
 * `CustomersReportUi`: an export choice goes out as an event, and the switch writes the shared
 * signal.
 */
import { Component, inject } from '@angular/core';
import { ExportMenu } from '@shared/file-export/export-menu';
import { ChartSwitch } from '../frame/chart-switch';
import { CustomersReportUi } from './customers-report-ui';

@Component({
  selector: 'chart-tab-views',
  imports: [ChartSwitch, ExportMenu],
  template: `
    <export-menu (csv)="ui.exportRequested.next('csv')" (excel)="ui.exportRequested.next('excel')" />
    <chart-switch [(showChart)]="ui.showChart" />
  `,
  host: { class: 'row' },
})
export class ChartTabViews {
  protected readonly ui = inject(CustomersReportUi);
}
