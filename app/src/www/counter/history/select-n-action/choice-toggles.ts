/*
 * Draws a row of toggle buttons whose state lives in `ActionChoices`. A click flips the choice
 * there, and the signal redraws the row.
 */
import { Component, inject, input } from '@angular/core';
import { KIT } from '@shared/kit';
import { ActionChoices, type ActionName, type OptionName } from './action-choices';

/**
 * `name` is both the key of the choice that is read and flipped and the tracking key of the row,
 * so it must be unique within a list.
 */
export interface ChoiceRow {
  name: ActionName | OptionName;
  text: string;
  icon: string;
}

@Component({
  selector: 'choice-toggles',
  imports: [KIT],
  template: `
    @for (row of rows(); track row.name) {
      @let isOn = choices.current()[row.name];
      <button
        class="list-row"
        [class.selected]="isOn"
        [attr.aria-pressed]="isOn"
        (click)="choices.optionChanged(row.name)"
      >
        <mat-icon>{{ row.icon }}</mat-icon>
        <span class="list-row-text">{{ row.text }}</span>
        <mat-icon>{{ isOn ? 'check_box' : 'check_box_outline_blank' }}</mat-icon>
      </button>
    }
  `,
  host: { class: 'card flush' },
})
export class ChoiceToggles {
  readonly rows = input.required<ChoiceRow[]>();

  protected readonly choices = inject(ActionChoices);
}
