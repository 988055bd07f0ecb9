/*
 * Builds two sample receipts as JSON text and holds the functions that read such text back. The
 * print receipt has raw line breaks inside its strings, which must be replaced before it can be
 * parsed. The terminal receipt packs each line into a query string, which is parsed a second time
 * after the JSON.
 */
import { parseJson, isJson } from '@core/utilities/json';
import type { PrintLine } from '@model/templates/print-line';

/**
 * Defaults for every line. They are spread before a line's own attributes, so the latter win: a
 * centred line ends with Alignment 1.
 */
const PLAIN = {
  FontWidth: 0,
  FontHeight: 0,
  Alignment: 0,
  CharacterCode: 0,
  BarcodeHeight: 0,
  HdriPosition: 0,
  ImageKeyCode: 0,
  LineFeed: true,
  CutLine: false,
};
const CENTRED = { Alignment: 1 };
const LARGE = { FontWidth: 10, FontHeight: 1, ...CENTRED };
const BARCODE = { BarcodeHeight: 40, HdriPosition: 2, ...CENTRED };
const BLANK: [string] = [''];

/**
 * The texts use \r\n, \r and \n, so that each kind of break is tried. The attributes name only
 * what differs from the defaults.
 */
const RECEIPT: [text: string, attributes?: Partial<PrintLine>][] = [
  ['', { ImageKeyCode: 32, ...LARGE }],
  ['1041 1042', { FontWidth: 20, FontHeight: 2 }],
  ['Tax invoice', LARGE],
  ['Hello Sam, thank you for coming in.'],
  ['Sample Cleaners\r\n1 High Street\r\nSampleton'],
  ['Monday to Friday 8 to 6\rSaturday 9 to 1'],
  BLANK,
  ['1 x Coat              £12.00\n2 x Shirt              £7.00'],
  ['Pieces                     3'],
  ['Price                 £19.00'],
  ['Discount               £1.90'],
  ['$ £ €', { FontWidth: 10 }],
  ['Total due             £17.10'],
  BLANK,
  ['Please check your garments when you collect them, and tell us at once if anything is not as it should be.'],
  ['Saturday 22 July 2023'],
  ['الشروط والأحكام\nيرجى الاحتفاظ بهذا الإيصال', { CharacterCode: 37 }],
  BLANK,
  ['Card receipt', CENTRED],
  ['Thank you', CENTRED],
  ['1041', BARCODE],
  ['1042', BARCODE],
  ['Customer copy', CENTRED],
  ['I agree to the terms above. Signature:'],
  ...Array.from({ length: 6 }, () => BLANK),
  ['', { CutLine: true }],
];

/** As templates were once stored: JSON in which the texts hold real line breaks. */
export const SAMPLE_RECEIPT = JSON.stringify(RECEIPT.map(([Text, attributes]) => ({ Text, ...PLAIN, ...attributes })))
  .replaceAll('\\r', '\r')
  .replaceAll('\\n', '\n');

/**
 * JSON allows no raw line break inside a string, so the breaks become tags before parsing. The
 * pattern takes \r\n as one, giving one tag instead of two. It runs over the whole text, so the
 * JSON must not be spread over several lines.
 */
export function prepareForWebPrint(receipt: string): PrintLine[] {
  const lines = parseJson<PrintLine[]>(receipt.replace(/\r\n?|\n/g, '<br>')) ?? [];
  // A string pattern replaces only the first match: "Tax invoice" becomes "Tax&nbsp;invoice", and
  // any later spaces stay plain. The lines changed here were just parsed, so a second call starts
  // afresh.
  return lines.map((line) => Object.assign(line, { Text: line.Text.replace(' ', '&nbsp;') }));
}

const FILLER: [string] = ['filler'];
const BOLD_KEYS = ['header1', 'header2', 'merchantTitle', 'totalAmount', 'approved'];
const TERMINAL_LINES: [key: string, name?: string, value?: string][] = [
  ['header1'],
  ['header2'],
  ['merchantTitle', 'MERCHANT COPY'],
  FILLER,
  ['txdate', 'Date', '22/07/2023'],
  ['txtime', 'Time', '10:15:30'],
  FILLER,
  ['pan', 'Card', '**** 0000'],
  ['panSeq', 'PAN seq.', '01'],
  ['preferredName', 'Pref. name', 'Test card'],
  ['cardType', 'Card type', 'test'],
  ['paymentMethod', 'Payment method', 'test'],
  ['paymentMethodVariant', 'Payment variant', 'test'],
  ['posEntryMode', 'Entry mode', 'Contactless chip'],
  FILLER,
  ['aid', 'AID', 'A000000000'],
  ['mid', 'MID', '1000'],
  ['tid', 'TID', 'T-1'],
  ['ptid', 'PTID', '2000'],
  FILLER,
  ['authCode', 'Auth. code', '123456'],
  ['txRef', 'Tender', 'T1041'],
  ['mref', 'Reference', '1041'],
  FILLER,
  ['txtype', 'Type', 'GOODS_SERVICES'],
  ['totalAmount', 'TOTAL', '$ 17.10'],
  FILLER,
  ['approved', 'APPROVED'],
  FILLER,
];

/**
 * URLSearchParams does the escaping: the total becomes key=totalAmount&name=TOTAL&value=%24+17.10.
 * A missing name or value is left out of the query, and a key that is not bold adds no style
 * property.
 */
export const SAMPLE_TERMINAL_RECEIPT = JSON.stringify(
  TERMINAL_LINES.map(([key, name, value]) => ({
    ...(BOLD_KEYS.includes(key) && { CharacterStyle: 'Bold' }),
    EndOfLineFlag: true,
    Text: String(new URLSearchParams({ key, ...(name && { name }), ...(value && { value }) })),
  })),
);

export function readTerminalReceipt(receipt: string) {
  // Text that is not JSON gives no lines. decodeURI leaves escapes of reserved characters alone,
  // so %24 is still there for URLSearchParams to turn into a dollar sign. It throws on a malformed
  // escape.
  const lines = (isJson(receipt) && parseJson<{ Text: string }[]>(decodeURI(receipt))) || [];
  const fields = lines
    .map(({ Text }) => new URLSearchParams(Text))
    .map((query) => ({ key: query.get('key'), value: query.get('value'), name: query.get('name') }));
  // Both lists have the same order and length, so a field can be matched to its line by index.
  return { lines, fields };
}
