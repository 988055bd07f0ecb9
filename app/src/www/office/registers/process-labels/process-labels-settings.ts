/*
 * Shows the process labels beside the editor of the selected one and opens the same editor in a
 * dialog to add another. The service holds the list and the selection, and a new label reaches it
 * only once the dialog's editor emits a save.
 */
import { Component, inject } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { ProcessLabelSettingsService } from './process-label-settings-service';
import { ProcessLabelsDetails } from './process-labels-details';

/** The named steps that staff pick when they mark progress. */
@Component({
  selector: 'processLabels-settings',
  imports: [KIT, ProcessLabelsDetails, SidenavSelector],
  templateUrl: './process-labels-settings.html',
  host: { class: 'page' },
})
export class ProcessLabelsSettings {
  protected readonly processLabelSettingsService = inject(ProcessLabelSettingsService);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);

  constructor() {
    // Builds the list when the page opens and asks for its first entry to be selected, as the
    // service is shared and outlives the page.
    this.processLabelSettingsService.updateNavItems({ selectFirst: true });
  }

  protected addNewProcessLabel(): void {
    const editor = this.#dialogs.openDialog(ProcessLabelsDetails);
    editor.componentRef?.setInput('currentProcessLabel', this.#factory.createProcessLabel());
    // Until this fires, the new label exists only in the dialog, so closing it without saving
    // leaves the store's list untouched.
    editor.componentInstance.onSave.subscribe((label) => void this.processLabelSettingsService.add(label));
  }
}
