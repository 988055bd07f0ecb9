/** Unlike the platform's own, this gives "$&" and "$$" in the replacement no special meaning. */
export function replaceAll(text: string, search: string, replacement: string): string {
  return text.split(search).join(replacement);
}

const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;

/** For a name that a number follows: one that is written from right to left would draw the number to its other side. */
export function keptInPlace(name: string): string {
  return RIGHT_TO_LEFT.test(name) ? `\u2068${name}\u2069` : name;
}

/** The text cut into pieces of `size` characters; the last one may be shorter. */
export function chunk(text: string, size: number): string[] {
  if (size < 1) return [text];
  return Array.from({ length: Math.ceil(text.length / size) }, (_, index) =>
    text.slice(index * size, (index + 1) * size),
  );
}
