/*
 * Tells the user where to create an action and links there.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';

@Component({
  selector: 'actions-hint',
  imports: [RouterLink],
  template: `
    Navigate to <a [routerLink]="appRoot + 'settings/actions'">Settings -> Actions</a> to create a new action, then
    click "Add automated action" button below to activate the action.
  `,
})
export class ActionsHint {
  /**
   * The template puts this straight before "settings/actions" and adds no separator.
   */
  protected readonly appRoot = inject(StateProvider).appRoot;
}
