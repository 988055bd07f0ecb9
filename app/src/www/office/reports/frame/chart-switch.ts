/*
 * Switches a report between table and chart through a two-way bound boolean that the parent must
 * supply: false is the table, true the chart.
 */
import { Component, model } from '@angular/core';
import { KIT } from '@shared/kit';

@Component({
  selector: 'chart-switch',
  imports: [KIT],
  template: `
    <mat-button-toggle-group aria-label="View" [(value)]="showChart">
      <mat-button-toggle aria-label="Table" [value]="false"><mat-icon>list</mat-icon></mat-button-toggle>
      <mat-button-toggle aria-label="Chart" [value]="true"><mat-icon>show_chart</mat-icon></mat-button-toggle>
    </mat-button-toggle-group>
  `,
})
export class ChartSwitch {
  readonly showChart = model.required<boolean>();
}
