/*
 * Asks for a day in a dialog and closes with it, or with nothing when the back button is clicked.
 * Picking a day closes the dialog at once, without the end button.
 */
import { Component, inject, model } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { Dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';

/** Closes with the day that is picked; the end button takes the one that is shown. */
@Component({
  selector: 'start-date-dialog',
  imports: [KIT],
  template: `
    <form #form="ngForm" class="dialog">
      <back-toolbar
        endButtonIcon="check"
        [endButtonDisabled]="form.invalid"
        (onBackButtonClick)="dialog.close()"
        (onEndButtonClick)="dialog.close(day())"
      >
        Start from date
      </back-toolbar>
      <div class="dialog-body"><m-date-picker [(fromDate)]="day" (dateChange)="dialog.close(day())" /></div>
    </form>
  `,
})
export class StartDateDialog {
  /**
   * Required, so that the end button has a day to return even when none was picked.
   */
  readonly day = model.required<Dayjs>();
  protected readonly dialog = inject<MatDialogRef<StartDateDialog, Dayjs>>(MatDialogRef);
}
