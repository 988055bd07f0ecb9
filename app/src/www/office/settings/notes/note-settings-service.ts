import { Injectable } from '@angular/core';
import type { Note } from '@model/store/note';
import { RecordList } from '@shared/records/record-list';

@Injectable({ providedIn: 'root' })
export class NoteSettingsService extends RecordList<Note> {
  readonly selectedNote = this.selected;
  readonly editingNote = this.editing;

  addNote(text: string) {
    return this.add(Object.assign(this.create(), { Copy: text }));
  }

  protected records(): Note[] {
    return this.state.Store?.Notes ?? [];
  }

  protected create(): Note {
    return this.modelFactory.createNote();
  }

  protected rowOf(note: Note) {
    return { icon: 'note', title: note.Copy };
  }
}
