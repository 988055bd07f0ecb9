/*
 * Lets the user pick a daily, weekly or monthly interval from a group of toggle buttons. A pick
 * goes through `pick`, which writes the two-way `interval` first and then emits
 * `intervalSelected`; a host that reloads on that event depends on this order.
 */
import { Component, model, output } from '@angular/core';
import { KIT } from '@shared/kit';
import { ReportInterval } from './periods';

@Component({
  selector: 'interval-selector',
  imports: [KIT],
  template: `
    <mat-button-toggle-group aria-label="Interval" [value]="interval()">
      @for (choice of choices; track choice.value) {
        <mat-button-toggle [value]="choice.value" [aria-label]="choice.name" (change)="pick(choice.value)">{{
          choice.text
        }}</mat-button-toggle>
      }
    </mat-button-toggle-group>
  `,
})
export class IntervalSelector {
  readonly interval = model.required<ReportInterval>();
  /** Follows `intervalChange`, so the host already holds the new interval. */
  readonly intervalSelected = output();

  protected readonly choices = [
    { value: ReportInterval.Daily, text: 'Dy ', name: 'Daily' },
    { value: ReportInterval.Weekly, text: 'Wk', name: 'Weekly' },
    { value: ReportInterval.Monthly, text: 'Mo', name: 'Monthly' },
  ];

  protected pick(interval: ReportInterval): void {
    this.interval.set(interval);
    // Emitted on each call, whereas `set` announces a change only if the interval differs.
    this.intervalSelected.emit();
  }
}
