/*
 * Joins the page to the list of actions. The work on the records is left to
 * `ActionSettingsService`; the page itself only asks for the name of a new action and passes on
 * what is to be deleted.
 */
import { Component, inject } from '@angular/core';
import type { Action } from '@model/templates/action';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { firstValueFrom } from 'rxjs';
import { ActionDetails } from './action-details';
import { ActionSettingsService } from './action-settings-service';

/** What the store's registers do by themselves when something happens. */
@Component({
  selector: 'actions-settings',
  imports: [ActionDetails, KIT, SidenavSelector],
  templateUrl: './actions-settings.html',
  host: { class: 'page' },
})
export class ActionsSettings {
  protected readonly actions = inject(ActionSettingsService);
  readonly #entryForm = inject(EntryFormDialogProvider);

  constructor() {
    // The service is provided in root and outlives the page, so this is done anew each time the
    // page is created.
    this.actions.updateNavItems({ selectFirst: true });
  }

  protected async addNewAction(): Promise<void> {
    // `firstValueFrom` rejects if the stream ends without a value, so the dialog has to emit even
    // when nothing was entered. An empty answer adds nothing.
    const name = await firstValueFrom(this.#entryForm.askForNew('action', { error: 'Enter action' }));
    if (name) await this.actions.addAction(name);
  }

  protected deleteAction(action: Action): Promise<boolean> {
    return this.actions.delete(action, { refused: 'Error deleting action. Action is used' });
  }
}
