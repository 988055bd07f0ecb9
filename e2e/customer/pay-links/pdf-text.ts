/*
 * Reads the text back out of a printed PDF, so that a test can search it. The file is cut into
 * numbered objects, each font name is tied to its table from glyph to character, and the drawing
 * streams are then walked in file order, translating glyphs by the font chosen last.
 */
import { inflateSync } from 'node:zlib';

const OBJECT = /(\d+) 0 obj\s(.*?)endobj/gs;
const STREAM = /stream\r?\n(.*?)\r?\nendstream/s;
const MAPPED = /<([\dA-F]+)> (?:<([\dA-F]+)> )?<([\dA-F]+)>/gi;
/** A font that is chosen, or glyphs that are drawn. */
const STEP = /\/(F\d+) [\d.]+ Tf|<([\dA-F]+)>|(T[dm*]|ET)\b/gi;

/**
 * The tables store big-endian UTF-16 and Node reads little-endian, hence the swap: `0041` becomes
 * "A".
 */
const unicode = (hex: string) => Buffer.from(hex, 'hex').swap16().toString('utf16le');

/** The texts of a PDF that Chromium has printed, without blanks, since it places many words by their position. */
export function pdfText(pdf: Buffer): string {
  const objects = new Map([...pdf.toString('latin1').matchAll(OBJECT)].map(([, id, body]) => [id, body]));
  const streamOf = (body = '') => {
    const [, data] = STREAM.exec(body) ?? [];
    if (data === undefined) return '';
    return body.includes('/FlateDecode') ? inflateSync(Buffer.from(data, 'latin1')).toString('latin1') : data;
  };

  const fonts = new Map<string, Map<number, string>>();
  for (const [, name, id] of [...objects.values()].join('\n').matchAll(/\/(F\d+) (\d+) 0 R/g)) {
    const [, map] = /\/ToUnicode (\d+) 0 R/.exec(objects.get(id) ?? '') ?? [];
    fonts.set(name, charactersOf(streamOf(objects.get(map))));
  }

  let font: Map<number, string> | undefined;
  let text = '';
  for (const body of objects.values()) {
    // Embedded font files and images are passed over, judged by the dictionary before the stream.
    if (/\/(Length1|Subtype \/(?!Form))/.test(body.split('stream')[0])) continue;
    const content = streamOf(body);
    if (!content.includes('BT')) continue;
    for (const [, name, glyphs] of content.matchAll(STEP)) {
      if (name) font = fonts.get(name);
      for (const glyph of glyphs?.match(/.{4}/g) ?? []) text += font?.get(parseInt(glyph, 16)) ?? '';
    }
  }
  return text.replace(/\s/g, '');
}

function charactersOf(map: string): Map<number, string> {
  const characters = new Map<number, string>();
  // A pair maps one glyph, so `last` falls back to `first`. A triple maps a run: `<0003> <0005>
  // <0041>` gives 3 "A", 4 "B" and 5 "C".
  for (const [, first, last = first, to] of map.matchAll(MAPPED)) {
    const start = parseInt(first, 16);
    for (let glyph = start; glyph <= parseInt(last, 16); glyph++) {
      const offset = glyph - start;
      const text = unicode(to);
      characters.set(glyph, offset ? String.fromCharCode(text.charCodeAt(0) + offset) : text);
    }
  }
  return characters;
}
