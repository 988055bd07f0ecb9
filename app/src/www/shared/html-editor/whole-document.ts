/** The editor works on a body only, so whatever stands around it is kept aside. */
export interface SplitDocument {
  head: string;
  body: string;
  foot: string;
}

export function splitDocument(html: string): SplitDocument {
  const opening = /<body\b(?:"[^"]*"|'[^']*'|[^'">])*>/i.exec(html);
  if (!opening) return { head: '', body: html, foot: '' };
  const start = opening.index + opening[0].length;
  const closing = html.slice(start).search(/<\/body\s*>/i);
  const end = closing < 0 ? html.length : start + closing;
  return { head: html.slice(0, start), body: html.slice(start, end), foot: html.slice(end) };
}

/** The rules of the head's style elements. */
export function stylesOf(head: string): string {
  const styles = new DOMParser().parseFromString(head, 'text/html').querySelectorAll('style');
  return Array.from(styles, (style) => style.textContent).join('\n');
}
