import { readFileSync, rmSync } from 'node:fs';
import type { Metafile } from 'esbuild';
import { run } from './run';

const RELEASES = ['web', 'desktop', 'mobile'];
const ADAPTERS = 'app/src/www/integrations/';
const STAND_INS = `${ADAPTERS}local/`;

/** The source files whose code ended up in the built files, from the bundler's own account of each. */
function shippedSources(release: string): string[] {
  const account = `dist/${release}/browser-stats.json`;
  const { outputs } = JSON.parse(readFileSync(account, 'utf8')) as Metafile;
  rmSync(account);
  return Object.values(outputs).flatMap((output) => Object.keys(output.inputs));
}

// Nothing that can approve a payment by itself may ship.
for (const release of RELEASES) {
  if (!(await run(`npm run -s build:${release} -- --stats-json --no-progress`))) process.exit(1);

  const sources = shippedSources(release);
  const standIns = sources.filter((source) => source.startsWith(STAND_INS));
  if (standIns.length > 0) throw new Error(`The ${release} build contains stand-ins: ${standIns.join(', ')}`);
  if (!sources.some((source) => source.startsWith(ADAPTERS))) throw new Error(`The ${release} build has no adapters.`);
  console.log(`The ${release} build contains no stand-in.`);
}
