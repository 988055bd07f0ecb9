/*
 * Shows the registers beside the editor of the selected one and adds a register after asking for
 * its name. The shared service keeps the list and does the storing.
 */
import { Component, inject } from '@angular/core';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { firstValueFrom } from 'rxjs';
import { RegisterSettingsService } from './register-settings-service';
import { RegistersDetails } from './registers-details';

/** The store's tills, and what each one offers and asks for. */
@Component({
  selector: 'registers-settings',
  imports: [KIT, RegistersDetails, SidenavSelector],
  templateUrl: './registers-settings.html',
  host: { class: 'page' },
})
export class RegistersSettings {
  protected readonly registerSettingsService = inject(RegisterSettingsService);
  readonly #entryForm = inject(EntryFormDialogProvider);

  constructor() {
    // The service outlives this page, so the list is rebuilt on each visit.
    this.registerSettingsService.updateNavItems({ selectFirst: true });
  }

  protected async addNewRegister(): Promise<void> {
    const name = await firstValueFrom(this.#entryForm.askForNew('register'));
    // A dismissed dialog or an empty name creates no register.
    if (name) await this.registerSettingsService.addRegister(name);
  }
}
