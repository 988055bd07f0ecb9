import type { PrintLine } from '@model/templates/print-line';

/** The fields in which a print line differs from a new one. */
export type LineDraft = Partial<PrintLine>;

export const CUT: LineDraft = { CutLine: true };

/** Bars 40 dots high, with the readable text below them. */
export const BARCODE: LineDraft = { BarcodeHeight: 40, HdriPosition: 2 };

export function feed(lineFeeds: number): LineDraft {
  return { Text: '\n'.repeat(lineFeeds) };
}
