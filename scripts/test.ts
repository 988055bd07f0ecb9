import { parseArgs } from 'node:util';
import { ensureChromium } from './chromium';
import { run } from './run';

const { all } = parseArgs({ options: { all: { type: 'boolean' } } }).values;

/** The commands of a stage run side by side; the quick stages come first. */
const STAGES = [
  [
    'prettier --check --log-level warn .',
    'npm run -s lint:layers',
    'npm run -s typecheck:node',
    'npm run -s typecheck:www',
  ],
  ['npm run -s lint', 'knip --no-progress', 'vitest run', 'npm run -s build:local'],
  ['ng test', ...(all ? ['npm run -s check:release && npm run -s desktop:bundle'] : [])],
  [all ? 'playwright test' : 'playwright test --project=here --grep=@main'],
  // On a busy machine its times say nothing, but each of its scenes has to run.
  ...(all ? [['npm run -s bench -- --demo']] : []),
];

ensureChromium();
const times: string[] = [];
for (const commands of STAGES) {
  console.log(`\n> ${commands.join('\n> ')}\n`);
  const start = Date.now();
  const passed = await Promise.all(commands.map(run));
  times.push(`${Math.round((Date.now() - start) / 1000)} s`.padStart(6) + `  ${commands.join(', ')}`);
  const failed = commands.filter((_, index) => !passed[index]);
  if (failed.length > 0) {
    console.error(`\nFailed: ${failed.join(', ')}`);
    process.exitCode = 1;
    break;
  }
}
console.log(`\n${times.join('\n')}`);
