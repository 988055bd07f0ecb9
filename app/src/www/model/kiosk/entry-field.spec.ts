/*
 * Checks the message that a kiosk field gives for texts at the edges of its rules, both on the
 * field itself and on a copy filled from it.
 */
import { describe, expect, it } from 'vitest';
import { filled } from '../entity';
import { entityWorld } from '../testing/entity-world';
import type { EntryFieldType } from './entry-rules';

describe('EntryField', () => {
  // An empty text that is not required still fails as 'email' and 'number', but passes as
  // 'integer'.
  it.each<[EntryFieldType, string | undefined, boolean, number, number, string]>([
    ['number', '123', false, 4, 4, 'Field must be 4 digits'],
    ['text', 'ab', false, 3, 10, 'Minimum length for Field is 3'],
    ['text', 'abcd', false, 0, 3, 'Maximum length for Field is 3'],
    ['email', undefined, true, 0, 0, 'Field is required'],
    ['email', '', false, 0, 0, 'Invalid email address'],
    ['email', 'x al@example.com', false, 0, 0, 'Invalid email address'],
    ['email', 'al@example.com', false, 0, 0, ''],
    ['integer', '', false, 0, 0, ''],
    ['integer', '1a', false, 0, 0, 'Enter numbers only'],
    ['number', '', false, 0, 0, 'Incorrect number format'],
    ['number', 'a1', false, 0, 0, ''],
  ])('%s %j, required %s, %i to %i long, also in a copy', (type, text, required, min, max, message) => {
    const { factory } = entityWorld();
    const field = factory.createEntryField(type, 'Field', 'Phone', text, required, min, max);
    // The copy starts as an optional text field without limits, so a row with a message passes
    // only if the rules came across.
    const copy = filled(factory.createEntryField('text', '', ''), field);
    expect([field.validate(), copy.validate()]).toEqual([message, message]);
  });
});
