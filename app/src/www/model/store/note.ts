import { Entity } from '../entity';

/** A predefined note of a store. */
export class Note extends Entity {
  override Controller = 'Notes';
  declare NoteId: string;
  declare Copy: string;

  protected override rebuild(source: Partial<Note>): void {
    this.copyFrom(source);
    // The back-end finds a note by its key; the number in the path is always 1.
    if (source.NoteId) this.Id = 1;
  }
}
