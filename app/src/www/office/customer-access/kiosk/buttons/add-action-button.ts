/*
 * Lets the user fill in a fresh button and hands it back as the dialog's result. The fields write
 * straight into the one object created here, and Save returns that same object. Save stays
 * disabled until the button has a name and at least one action.
 */
import { Component, inject } from '@angular/core';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { ButtonFields } from './button-fields';

/** The dialog for a page's new button. It closes with the button, or with nothing. */
@Component({
  selector: 'add-action-button',
  imports: [ButtonFields, KIT],
  template: `
    <back-toolbar showBackButton="false">New action button</back-toolbar>
    <div class="dialog-body"><button-fields takesFocus [button]="currentActionButton" /></div>
    <div class="dialog-actions">
      <button matButton [mat-dialog-close]="undefined">Cancel</button>
      <button
        matButton="filled"
        [disabled]="!currentActionButton.name || !currentActionButton.actions.length"
        [mat-dialog-close]="currentActionButton"
      >
        Save
      </button>
    </div>
  `,
})
export class AddActionButton {
  protected readonly currentActionButton = inject(ModelFactory).createActionButton('');
}
