import { booleanAttribute, Component, input } from '@angular/core';
import type { ActionButton } from '@model/kiosk/kiosk-page';
import { KIT } from '@shared/kit';
import { ActionsList } from './actions-list';

/** The name and the actions of one of the kiosk's buttons, edited in place. Its content stands beside the name. */
@Component({
  selector: 'button-fields',
  imports: [ActionsList, KIT],
  template: `
    <div class="row">
      <mat-form-field class="grow">
        <mat-label>{{ label() }}</mat-label>
        <input matInput required [focusOnInit]="takesFocus()" [(ngModel)]="button().name" />
        <mat-error>Enter the text of the button</mat-error>
      </mat-form-field>
      <ng-content />
    </div>
    <kiosk-actions-list [actions]="button().actions" />
  `,
  styles: ':host { max-inline-size: 700px; }',
  host: { class: 'stack' },
})
export class ButtonFields {
  readonly button = input.required<ActionButton>();
  readonly label = input('Button name');
  readonly takesFocus = input(false, { transform: booleanAttribute });
}
