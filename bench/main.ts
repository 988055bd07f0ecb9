/*
 * Runs the benchmark from the command line. It checks the options, makes sure of the browser and
 * the build, then plays the scenes on the demo store and, unless `--demo` is given, on the large
 * one. The readings of both go to `report`, whose table is printed and, with `--record`, written
 * to the performance page.
 */
import { cpus, loadavg, totalmem } from 'node:os';
import { parseArgs } from 'node:util';
import { ensureChromium } from '../scripts/chromium';
import { ensureLocalBuild } from '../scripts/local-build';
import { Counter } from './counter';
import { recordRun } from './last-run';
import { type Readings, report } from './rows';
import { bookingWeek } from './scenes/booking-week';
import { calendar } from './scenes/calendar';
import { cart } from './scenes/cart';
import { customers, firstStart } from './scenes/first-start';
import { history } from './scenes/history';
import { itemImport } from './scenes/item-import';
import { kiosk } from './scenes/kiosk';
import { payLink } from './scenes/pay-link';
import { productivity } from './scenes/productivity';
import { rebuild } from './scenes/rebuild';
import { reload } from './scenes/reload';
import { reports } from './scenes/reports';
import { sales } from './scenes/sales';
import { search, SEARCH_PAUSE_MS } from './scenes/search';
import { turns } from './scenes/turns';
import { ensureStore, type StoreSize } from './stores';

/**
 * `earlier` holds what the scenes before it have measured on the same store.
 */
type Scene = (counter: Counter, earlier: Readings) => Promise<Readings>;

/**
 * Scenes run in this order, whatever the order on the command line. `customers` builds on the
 * readings of `firstStart`, so it comes first.
 */
const SCENES: Record<string, Scene> = {
  customers,
  rebuild,
  reload,
  turns,
  payLink,
  bookingWeek,
  cart,
  search,
  sales,
  calendar,
  history,
  reports,
  productivity,
  kiosk,
  itemImport,
};

const { values: options, positionals: chosen } = parseArgs({
  options: {
    check: { type: 'boolean' },
    demo: { type: 'boolean' },
    profile: { type: 'boolean' },
    record: { type: 'boolean' },
  },
  allowPositionals: true,
});

async function measure(size: StoreSize): Promise<Readings> {
  const scenes = Object.entries(SCENES).filter(([name]) => !chosen.length || chosen.includes(name));
  const counter = await Counter.open(await ensureStore(size));
  const readings: Readings = {};
  try {
    // `firstStart` is played even when only other scenes are chosen, because it logs the device
    // in.
    for (const [name, scene] of [['start', firstStart] as const, ...scenes]) {
      const startedAt = Date.now();
      const play = () => scene(counter, readings);
      // Merged after each scene, so that the next one sees the result, and a later reading
      // replaces an earlier one of the same name: `customers` puts its list of three starts in
      // place of the single `newDevice`.
      Object.assign(readings, await (options.profile ? counter.profile(name, play) : play()));
      console.log(`${size} store, ${name}: ${Math.round((Date.now() - startedAt) / 1000)} s`);
    }
  } finally {
    // Also after a failed scene, since closing stops the back-end and deletes the run's folder.
    await counter.close();
  }
  return readings;
}

const load = () => loadavg()[0].toFixed(1);

const unknown = chosen.filter((name) => !(name in SCENES));
if (unknown.length) {
  console.error(`There is no scene "${unknown[0]}". Choose from: ${Object.keys(SCENES).join(', ')}.`);
  process.exit(1);
}
// `recordRun` replaces the whole table, so a partial run would lose the rows that it did not
// measure.
if (options.record && (chosen.length || options.demo || options.profile)) {
  console.error('Only a whole run can be recorded: leave out the scenes, --demo and --profile.');
  process.exit(1);
}
ensureChromium();
if (!(await ensureLocalBuild())) process.exit(1);

const loadAtStart = load();
/**
 * With `--demo` the large readings are empty, so no goal is judged and `missed` stays empty.
 */
const { table, missed } = report(await measure('demo'), options.demo ? {} : await measure('large'));
/**
 * The second `load()` is called here, after the last scene, and `loadAtStart` was taken before the
 * first.
 */
const conditions = `${cpus().length} × ${cpus()[0].model}, ${Math.round(totalmem() / 2 ** 30)} GiB. Load average ${loadAtStart} at the start, ${load()} at the end.
${missed.length ? `Goals missed: ${missed.length}.` : 'No goal is missed.'}`;
console.log(`
${table}

Not counted: the finder's pause of ${SEARCH_PAUSE_MS} ms after the last key.
${conditions}`);
if (options.record) recordRun(table, conditions);
// Sets only the exit status, and lets the process end by itself.
if (options.check && missed.length) process.exitCode = 1;
