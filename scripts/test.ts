import { ensureChromium } from './chromium';
import { run } from './run';

/** The commands of a stage run side by side; the quick stages come first. */
const STAGES = [
  [
    'prettier --check --log-level warn .',
    'npm run -s lint:layers',
    'npm run -s typecheck:node',
    'npm run -s typecheck:www',
  ],
  ['npm run -s lint', 'knip --no-progress', 'vitest run', 'npm run -s build:local'],
  ['ng test', 'npm run -s check:release && npm run -s desktop:bundle'],
  ['playwright test'],
];

ensureChromium();
for (const commands of STAGES) {
  console.log(`\n> ${commands.join('\n> ')}\n`);
  const passed = await Promise.all(commands.map(run));
  const failed = commands.filter((_, index) => !passed[index]);
  if (failed.length > 0) {
    console.error(`\nFailed: ${failed.join(', ')}`);
    process.exit(1);
  }
}
