import { escapeHtml } from '@core/utilities/escape-html';

/** HTML that is safe to insert as it stands. */
export class Markup {
  constructor(readonly html: string) {}
}

/** Text is escaped, `Markup` is kept, lists are joined and nothing gives nothing. */
export type MarkupPart = Markup | string | number | false | null | undefined | readonly MarkupPart[];

function render(part: MarkupPart): string {
  if (part instanceof Markup) return part.html;
  if (typeof part === 'string') return escapeHtml(part);
  if (typeof part === 'number') return String(part);
  return part ? part.map(render).join('') : '';
}

/** Builds HTML from a template literal, escaping everything that is not `Markup` itself. */
export function markup(literals: TemplateStringsArray, ...parts: MarkupPart[]): Markup {
  return new Markup(literals.map((literal, index) => literal + render(parts[index])).join(''));
}

export function splitLines(text: string): string[] {
  return text.split(/\r\n|\r|\n/);
}

/** The text escaped, with its line breaks as `<br>`. */
export function withBreaks(text: string | null | undefined): Markup {
  return new Markup(
    splitLines(text ?? '')
      .map(escapeHtml)
      .join('<br>'),
  );
}

/** One table row with a cell for each part. */
export function tableRow(cells: readonly MarkupPart[], className?: string): Markup {
  const content = cells.map((cell) => markup`<td>${cell}</td>`);
  return className ? markup`<tr class="${className}">${content}</tr>` : markup`<tr>${content}</tr>`;
}

export function table(className: string, rows: MarkupPart): Markup {
  return markup`<table class="${className}">${rows}</table>`;
}
