import type { EntryFieldType } from '@model/kiosk/entry-rules';

/** The character that the backspace key gives. */
export const BACKSPACE = '\b';

/** Keys that are drawn as the icon of their name, or as the space bar. */
export const KEY = { backspace: 'backspace', shift: 'keyboard_capslock', space: 'Space' };

const DIGIT_PAD = [[...'123'], [...'456'], [...'789']];
const LETTERS = {
  QWERTY: [[...'QWERTYUIOP'], [...'ASDFGHJKL', KEY.backspace], [...'ZXCVBNM,.']],
  ABC: [[...'ABCDEFGHIJ'], [...'KLMNOPQRS', KEY.backspace], [...'TUVWXYZ,.']],
};

export function hasLetters(type: EntryFieldType): boolean {
  return type === 'text' || type === 'email';
}

export function keyRows(type: EntryFieldType, keyboard: string): string[][] {
  if (type === 'number') return [...DIGIT_PAD, ['.', '0', KEY.backspace]];
  if (type === 'integer') return [...DIGIT_PAD, ['+', '0', KEY.backspace]];
  if (!hasLetters(type)) return [];
  const letters = keyboard === 'ABC' ? LETTERS.ABC : LETTERS.QWERTY;
  return [[...'1234567890'], ...letters, [KEY.shift, KEY.space, ...'-_@']];
}

/** Enough for the customer to know their own details, and too little for the next in line. */
export function masked(text: string): string {
  if (text.length <= 2) return text.slice(0, 1).padEnd(text.length, '*');
  return text.slice(0, 2).padEnd(text.length - 1, '*') + text.slice(-1);
}
