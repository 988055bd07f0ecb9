import iconv from 'iconv-lite';

// Letters are ISO-8859-6 bytes; what they turn into are the glyphs of the printer's code table 37 (PC864).
const CHARSET = 'iso-8859-6';
const SPACE = 32;
const BLANKS = new Set([SPACE, 13, 10]);
const ALEF = { letter: 199, afterJoining: 168 };
const HEH = { letter: 231, middle: 244 };
const TAIL = 159;
const NEEDS_TAIL = new Set([188, 189, 190, 235]);
const JOINS_NEXT = new Set([
  198, 200, 202, 203, 204, 205, 206, 211, 212, 213, 214, 215, 216, 217, 218, 225, 226, 227, 228, 229, 230, 231, 234,
  236, 244, 247,
]);
const FINAL_FORMS: Partial<Record<number, [joined: number, alone?: number]>> = {
  200: [169], // beh
  202: [170], // teh
  203: [171], // theh
  204: [173], // jeem
  205: [174], // hah
  206: [175], // khah
  211: [188], // seen
  212: [189], // sheen
  217: [197, 223], // ain
  218: [237, 238], // ghain
  225: [186], // feh
  226: [248], // qaf
  227: [252], // kaf
  228: [251], // lam
  229: [239], // meem
  230: [242], // noon
  231: [181], // heh
  234: [245, 233], // yeh
};

const isSticky = (byte: number) => JOINS_NEXT.has(byte);
const isUnComplete = (byte: number) => NEEDS_TAIL.has(byte);
const isRightToLeft = (byte: number) => byte === SPACE || byte >= 128;
const convertToMiddle = (byte: number) => (byte === HEH.letter ? HEH.middle : byte);
const convertSpecial = (byte: number) => (byte === ALEF.letter ? ALEF.afterJoining : byte);

function convertToLast(byte: number, isJoined: boolean): number {
  const [joined, alone = joined] = FINAL_FORMS[byte] ?? [byte];
  return isJoined ? joined : alone;
}

/** The converter writes a substitute for what it lacks, so only the way back shows a loss. */
function toLetters(text: string): number[] {
  const bytes = iconv.encode(text, CHARSET);
  if (text.includes('\uFFFD') || iconv.decode(bytes, CHARSET) !== text) {
    throw new Error('The text holds a character that ISO-8859-6 does not have.');
  }
  return [...bytes];
}

function shape(letters: number[]): number[] {
  const glyphs: number[] = [];
  letters.forEach((letter, index) => {
    const isJoined = index > 0 && isSticky(glyphs[index - 1]);
    const endsWord = index === letters.length - 1 || BLANKS.has(letters[index + 1]);
    let glyph = letter;
    if (endsWord) glyph = convertToLast(letter, isJoined);
    else if (index > 0) glyph = convertToMiddle(letter);
    glyphs.push(isJoined && index >= 2 ? convertSpecial(glyph) : glyph);
  });
  return glyphs.flatMap((glyph) => (isUnComplete(glyph) ? [glyph, TAIL] : [glyph]));
}

function reverseRightToLeftRuns(glyphs: number[]): number[] {
  const runs: number[][] = [];
  for (const glyph of glyphs) {
    const run = runs.at(-1);
    if (run && isRightToLeft(run[0]) === isRightToLeft(glyph)) run.push(glyph);
    else runs.push([glyph]);
  }
  return runs.flatMap((run) => (isRightToLeft(run[0]) ? run.reverse() : run));
}

/** A receipt printer knows neither shaping nor direction: it prints one glyph for each byte, left to right. */
export const arabicEncoder = {
  encodeStr: (text: string): number[] => reverseRightToLeftRuns(shape(toLetters(text))),
};
