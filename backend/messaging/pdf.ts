const LINES_PER_PAGE = 48;
const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' };

/** By these the ready-made pages tell their styles what to hide. No such element holds another of its own name. */
const HIDDEN = [
  'data-if="[^"1-9]*"',
  'data-unless="[^"]*[1-9][^"]*"',
  'data-sum="[^"]*-[^"]*"',
  'data-text="({[^"]*)?"',
  'class="(pay of-sale|subitemseparator)"',
];

/** A PDF document with the words of an HTML page. The layout is not kept: there is no browser here. */
export function pdfOfPage(html: string): Buffer {
  const lines = linesOf(html);
  const pages = Array.from({ length: Math.ceil(lines.length / LINES_PER_PAGE) || 1 }, (_, index) =>
    lines.slice(index * LINES_PER_PAGE, (index + 1) * LINES_PER_PAGE),
  );
  // Objects are numbered from 1: the catalogue, the list of pages and the font, then two for each page.
  const pageNumber = (index: number) => 4 + index * 2;
  return assemble([
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${pageNumber(index)} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((page, index) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Resources << /Font << /F1 3 0 R >> >> /Contents ${pageNumber(index) + 1} 0 R >>`,
      textStream(page),
    ]),
  ]);
}

function withoutHidden(html: string): string {
  const otherKind = html.includes('class="shop Quote"') ? 'of-sale' : 'of-quote';
  const marks = [...HIDDEN, `class="[^"]*${otherKind}[^"]*"`].join('|');
  return html.replace(new RegExp(`<(\\w+)( [^>]*)? (${marks})[^]*?</\\1>`, 'g'), '');
}

function linesOf(html: string): string[] {
  return withoutHidden(html.replace(/<style[^]*?<\/style>/gi, ''))
    .replace(/<(br|\/p|\/div|\/tr|\/li|\/h\d)[^>]*>/gi, '\n')
    .replace(/<[^>]*>/g, ' ')
    .replace(/&([#\w]+);/g, (entity, name: string) => ENTITIES[name] ?? entity)
    .split('\n')
    .flatMap((line) => line.replace(/\s+/g, ' ').match(/\S.{0,89}(?= |$)|\S{90}/g) ?? []);
}

function textStream(lines: string[]): string {
  const literal = (line: string) => `(${line.replace(/[^ -ÿ]/g, '?').replace(/[\\()]/g, '\\$&')}) '`;
  const content = `BT /F1 11 Tf 15 TL 56 800 Td\n${lines.map(literal).join('\n')}\nET`;
  return `<< /Length ${content.length} >>\nstream\n${content}\nendstream`;
}

function assemble(objects: string[]): Buffer {
  let file = '%PDF-1.4\n';
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  objects.forEach((body, index) => {
    table += `${String(file.length).padStart(10, '0')} 00000 n \n`;
    file += `${index + 1} 0 obj\n${body}\nendobj\n`;
  });
  const trailer = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return Buffer.from(file + table + trailer, 'latin1');
}
