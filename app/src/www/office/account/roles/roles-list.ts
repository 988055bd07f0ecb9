/*
 * Adds and deletes roles from a page, while the role service holds the roles and does the work.
 * Both actions wait for an outcome: adding first asks for a name, and the message about a deletion
 * shows only if the service reports that it took place.
 */
import { Component, inject } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { Role } from '@model/access/role';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { firstValueFrom } from 'rxjs';
import { RoleSettings } from './role-settings';
import { RoleSettingsService } from './role-settings-service';

@Component({
  selector: 'roles-list',
  imports: [KIT, RoleSettings, SidenavSelector],
  templateUrl: './roles-list.html',
  host: { class: 'page' },
})
export class RolesList {
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly roles = inject(RoleSettingsService);

  constructor() {
    this.roles.updateNavItems({ selectFirst: true });
  }

  protected async addNewRole(): Promise<void> {
    const name = await firstValueFrom(this.#entryForm.askForNew('role'));
    // A missing name, or one of blanks alone, adds nothing. The trim serves this test only; the
    // service gets the name as it was typed.
    if (name?.trim()) await this.roles.addRole(name);
  }

  protected async roleDeleteClicked(role: Role): Promise<void> {
    if (await this.roles.deleteRole(role)) this.#toasts.toast('Role deleted successfully.');
  }
}
