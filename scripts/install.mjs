// Runs before any package is there, on whatever Node the machine has: plain JavaScript only.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const STAMP = 'node_modules/.installed-lock';
const lock = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');

if (!existsSync(STAMP) || readFileSync(STAMP, 'utf8') !== lock) {
  console.log('Installing packages...');
  const npm = [process.env.npm_execpath, 'ci', '--include=dev', '--loglevel=error'];
  const { status } = spawnSync(process.env.npm_node_execpath ?? process.execPath, npm, { stdio: 'inherit' });
  if (status !== 0) process.exit(1);
  writeFileSync(STAMP, lock);
}
