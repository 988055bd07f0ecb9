import { arabicEncoder } from './arabic-encoder';
import type { JobLine } from './job-line';

const ESC = 0x1b;
const GS = 0x1d;
const LINE_FEED = 0x0a;
const QUESTION_MARK = 0x3f;

const DEFAULT_SPACING = [ESC, 0x32];
const RESET = [ESC, 0x40];
const INITIALISE = [...RESET, ...DEFAULT_SPACING, ESC, 0x33, 23];
const FULL_CUT = [GS, 0x56, 0];
const PARTIAL_CUT = [ESC, 0x6d];
const NARROW_BARS = [GS, 0x77, 2];
const CODE39 = [GS, 0x6b, 4];
const LONGEST_WIDE_BARCODE = 9;

/** Connector pin 2, 20 ms on and 20 ms off. */
export const DRAWER_PULSE = Uint8Array.of(ESC, 0x70, 0x30, 10, 10);

export interface RenderOptions {
  poundMode: number;
  onTextLeftOut: (error: unknown) => void;
}

const when = (condition: boolean | number, bytes: number[]) => (condition ? bytes : []);

const getPoundByteCode = (poundMode: number) => [0xa3, 0x9c, 0x23, 0x9e][poundMode] ?? 0xa3;

function getSpecialCharacterMap(poundMode: number): Partial<Record<string, number>> {
  return { '£': getPoundByteCode(poundMode), '€': 0x80 };
}

/** Names and notes come from outside: no character of theirs may reach the printer as a command. */
function withoutControlCodes(text: string): string {
  return text.replace(/[^\t\n\r -~\u0080-\u{10FFFF}]/gu, '?');
}

function latinText(text: string, poundMode: number): number[] {
  const special = getSpecialCharacterMap(poundMode);
  return Array.from(withoutControlCodes(text), (character) => {
    const code = character.charCodeAt(0);
    return special[character] ?? (code > 0xff ? QUESTION_MARK : code);
  });
}

function arabicText(text: string, { onTextLeftOut }: RenderOptions): number[] {
  try {
    return arabicEncoder.encodeStr(withoutControlCodes(text));
  } catch (error) {
    onTextLeftOut(error);
    return [];
  }
}

/** Each half of the byte holds a multiplier minus one; widths are kept in tens. */
function characterSize({ FontWidth, FontHeight }: JobLine): number {
  return 16 * Math.min(Math.trunc(FontWidth / 10), 7) + Math.min(FontHeight, 7);
}

const storedLogo = (key: number) => [GS, 0x28, 0x4c, 6, 0, 0x30, 0x45, key, key, 1, 1];

/** CODE39 has no small letters, and a printer leaves out a barcode with a character that it does not have. */
function barcode(line: JobLine): number[] {
  const data = latinText(line.Text.toUpperCase(), 0);
  return [
    [GS, 0x68, line.BarcodeHeight],
    when(data.length > LONGEST_WIDE_BARCODE, NARROW_BARS),
    [GS, 0x48, line.HdriPosition],
    [...CODE39, ...data, 0],
  ].flat();
}

function text(line: JobLine, options: RenderOptions): number[] {
  return [
    when(line.ImageKeyCode, storedLogo(line.ImageKeyCode)),
    [GS, 0x21, characterSize(line)],
    when(line.PrintMode, [ESC, 0x21, line.PrintMode]),
    [ESC, 0x4d, line.Font],
    [ESC, 0x52, line.CharacterSet],
    when(line.CharacterCode && !/[£€]/.test(line.Text), [ESC, 0x74, line.CharacterCode]),
    [ESC, 0x2d, line.Underline],
    line.CharacterCode ? arabicText(line.Text, options) : latinText(line.Text, options.poundMode),
    when(line.LineFeed, [LINE_FEED]),
  ].flat();
}

function renderLine(line: JobLine, options: RenderOptions): number[] {
  if (line.Init) return INITIALISE;
  if (line.CutLine) return FULL_CUT;
  if (line.PartialCut) return PARTIAL_CUT;
  if (line.ReverseFeed) return [ESC, 0x4b, line.ReverseFeed];
  return [
    line.LineSpacing ? [ESC, 0x33, line.LineSpacing] : DEFAULT_SPACING,
    [ESC, 0x61, line.Alignment],
    when(line.EmphasizedMode, [ESC, 0x45, line.EmphasizedMode]),
    line.BarcodeHeight ? barcode(line) : text(line, options),
  ].flat();
}

/**
 * The whole job as one run of bytes, so that a reset can never overtake the lines that follow it. Within a job a mode
 * lasts until a line changes it, but no job inherits what the one before has left.
 */
export function renderJob(lines: JobLine[], options: RenderOptions): Uint8Array {
  const beginsAnew = !lines.length || lines[0].Init;
  return Uint8Array.from([when(!beginsAnew, RESET), ...lines.map((line) => renderLine(line, options))].flat());
}
