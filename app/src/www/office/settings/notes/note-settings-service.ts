/*
 * Feeds the current store's notes to the shared record list, which brings the selecting, editing
 * and adding.
 */
import { Injectable } from '@angular/core';
import type { Note } from '@model/store/note';
import { RecordList } from '@shared/records/record-list';

@Injectable({ providedIn: 'root' })
export class NoteSettingsService extends RecordList<Note> {
  readonly selectedNote = this.selected;
  readonly editingNote = this.editing;

  addNote(text: string) {
    return this.add(Object.assign(this.modelFactory.createNote(), { Copy: text }));
  }

  protected records(): Note[] {
    // Read from the state at each call; without a store the list is empty.
    return this.state.Store?.Notes ?? [];
  }

  protected rowOf(note: Note) {
    return { icon: 'note', title: note.Copy };
  }
}
