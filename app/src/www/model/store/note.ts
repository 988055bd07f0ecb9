import { Entity } from '../entity';

/** A predefined note of a store. */
export class Note extends Entity {
  override Controller = 'Notes';
  declare NoteId: string;
  declare Copy: string;
}
