/*
 * Checks the encoder's bytes in print order, its refusal of characters outside ISO-8859-6, and its
 * letter codes against the decoder built into the runtime.
 */
import { describe, expect, it } from 'vitest';
import { arabicEncoder } from './arabic-encoder';

describe('arabicEncoder', () => {
  // Right-to-left runs come out reversed, so the last letter stands first. In سلام the letters are
  // 211, 228, 199 and 229: the alef at index 2 follows a joining letter and becomes 168, the final
  // meem becomes 239, and reversal gives 239, 168, 228, 211.
  it.each([
    ['nothing', '', []],
    ['a final beh', 'باب', [169, 199, 200]],
    ['an alef after a joining letter', 'سلام', [239, 168, 228, 211]],
    ['an alef in second place', 'با', [199, 200]],
    ['a tail after the final seen', 'شمس', [159, 188, 229, 212]],
    ['a joined ain', 'عع', [197, 217]],
    ['an ain that stands alone', ' ع ', [32, 223, 32]],
    ['a heh at the start, in the middle and at the end', 'ههه', [181, 244, 231]],
    ['a joined and a lone yeh, in two words', 'في دي', [233, 207, 32, 245, 225]],
    ['a line break that ends a word', 'بب\nبب', [169, 200, 10, 169, 200]],
    ['Latin text and digits in their places', 'No 12 باب', [78, 111, 32, 49, 50, 169, 168, 200, 32]],
  ])('encodes %s', (_, text, bytes) => {
    expect(arabicEncoder.encodeStr(text)).toEqual(bytes);
  });

  it.each(['£', '€', 'é', 'پ', '\uFFFD'])('refuses "%s"', (character) => {
    expect(() => arabicEncoder.encodeStr(`باب${character}`)).toThrow('ISO-8859-6');
  });

  it("agrees with the runtime's own ISO-8859-6 decoder on every character", () => {
    const decoder = new TextDecoder('iso-8859-6');
    const table = Array.from({ length: 96 }, (_, index) => 160 + index)
      .map((byte) => ({ byte, character: decoder.decode(Uint8Array.of(byte)) }))
      .filter(({ character }) => character !== '\uFFFD');

    // An empty table would let the loop below pass without checking anything. The digit added
    // there keeps the letter from ending the word and taking a final form.
    expect(table).toHaveLength(51);
    // The first letter of a word keeps its code.
    for (const { byte, character } of table) expect(arabicEncoder.encodeStr(`${character}1`)).toContain(byte);
  });
});
