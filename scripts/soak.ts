/*
 * Runs the soak journeys for the seeds and sales given on the command line, handing them over as
 * JSON in `SOAK_DAYS`.
 */
import { parseArgs } from 'node:util';
import { ensureChromium } from './chromium';
import { run } from './run';

const { values } = parseArgs({
  options: { seeds: { type: 'string', default: '1' }, sales: { type: 'string', default: '300' } },
});
/**
 * `--seeds 1,2 --sales 50` makes two days of 50 sales each, with seeds 1 and 2.
 */
const days = values.seeds.split(',').map((seed) => ({ seed: Number(seed), sales: Number(values.sales), isFull: true }));

if (days.some(({ seed, sales }) => !Number.isInteger(seed) || !Number.isInteger(sales))) {
  console.error('Usage: npm run soak -- --seeds 1,2,3 --sales 300');
  process.exit(1);
}
ensureChromium();
process.env.SOAK_DAYS = JSON.stringify(days);
if (!(await run('playwright test e2e/soak'))) process.exit(1);
