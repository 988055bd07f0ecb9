import { Component, inject, input } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { Dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';

/** Closes with the day that is picked; the end button takes the one that is shown. */
@Component({
  selector: 'start-date-dialog',
  imports: [KIT],
  template: `
    <back-toolbar endButtonIcon="check" (onBackButtonClick)="dialog.close()" (onEndButtonClick)="dialog.close(day())">
      Start from date
    </back-toolbar>
    <div class="dialog-body"><m-date-picker [fromDate]="day()" (fromDateChange)="dialog.close($event)" /></div>
  `,
})
export class StartDateDialog {
  readonly day = input.required<Dayjs>();
  protected readonly dialog = inject<MatDialogRef<StartDateDialog, Dayjs>>(MatDialogRef);
}
