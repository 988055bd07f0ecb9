import { type BrowserContext, type CDPSession, chromium, type Page } from '@playwright/test';
import { buildSync } from 'esbuild';
import { copyFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { pressDeliberately } from '../e2e/deliberate-presses';
import { PinPad } from '../e2e/pages/pin-pad';
import { Shell } from '../e2e/pages/shell';
import { Till } from '../e2e/pages/till';
import { type BackendProcess, spawnBackend } from '../scripts/backend-process';
import { chromiumLaunchOptions } from '../scripts/chromium';
import { LOCAL_BUILD } from '../scripts/local-build';
import { DATA_FOLDER, type GeneratedStore } from './stores';

const QUIET_MS = 700;

/** A till on a copy of a generated store: a back-end of its own, and a new browser profile on the disk. */
export class Counter {
  readonly shell: Shell;
  readonly till: Till;
  readonly #errors: Error[] = [];

  private constructor(
    readonly store: GeneratedStore,
    readonly folder: string,
    readonly backend: BackendProcess,
    readonly context: BrowserContext,
    readonly page: Page,
    readonly devTools: CDPSession,
  ) {
    this.shell = new Shell(page);
    this.till = new Till(page);
    page.on('pageerror', (error) => this.#errors.push(error));
  }

  static async open(store: GeneratedStore): Promise<Counter> {
    const folder = mkdtempSync(`${DATA_FOLDER}/run-`);
    copyFileSync(store.dataFile, `${folder}/store.sqlite`);
    const backend = await spawnBackend({
      DATA_FILE: `${folder}/store.sqlite`,
      STATIC_DIR: LOCAL_BUILD,
      TEST_CONTROLS: '0',
    });
    // An ordinary test context keeps IndexedDB in memory, which would flatter every write.
    const context = await chromium.launchPersistentContext(`${folder}/profile`, {
      ...chromiumLaunchOptions(),
      baseURL: backend.url,
      viewport: { width: 1280, height: 800 },
    });
    pressDeliberately(context, { types: false });
    await context.addInitScript(pageScript('probe'));
    const [page] = context.pages();
    return new Counter(store, folder, backend, context, page, await context.newCDPSession(page));
  }

  async close(): Promise<void> {
    await this.context.close();
    await this.backend.stop();
    rmSync(this.folder, { recursive: true });
    if (this.#errors.length) throw new AggregateError(this.#errors, 'Errors in the page');
  }

  /** From wherever the till is, to an empty cart. */
  async unlock(): Promise<void> {
    const pad = new PinPad(this.page);
    if (await pad.root.isVisible()) await pad.enter(this.store.users.owner.pin);
    else await this.shell.goTo('transact/cart');
    await this.till.grid.tile('Shirt').waitFor();
    await this.quiet();
  }

  /** From the PIN pad to a shirt in the cart. Gives the time since the navigation at which its line was painted. */
  firstLine(): Promise<number> {
    return this.page.evaluate((pin) => window.probe.firstLine(pin, 'Shirt'), this.store.users.owner.pin);
  }

  async cancelSale(): Promise<void> {
    await this.till.cart.saleMenu('Cancel');
    await this.page.getByText('The cart is empty').waitFor();
    await this.quiet();
  }

  /** The time from the event that `act` raises until the element has appeared, or shows another text, on screen. */
  async time(act: () => Promise<unknown>, until: string, event = 'click'): Promise<number> {
    await this.page.evaluate(([event, until]) => window.probe.startLap(event, until), [event, until]);
    await act();
    return this.page.evaluate(() => window.probe.lap());
  }

  /** Clicks from within the page, which is quick enough for hundreds of sales. */
  press(selector: string, text: string): Promise<void> {
    return this.page.evaluate(([selector, text]) => window.probe.press(selector, text), [selector, text]);
  }

  quiet(): Promise<void> {
    return this.page.evaluate((forMs) => window.probe.quiet(forMs), QUIET_MS);
  }

  longestFreeze(since: number): Promise<number> {
    return this.page.evaluate((since) => window.probe.longestFreeze(since), since);
  }

  async heapSize(): Promise<number> {
    await this.quiet();
    await this.devTools.send('HeapProfiler.collectGarbage');
    const { usedSize, embedderHeapUsedSize } = await this.devTools.send('Runtime.getHeapUsage');
    return usedSize + embedderHeapUsedSize;
  }

  /** Leaves a CPU profile of the work, which Chromium's developer tools open. */
  async profile<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
    await this.devTools.send('Profiler.enable');
    await this.devTools.send('Profiler.start');
    const result = await work();
    const { profile } = await this.devTools.send('Profiler.stop');
    writeFileSync(`${DATA_FOLDER}/${this.store.size}-${name}.cpuprofile`, JSON.stringify(profile));
    return result;
  }
}

export function pageScript(name: string): string {
  const entryPoints = [`${import.meta.dirname}/page/${name}.ts`];
  return buildSync({ entryPoints, bundle: true, write: false }).outputFiles[0].text;
}
