import { rowWithAmount, wordWrap } from '@core/utilities/fixed-width';
import { Utilities } from '@core/utilities/utilities';
import { Markup, markup, splitLines, withBreaks } from '@model/tags/markup';
import type { PrintLine } from '@model/templates/print-line';
import type { PrintTemplate } from '@model/templates/print-template';
import { PrinterType } from '@model/templates/printer-type';

const ALIGNMENTS = ['left', 'center', 'right'];
const FONT_SIZE_PX = 14;
/** A character's width in a monospace font, as a share of its height, and a hair more. */
const CHARACTER_SHARE = 0.605;
/** Labels for impact printers are laid out for as many, whatever their template says. */
const FEWEST_COLUMNS = 33;
/** Firefox, when it prints without asking, still reads the pictures from the window. Until that closes, it takes every scan. */
const CLOSES_AFTER_MS = 200;

/** The blanks before an amount reckon with a printer, which cuts a text wherever a row is full. */
const AMOUNT = / {2,}(\S*\d\S*)$/;

/** Breaks between words, and lays an amount out anew at the end of the last row. */
function inRows(text: string, columns: number): Markup {
  const rows = splitLines(text).map((row) => {
    if (row.length <= columns) return row;
    const [blanksAndAmount = '', amount] = AMOUNT.exec(row) ?? [];
    const words = wordWrap(row.slice(0, row.length - blanksAndAmount.length), columns).trimEnd();
    return amount ? rowWithAmount(words, amount, columns) : words;
  });
  return withBreaks(rows.join('\n'));
}

function block(line: PrintLine, columns: number): Markup {
  const size = line.FontWidth / 10 + 1;
  const style = [
    `text-align:${ALIGNMENTS[line.Alignment] ?? 'left'}`,
    `font-size:${size}em`,
    ...(line.Underline ? ['text-decoration:underline'] : []),
  ];
  const content = line.BarcodeHeight
    ? new Markup(Utilities.getBarcodes(line.Text))
    : inRows(line.Text, Math.floor(columns / size));
  return markup`<div style="${style.join(';')}">${content}</div>`;
}

/** The page is as many characters wide as the printer's, which are smaller on narrow paper, and a pixel more for rounding. */
export function printDocument(lines: PrintLine[], template: PrintTemplate): string {
  const columns = Math.max(template.LineWidth, FEWEST_COLUMNS);
  const paperWidth = template.PrinterType === PrinterType.Star_Thermal ? '92mm' : '110mm';
  return markup`<!doctype html>
<html>
  <head>
    <meta charset="utf-8">
    <title>Print</title>
    <style>
      body { font-family: sans-serif; margin: 0; padding: 20px; }
      @page { size: ${paperWidth} auto; margin: 0; }
      #print-section > div { font-size: ${FONT_SIZE_PX}px; white-space: pre-wrap; overflow-wrap: anywhere; }
      img { max-width: 100%; }
      @media print {
        body { padding: 0; }
        #print-section { container-type: inline-size; width: ${paperWidth}; max-width: 100%; font-family: monospace; }
        #print-section > div { width: calc(${columns}ch + 1px); font-size: min(${FONT_SIZE_PX}px, ${100 / columns / CHARACTER_SHARE}cqi); }
      }
    </style>
  </head>
  <body><div id="print-section"><div>${lines.map((line) => block(line, columns))}</div></div></body>
</html>`.html;
}

/** Lays the lines out in a window, which prints once its barcodes have loaded and then closes, unless it `stays`. */
export function printWeb(printWindow: Window, lines: PrintLine[], template: PrintTemplate, stays: boolean): void {
  printWindow.document.write(printDocument(lines, template));
  printWindow.addEventListener('load', () => {
    printWindow.print();
    if (!stays) setTimeout(() => printWindow.close(), CLOSES_AFTER_MS);
  });
  printWindow.document.close();
}
