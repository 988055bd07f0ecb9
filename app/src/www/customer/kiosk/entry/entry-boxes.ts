import type { EntryField } from '@model/kiosk/entry-field';
import type { ModelFactory } from '@model/model-factory';

/** A box with the rules of one in the settings, which must never hold what a customer types. */
export function boxLike(factory: ModelFactory, stored: EntryField, text = ''): EntryField {
  const { type, placeholder, matchingFieldName, required, minLength, maxLength } = stored;
  return factory.createEntryField(type, placeholder, matchingFieldName, text, required, minLength, maxLength);
}

export function focusOnly(chosen: EntryField | undefined, boxes: readonly EntryField[]): void {
  for (const box of boxes) box.focused = box === chosen;
}

/** As `validate`, but a box that is not required may stay empty, and what the store has may stay as it is. */
export function problemOf(box: EntryField): string {
  if (box.text && box.text === box.known) return '';
  return box.text || box.required ? box.validate() : '';
}
