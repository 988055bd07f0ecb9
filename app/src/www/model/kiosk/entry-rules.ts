/*
 * Judges a kiosk field's text by length, then by whether it is required, then by the pattern of
 * its type, and returns the first message that applies. `EntryField` passes itself as the rules.
 */
import { Utilities } from '@core/utilities/utilities';

export type EntryFieldType = 'text' | 'number' | 'integer' | 'email';

interface EntryRules {
  type: EntryFieldType;
  placeholder: string;
  required: boolean;
  minLength: number;
  maxLength: number;
}

/** The first rule that the text breaks, as a message; empty when it is valid. */
export function entryError(text: string, { type, placeholder, required, minLength, maxLength }: EntryRules): string {
  // Equal limits mean an exact length, so this goes before the separate limits: '123' with 4 and 4
  // gives "must be 4 digits".
  if (maxLength && maxLength === minLength && text.length !== maxLength) {
    return `${placeholder} must be ${maxLength} ${type === 'number' || type === 'integer' ? 'digits' : 'characters'}`;
  }
  if (maxLength && text.length > maxLength) return `Maximum length for ${placeholder} is ${maxLength}`;
  if (minLength && text.length < minLength) return `Minimum length for ${placeholder} is ${minLength}`;
  if (required && !text) return `${placeholder} is required`;

  // A new `RegExp` starts at index 0, so no state is carried between calls.
  const matches = (pattern: string | RegExp) => new RegExp(pattern).test(text);
  if (type === 'email' && !matches(Utilities.emailOnlyRegx)) return 'Invalid email address';
  if (type === 'integer' && !matches(Utilities.numbersOnlyRegX)) return 'Enter numbers only';
  if (type === 'number' && !matches(Utilities.currencyOnlyRegX)) return 'Incorrect number format';
  return '';
}
