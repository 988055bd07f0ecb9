/*
 * Shows two number boxes that write the minimum and maximum length straight into the entry field
 * given by the host. There is no copy and no output, so the host's object changes as the user
 * types.
 */
import { Component, input } from '@angular/core';
import type { EntryField } from '@model/kiosk/entry-field';
import { Integer } from '@shared/directives/integer';
import { KIT } from '@shared/kit';

/** The length rules of one of the kiosk's boxes, edited in place. */
@Component({
  selector: 'entry-field-settings',
  imports: [Integer, KIT],
  template: `
    @if (field(); as field) {
      @for (limit of limits; track limit) {
        <mat-form-field class="grow">
          <mat-label>{{ limit.label }}</mat-label>
          <input matInput integer numberField min="0" [(ngModel)]="field[limit.rule]" />
          <mat-hint>Zero is ignored</mat-hint>
          <mat-error>Enter a whole number</mat-error>
        </mat-form-field>
      }
    }
  `,
  styles: ':host { display: flex; gap: var(--space-4); }',
})
export class EntryFieldSettings {
  /**
   * Optional: without a field the template renders no boxes.
   */
  readonly field = input<EntryField>();

  /**
   * `as const` keeps the rule names literal, so that `field[limit.rule]` type-checks.
   */
  protected readonly limits = [
    { label: 'Min length', rule: 'minLength' },
    { label: 'Max length', rule: 'maxLength' },
  ] as const;
}
