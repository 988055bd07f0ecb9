import { Utilities } from '@core/utilities/utilities';
import { Markup, markup, withBreaks } from '@model/tags/markup';
import type { PrintLine } from '@model/templates/print-line';
import type { PrintTemplate } from '@model/templates/print-template';
import { PrinterType } from '@model/templates/printer-type';

const ALIGNMENTS = ['left', 'center', 'right'];
const FONT_SIZE_PX = 14;

function content({ Text, BarcodeHeight }: PrintLine): Markup {
  if (BarcodeHeight) return new Markup(Utilities.getBarcodes(Text));
  // Columns are made of blanks, so none may collapse.
  return new Markup(withBreaks(Text).html.replaceAll(' ', '&nbsp;'));
}

function block(line: PrintLine): Markup {
  const style = [
    `text-align:${ALIGNMENTS[line.Alignment] ?? 'left'}`,
    `font-size:${FONT_SIZE_PX * (line.FontWidth / 10 + 1)}px`,
    ...(line.Underline ? ['text-decoration:underline'] : []),
  ];
  return markup`<div style="${style.join(';')}">${content(line)}</div>`;
}

export function printDocument(lines: PrintLine[], template: PrintTemplate): string {
  const paperWidth = template.PrinterType === PrinterType.Star_Thermal ? '92mm' : '110mm';
  return markup`<!doctype html>
<html>
  <head>
    <meta charset="utf-8">
    <title>Print</title>
    <style>
      body { font-family: sans-serif; margin: 0; padding: 20px; }
      @page { size: ${paperWidth} auto; margin: 0; }
      @media print {
        body { padding: 0; }
        #print-section { width: ${paperWidth}; max-width: 100%; font-family: monospace; }
      }
    </style>
  </head>
  <body><div id="print-section">${lines.map(block)}</div></body>
</html>`.html;
}

/** Lays the lines out in a new window, which prints once its barcodes have loaded and then closes. */
export function printWeb(lines: PrintLine[], template: PrintTemplate): void {
  const printWindow = window.open('', '_blank', 'width=600');
  if (!printWindow) return;

  printWindow.document.write(printDocument(lines, template));
  printWindow.addEventListener('load', () => {
    printWindow.print();
    printWindow.close();
  });
  printWindow.document.close();
}
