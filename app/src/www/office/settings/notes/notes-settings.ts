/*
 * Lets the user pick, edit and add notes. The list and its selection live in the notes service,
 * which the page shares with the details form, while the text of a new note is asked for in a
 * dialog.
 */
import { Component, inject } from '@angular/core';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { SidenavSelector } from '@shared/sidenav-selector/sidenav-selector';
import { firstValueFrom } from 'rxjs';
import { NoteDetails } from './note-details';
import { NoteSettingsService } from './note-settings-service';

/** The ready-made note texts that the sale screen offers. */
@Component({
  selector: 'notes-settings',
  imports: [KIT, NoteDetails, SidenavSelector],
  templateUrl: './notes-settings.html',
  host: { class: 'page' },
})
export class NotesSettings {
  protected readonly notes = inject(NoteSettingsService);
  readonly #entryForm = inject(EntryFormDialogProvider);

  constructor() {
    // Selects the first note, so the page does not open with an empty editor.
    this.notes.updateNavItems({ selectFirst: true });
  }

  protected async addNewNote(): Promise<void> {
    const text = await firstValueFrom(this.#entryForm.askForNew('note', { label: 'Note', error: 'Enter note' }));
    // An empty answer adds nothing.
    if (text) await this.notes.addNote(text);
  }
}
