/*
 * Edits a custom page in a dialog and returns it on saving. The page arrives as dialog data and
 * its own fields are edited on that object, so the opener has to pass a copy if cancelling is to
 * undo them. The list of buttons is held apart in a signal and joined to the page again by `save`.
 */
import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { ActionButton, KioskPage } from '@model/kiosk/kiosk-page';
import { HtmlEditor } from '@shared/html-editor/html-editor';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { AddActionButton } from '../buttons/add-action-button';
import { ButtonFields } from '../buttons/button-fields';

export interface EditedPage {
  page: KioskPage;
  isNew: boolean;
}

/** The dialog of one custom page. It closes with the page, or with nothing. */
@Component({
  selector: 'add-page',
  imports: [ButtonFields, HtmlEditor, KIT],
  templateUrl: './add-page.html',
  // The dialog would jump when the editor has loaded.
  styles: 'html-editor { min-block-size: 320px; }',
})
export class AddPage {
  readonly #dialogs = inject(DialogProvider);
  readonly #edited = inject<EditedPage>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<AddPage, KioskPage>>(MatDialogRef);

  protected readonly page = this.#edited.page;
  protected readonly isNew = this.#edited.isNew;
  /**
   * Adding and deleting replace this array, so the page's own list stays as it was until `save`.
   */
  protected readonly buttons = signal(this.page.buttons ?? []);
  protected readonly texts = [
    { label: 'Title', field: 'title' },
    { label: 'Sub title', field: 'subtitle' },
    { label: 'Footer', field: 'footer' },
  ] as const;

  protected get isComplete(): boolean {
    // The page and each of its buttons need a name; a page without buttons needs only its own.
    return [this.page, ...this.buttons()].every(({ name }) => name);
  }

  protected async addButton(): Promise<void> {
    const dialog = this.#dialogs.openMediumSizeVariableHeight<AddActionButton, ActionButton>(AddActionButton, {
      width: '600px',
    });
    const button = await firstValueFrom(dialog.afterClosed());
    // A cancelled dialog gives undefined, and the list stays as it is.
    if (button) this.buttons.update((buttons) => [...buttons, button]);
  }

  protected deleteButton(position: number): void {
    this.buttons.update((buttons) => buttons.toSpliced(position, 1));
  }

  protected save(): void {
    // The signal's list must come after the spread, or the page's old buttons would win.
    this.dialog.close({ ...this.page, buttons: this.buttons() });
  }
}
