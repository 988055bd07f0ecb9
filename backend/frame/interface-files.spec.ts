/*
 * Serves a temporary folder of empty files through `serveInterface` and reads the cache header of
 * each answer, to see which files a browser may keep for good.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import fastify from 'fastify';
import { afterAll, expect, it } from 'vitest';
import { serveInterface } from './interface-files';

const folder = mkdtempSync(join(tmpdir(), 'interface-'));
afterAll(() => rmSync(folder, { recursive: true }));

it('lets a browser keep only the files that are named by their content', async () => {
  const hashed = ['main-SH4E2IIN.js', 'chunk--44o-mbn.js', 'media/roboto-latin-400-normal-LOX3CHMS.woff2'];
  // The last has a hashed name, but in a folder that the pattern does not cover.
  const others = ['index.html', 'first-paint.js', 'worker-basic.min.js', 'ngsw.json', 'assets/chunk-SH4E2IIN.js'];
  for (const file of [...hashed, 'chunk--44o-mbn.js.br', ...others]) {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), '');
  }
  const app = fastify();
  await serveInterface(app, folder);

  const headers = { accept: 'text/html', 'accept-encoding': 'br' };
  const kept = async (file: string) =>
    String((await app.inject({ url: `/${file}`, headers })).headers['cache-control']).includes('immutable');
  for (const file of hashed) expect(await kept(file), file).toBe(true);
  // The last three match no file and get the index page, which must never be kept, even under an
  // address that looks hashed.
  for (const file of [...others, '', 'sale', 'chunk-00000000.js']) expect(await kept(file), file).toBe(false);
});
