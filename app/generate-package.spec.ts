/*
 * Runs the generator as a child process on copies in a temporary folder, so exit codes, output and
 * written files are tested without touching the real ones.
 */
import { spawnSync } from 'node:child_process';
import { appendFileSync, cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';

const FILES = [
  'generate-package.ts',
  'desktop-brands.ts',
  'settings.json',
  'package.template.json',
  'main.template.ts',
];

let root: string;
const path = (name: string) => join(root, 'app', name);
const read = (name: string) => readFileSync(path(name), 'utf8');
/**
 * The child inherits the working directory, from which Node resolves tsx; the temporary folder has
 * no packages of its own.
 */
const generate = (...args: string[]) =>
  spawnSync(process.execPath, ['--import', 'tsx', path('generate-package.ts'), ...args], { encoding: 'utf8' });

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'stamping-'));
  mkdirSync(path('src'), { recursive: true });
  // Makes Node treat the copied scripts as ES modules.
  appendFileSync(join(root, 'package.json'), '{"type":"module"}');
  for (const name of FILES) cpSync(join(import.meta.dirname, name), path(name));
});

afterEach(() => rmSync(root, { recursive: true }));

it.each([
  [['KEMRITH'], 'Kemrith'],
  [[], 'Quillora'],
])('stamps both files for %j', (args, appName) => {
  // A placeholder without a value must survive the stamping, which the last expectation checks.
  appendFileSync(path('main.template.ts'), '// {{unknown}}');

  expect(generate(...args).stdout).toBe(
    `✅ Generated package.json for brand "${appName}"\n✅ Generated main.ts for brand "${appName}"\n`,
  );
  expect(JSON.parse(read('package.json'))).toMatchObject({ productName: appName, build: { appId: appName } });
  expect(read('src/main.ts')).toContain(`appName: '${appName}'`);
  expect((read('package.json') + read('src/main.ts')).match(/{{\w+}}/g)).toEqual(['{{unknown}}']);
});

it('exits with 1 for an unknown brand, an unwritable output and an unreadable template', () => {
  const failure = (brand: string) => {
    const { status, stderr } = generate(brand);
    return `${status} ${stderr}`;
  };

  expect(failure('Ploventa')).toBe('1 ❌ Unknown brand: "ploventa". Valid options are: quillora, vendaro, kemrith\n');
  // Without src the package description is still written and only main.ts fails. Removing the
  // template afterwards makes the run stop earlier, at reading, although src is still missing.
  rmSync(path('src'), { recursive: true });
  expect(failure('vendaro')).toContain(`1 ❌ Failed to write ${path('src/main.ts')}`);
  rmSync(path('main.template.ts'));
  expect(failure('vendaro')).toContain(`1 ❌ Failed to read ${path('main.template.ts')}`);
});
