import { Component, input, output } from '@angular/core';
import type { Dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';

/** When something was recorded. For a role that may change that, it opens a picker. */
@Component({
  selector: 'record-time',
  imports: [KIT],
  template: `
    @if (editable()) {
      <m-date-time-picker #picker ignoreMinDate [dateTime]="time()" (dateTimeChange)="changed.emit($event)">
        <button class="text-link" (click)="picker.datePicker().open()">
          {{ time() | date: 'datetime' }}
        </button>
      </m-date-time-picker>
    } @else {
      {{ time() | date: 'datetime' }}
    }
  `,
})
export class RecordTime {
  readonly time = input<string>();
  readonly editable = input<boolean>();
  readonly changed = output<Dayjs>();
}
