import { Component, model } from '@angular/core';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { MatIcon } from '@angular/material/icon';

@Component({
  selector: 'chart-switch',
  imports: [MatButtonToggleModule, MatIcon],
  template: `
    <mat-button-toggle-group
      aria-label="View"
      hideSingleSelectionIndicator
      [value]="showChart()"
      (change)="showChart.set($event.value)"
    >
      <mat-button-toggle aria-label="Table" [value]="false"><mat-icon>list</mat-icon></mat-button-toggle>
      <mat-button-toggle aria-label="Chart" [value]="true"><mat-icon>show_chart</mat-icon></mat-button-toggle>
    </mat-button-toggle-group>
  `,
})
export class ChartSwitch {
  readonly showChart = model.required<boolean>();
}
