import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import { run } from './run';

export const LOCAL_BUILD = 'dist/local';
const STAMP = 'dist/local.sources';
const SOURCES = ['app/src/www/**/*', 'app/settings.json', 'angular.json', 'package{,-lock}.json', 'tsconfig.base.json'];

function hashSources(): string {
  const hash = createHash('sha256');
  for (const file of globSync(SOURCES, { exclude: ['**/*.spec.ts', '**/testing'] }).sort()) {
    if (statSync(file).isFile()) hash.update(file).update(readFileSync(file));
  }
  return hash.digest('hex');
}

/** The local back-end sends a browser the ".br" file in place of the one beside it. */
async function compressScripts(): Promise<void> {
  const compress = promisify(brotliCompress);
  const files = globSync(`${LOCAL_BUILD}/*.{js,css}`);
  await Promise.all(files.map(async (file) => writeFile(`${file}.br`, await compress(await readFile(file)))));
}

/** Builds the optimised interface with the local stand-ins, unless its sources are as they were last time. */
export async function ensureLocalBuild(): Promise<boolean> {
  const sources = hashSources();
  const isCurrent =
    existsSync(`${LOCAL_BUILD}/index.html`) && existsSync(STAMP) && readFileSync(STAMP, 'utf8') === sources;
  if (isCurrent) return true;

  if (!(await run('ng build --configuration release,local'))) return false;
  await compressScripts();
  writeFileSync(STAMP, sources);
  return true;
}
