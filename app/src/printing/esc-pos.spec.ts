/*
 * Compares the bytes of rendered jobs, written as hex, with the exact command sequences expected
 * for the printer. Each line passes through the jobLine schema first, so defaults and clamping are
 * tested together with rendering. The cases cover the order of commands, the limits of numbers,
 * the pound sign, and text that must not turn into commands.
 */
import { describe, expect, it, vi } from 'vitest';
import { hex } from '../testing/printer-listener';
import { renderJob } from './esc-pos';
import { jobLine } from './job-line';

/** What a line without attributes sends before its text. */
const PLAIN = '1B 32 1B 61 00 1D 21 00 1B 4D 00 1B 52 00 1B 2D 00';
/**
 * Differs from PLAIN only by 1B 74 25, which selects code table 37 just before the underline
 * command.
 */
const ARABIC = '1B 32 1B 61 00 1D 21 00 1B 4D 00 1B 52 00 1B 74 25 1B 2D 00';

/** What one line sends, after the reset that every job begins with. */
function render(line: object, poundMode = 0, onTextLeftOut = vi.fn()): string {
  const job = hex(renderJob([jobLine.parse(line)], { poundMode, onTextLeftOut }));
  expect(job).toMatch(/^1B 40 /);
  // An Init line brings its own reset and renderJob adds no second one, so its job is returned
  // whole.
  return 'Init' in line ? job : job.slice('1B 40 '.length);
}

describe('renderJob', () => {
  // Size bytes hold the width in the high half and the height in the low half. Width 20 and height
  // 3 give 16 * 2 + 3, or 23 in hex; width 250 and height 99 are both capped at 7 and give 77. The
  // spacing of 283 stops at 255 and the alignment of -1 at 0, where wrapping would have sent other
  // values.
  it.each([
    ['a reset before all else', { Init: true, CutLine: true, Text: 'x' }, '1B 40 1B 32 1B 33 17'],
    ['a full cut', { CutLine: true, PartialCut: true, LineFeed: true }, '1D 56 00'],
    ['a partial cut', { PartialCut: true, ReverseFeed: 9 }, '1B 6D'],
    ['a reverse feed', { ReverseFeed: 255, Text: 'x' }, '1B 4B FF'],
    ['missing fields as nothing', { Text: null, Font: null }, PLAIN],
    [
      'large centred text',
      { FontWidth: 10, FontHeight: 1, Alignment: 1, Text: 'AB', LineFeed: true },
      '1B 32 1B 61 01 1D 21 11 1B 4D 00 1B 52 00 1B 2D 00 41 42 0A',
    ],
    [
      'every attribute in its order',
      {
        LineSpacing: 17,
        Alignment: 2,
        EmphasizedMode: 1,
        ImageKeyCode: 32,
        FontWidth: 20,
        FontHeight: 3,
        PrintMode: 48,
        Font: 1,
        CharacterSet: 3,
        CharacterCode: 37,
        Underline: 2,
        Text: 'A',
        LineFeed: true,
      },
      '1B 33 11 1B 61 02 1B 45 01 1D 28 4C 06 00 30 45 20 20 01 01 1D 21 23 1B 21 30 1B 4D 01 1B 52 03 1B 74 25 1B 2D 02 41 0A',
    ],
    [
      'a barcode of nine characters, without a line feed',
      { BarcodeHeight: 40, HdriPosition: 2, Alignment: 1, Text: '123456789', LineFeed: true },
      '1B 32 1B 61 01 1D 68 28 1D 48 02 1D 6B 04 31 32 33 34 35 36 37 38 39 00',
    ],
    [
      'a barcode of ten characters in narrow bars',
      { BarcodeHeight: 40, Text: '1234567890' },
      '1B 32 1B 61 00 1D 68 28 1D 77 02 1D 48 00 1D 6B 04 31 32 33 34 35 36 37 38 39 30 00',
    ],
    [
      'the barcode of a small prefix in capitals',
      { BarcodeHeight: 40, Text: 'wa12-1/0' },
      '1B 32 1B 61 00 1D 68 28 1D 48 00 1D 6B 04 57 41 31 32 2D 31 2F 30 00',
    ],
    ['Arabic text', { CharacterCode: 37, Text: 'باب' }, `${ARABIC} A9 C7 C8`],
    [
      'numbers as one byte',
      { LineSpacing: 283, Alignment: -1, FontWidth: 250, FontHeight: 99, Font: 1.9 },
      '1B 33 FF 1B 61 00 1D 21 77 1B 4D 01 1B 52 00 1B 2D 00',
    ],
  ])('sends %s', (_, line, bytes) => {
    expect(render(line)).toBe(bytes);
  });

  // Mode 4 lies past the end of the list of codes and falls back to A3. The euro sign and é stay
  // the same in every mode.
  it.each([
    [0, 'A3'],
    [1, '9C'],
    [2, '23'],
    [3, '9E'],
    [4, 'A3'],
  ])('writes the pound sign of mode %i as %s', (poundMode, pound) => {
    expect(render({ Text: '£1€é' }, poundMode)).toBe(`${PLAIN} ${pound} 31 80 E9`);
  });

  it('sends an Arabic line that cannot be encoded without its code table and its text', () => {
    const onTextLeftOut = vi.fn();
    // The euro sign has two effects here: it suppresses the code table command, and it makes the
    // encoder throw. The error goes to the callback, the text becomes empty, and the line feed is
    // still sent so that the layout holds.
    expect(render({ CharacterCode: 37, Text: 'باب €', LineFeed: true }, 0, onTextLeftOut)).toBe(`${PLAIN} 0A`);
    expect(onTextLeftOut).toHaveBeenCalledOnce();
  });

  // Tabs and line breaks pass through. Replacement goes by whole code points, so the emoji becomes
  // one question mark, not two. In the barcode a zero byte ends the data, so one inside the text
  // would cut it short and let the rest be read as commands.
  it.each([
    ['text', { Text: '\x1Bp0\x7F”ě😀\t\r\n' }, `${PLAIN} 3F 70 30 3F 3F 3F 3F 09 0D 0A`],
    ['Arabic text', { CharacterCode: 37, Text: '\x1DV\0\n' }, `${ARABIC} 3F 56 3F 0A`],
    ['a barcode', { BarcodeHeight: 1, Text: '1\0\x1Bě' }, '1B 32 1B 61 00 1D 68 01 1D 48 00 1D 6B 04 31 3F 3F 3F 00'],
  ])('lets no character of %s become a command', (_, line, bytes) => {
    expect(render(line)).toBe(bytes);
  });
});
