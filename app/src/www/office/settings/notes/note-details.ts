/*
 * Shows the fields of one note and hands their form to the notes service.
 */
import { Component, effect, inject, input, viewChild } from '@angular/core';
import { FormsModule, NgForm } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';
import type { Note } from '@model/store/note';
import { NoteSettingsService } from './note-settings-service';

@Component({ selector: 'note-details', imports: [FormsModule, MatInputModule], templateUrl: './note-details.html' })
export class NoteDetails {
  readonly currentNote = input<Note>();
  private readonly form = viewChild(NgForm);

  constructor() {
    const notes = inject(NoteSettingsService);
    // The form exists only once the view is rendered, so an effect passes it on, and does so again
    // whenever it is replaced or disappears.
    effect(() => (notes.form = this.form()));
  }
}
