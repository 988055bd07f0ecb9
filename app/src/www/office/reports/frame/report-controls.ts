import { booleanAttribute, Component, inject, input, output, type TemplateRef } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import type { ReportRange } from './report-range';
import { injectIsPhone } from './view-width';

/**
 * The bar above a report: its days, its filters (the content) and the refresh button. On a phone the filters take a
 * line of their own, while content marked `buttons` stays beside the days.
 */
@Component({
  selector: 'report-controls',
  imports: [KIT],
  template: `
    <m-date-picker
      mode="range"
      [datePickerPlaceHolder]="placeholder()"
      [limitByMonths]="limitByMonths()"
      [(fromDate)]="range().fromDate"
      [(toDate)]="range().toDate"
      (dateChange)="reload.emit()"
    />
    <div class="filters"><ng-content /></div>
    <refresh-button [isLoading]="state.IsBusy" (refresh)="reload.emit()" />
    <div class="row end">
      <ng-content select="[buttons]" />
      @if (!isPhone()) {
        <ng-container [ngTemplateOutlet]="views() ?? null" />
      }
    </div>
  `,
  styleUrl: './report-controls.scss',
  host: { class: 'toolbar', '[class.filters-below]': 'filtersBelow()' },
})
export class ReportControls {
  readonly range = input.required<ReportRange>();
  readonly placeholder = input('Select a date range');
  readonly limitByMonths = input<number>();
  /** The same template as `report-toolbar` is given. */
  readonly views = input<TemplateRef<unknown>>();
  /** Gives the filters a line of their own at every width. */
  readonly filtersBelow = input(false, { transform: booleanAttribute });
  readonly reload = output();

  protected readonly state = inject(StateProvider);
  protected readonly isPhone = injectIsPhone();
}
