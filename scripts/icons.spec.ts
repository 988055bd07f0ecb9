/*
 * Collects the icon names written in the interface's templates, code and JSON, and fails with
 * those that the icon font lacks.
 */
import { globSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

const IN_ELEMENT = /<mat-icon(?![^>]*svgIcon)[^>]*>([^<]*)<\/mat-icon>/g;
const PLACES = {
  html: [IN_ELEMENT, /\s(?!svg)\w*icon="(\w+)"/gi, /\[\w*icon\]="([^"]*'[^"]*)"/gi],
  ts: [IN_ELEMENT, /\b\w*icon: ('\w+')/gi],
  json: [/"ICON": ("\w+")/g],
};

/** A place holds one name, or an expression with names in quotes. What is compared in it is no name. */
function namesIn(place: string): string[] {
  if (/^\s*\w+\s*$/.test(place)) return [place.trim()];
  // Comparisons go first: `state === 'paid' ? 'done' : 'close'` gives "done" and "close", but not
  // "paid".
  return [...place.replace(/=== '\w+'/g, '').matchAll(/['"](\w+)['"]/g)].map(([, name]) => name);
}

it('every icon is in the icon font', () => {
  const known = JSON.parse(readFileSync('node_modules/material-icons/_data/versions.json', 'utf8')) as object;
  const used = Object.entries(PLACES).flatMap(([type, patterns]) =>
    globSync(`app/src/www/**/*.${type}`)
      .filter((file) => !file.endsWith('.spec.ts'))
      .flatMap((file) => {
        const text = readFileSync(file, 'utf8');
        return patterns.flatMap((pattern) => [...text.matchAll(pattern)].flatMap(([, place]) => namesIn(place)));
      }),
  );
  const names = new Set(used);
  // Guards the patterns themselves: if they stopped matching, the check below would pass on an
  // empty list.
  expect(names.size).toBeGreaterThan(150);
  expect([...names].filter((name) => !(name in known))).toEqual([]);
});
