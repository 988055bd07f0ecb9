/*
 * Lets the user enter the minutes for one unit and shows the total for the whole quantity in the
 * label. The value goes back to the parent through the minutes model, and a change marks the
 * control as touched, so that an error shows while typing.
 */
import { Component, computed, input, model } from '@angular/core';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

/** Whole minutes for each unit. It takes part in the validation of the form around it. */
@Component({
  selector: 'duration-field',
  imports: [KIT],
  viewProviders: [JOIN_ENCLOSING_FORM],
  template: `
    <mat-form-field>
      <mat-label>Duration: {{ total() | date: 'minutetospan' }}</mat-label>
      <input
        #field="ngModel"
        matInput
        name="duration"
        numberField
        pattern="[0-9]*"
        [ngModel]="minutes()"
        (ngModelChange)="minutes.set($event); field.control.markAsTouched()"
      />
      <span matTextSuffix>Minutes{{ quantity() > 1 ? ' each (x' + quantity() + ')' : '' }}</span>
      <mat-error>Enter whole minutes, 0 or more</mat-error>
    </mat-form-field>
  `,
  host: { class: 'stack' },
})
export class DurationField {
  readonly minutes = model<number | null | undefined>();
  readonly quantity = input(1);

  /**
   * A quantity of 0 counts as 1 and missing minutes as 0; 30 minutes at quantity 3 show as 90.
   */
  protected readonly total = computed(() => (this.minutes() ?? 0) * (this.quantity() || 1));
}
