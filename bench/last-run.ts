import { readFileSync, writeFileSync } from 'node:fs';

const PAGE = 'docs/performance.md';
const LAST_RUN = /(?<=\n## The last run\n)[^#]*\|\n/;

/** Replaces the whole table: among rows of several days nobody would see what one day has made slower. */
export function recordRun(table: string, conditions: string): void {
  const date = new Date().toLocaleDateString('en-GB', { dateStyle: 'long' });
  const page = readFileSync(PAGE, 'utf8');
  if (!LAST_RUN.test(page)) throw new Error(`${PAGE} has no table of the last run`);
  writeFileSync(
    PAGE,
    page.replace(LAST_RUN, () => `\n${date}. ${conditions}\n\n${table}\n`),
  );
}
