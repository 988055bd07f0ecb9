/*
 * Draws a percentage as a bar, and uses one label both as the tooltip and as the name read out by
 * screen readers.
 */
import { Component, input } from '@angular/core';
import { KIT } from '@shared/kit';

/** How much work is done: in the warning colour until all of it is. */
@Component({
  selector: 'processed-bar',
  imports: [KIT],
  template: `<mat-progress-bar
    [class.unfinished]="percent() !== 100"
    [value]="percent()"
    [attr.aria-label]="label()"
    [matTooltip]="label()"
  />`,
  styles: `
    :host {
      --mat-progress-bar-track-height: 6px;
      --mat-progress-bar-active-indicator-height: 6px;
      --mat-progress-bar-track-shape: var(--radius-full);

      display: block;
    }
    .unfinished {
      --mat-progress-bar-active-indicator-color: var(--app-warning);
    }
  `,
})
export class ProcessedBar {
  /**
   * Expected on a scale of 0 to 100. The comparison with 100 is exact, so 99.9 still shows as
   * unfinished.
   */
  readonly percent = input.required<number>();
  readonly label = input.required<string>();
}
