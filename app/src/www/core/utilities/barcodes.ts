import { getHost } from './addresses';
import { escapeHtml } from './escape-html';

/** What a CODE39 barcode can hold, as the pattern of a field. Small letters are printed as capitals. */
export const BARCODE_TEXT = String.raw`[0-9A-Za-z $%+.\/\-]*`;

/** Code 39 barcodes for a comma-separated list. A table with inline styles, because it also goes into e-mails. */
export function getBarcodes(values: string | null | undefined): string {
  const codes = (values ?? '')
    .split(',')
    .map((value) => value.trim().toUpperCase())
    .filter(Boolean);
  if (!codes.length) return '';
  return (
    '<table class="barcode" role="presentation" cellpadding="0" cellspacing="0" border="0" style="display:inline-table">' +
    `${codes.map(barcodeRows).join('')}</table>`
  );
}

function barcodeRows(code: string): string {
  const source = escapeHtml(`${getHost()}/api/ext/code39?value=${encodeURIComponent(code)}`);
  const text = escapeHtml(code);
  return (
    `<tr><td align="center"><img src="${source}" alt="${text}" width="250" style="width:250px;max-height:50px"></td></tr>` +
    `<tr><td align="center" style="font-family:Arial,Helvetica,sans-serif;font-size:18px;color:#000;padding-top:4px">${text}</td></tr>` +
    '<tr><td height="20" style="height:20px"></td></tr>'
  );
}
