import { SyncStatus } from '@core/storage/sync-status';
import { type BrowserContext, chromium, type Page } from '@playwright/test';
import { join } from 'node:path';
import { chromiumLaunchOptions } from '../../scripts/chromium';
import { pressDeliberately } from '../deliberate-presses';
import { localRows } from '../local-rows';
import { waitUntilApplicationIsKept } from '../service-worker';
import { localDataStart, seedSession } from '../session';
import type { BackOffice } from './back-office';
import type { Daybook } from './daybook';
import { watchScreens } from './screen';
import { type TerminalRequest, TillWindow } from './till-window';

/** An action that takes longer is given up, and the cashier looks at the screen again. */
const ACTION_PATIENCE_MS = 10_000;

/** One register's computer: a browser of its own, with its profile on disk. */
export class Register {
  readonly windows: TillWindow[];
  #context!: BrowserContext;
  #isOffline = false;

  constructor(
    readonly name: string,
    windowCount: number,
    private readonly office: BackOffice,
    private readonly book: Daybook,
    private readonly folder: string,
  ) {
    const interrupted: TerminalRequest[] = [];
    this.windows = Array.from({ length: windowCount }, (_, i) => new TillWindow(`${name} ${i + 1}`, book, interrupted));
  }

  /** The first start, which leaves the application on the device. */
  async install(): Promise<void> {
    await this.#launch();
    const [first, ...others] = this.windows;
    first.page.setDefaultNavigationTimeout(120_000);
    await seedSession(first.page, this.office.company, { register: this.name, at: 'pin' });
    await Promise.all([localDataStart(first.page), first.load()]);
    await waitUntilApplicationIsKept(first.page);
    for (const window of others) await window.load();
  }

  async setOffline(isOffline: boolean): Promise<void> {
    this.#isOffline = isOffline;
    await this.#context.setOffline(isOffline);
  }

  /** As a power cut would: nothing gets the chance to finish. */
  async killAndRestart(): Promise<void> {
    const session = await this.#context.browser()?.newBrowserCDPSession();
    const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
    const browser = processInfo.find(({ type }) => type === 'browser');
    if (!browser) throw new Error("The browser's process was not found.");
    const closed = this.#context.waitForEvent('close', { timeout: 120_000 });
    process.kill(browser.id, 'SIGKILL');
    await closed;
    for (const window of this.windows) window.noteDeath();

    await this.#launch();
    await Promise.all(this.windows.map((window) => window.load()));
  }

  rows(database: string, table: string) {
    return localRows(this.windows[0].page, database, table);
  }

  async queuedSales(): Promise<number> {
    const rows = await this.rows(this.office.company.storeId, 'Transactions');
    return rows.filter((row) => row['SyncStatus'] === SyncStatus.Sync).length;
  }

  async close(): Promise<void> {
    await this.#context?.close();
  }

  async #launch(): Promise<void> {
    const context = await chromium.launchPersistentContext(join(this.folder, this.name), {
      ...chromiumLaunchOptions(),
      baseURL: this.office.url,
      serviceWorkers: 'allow',
      offline: this.#isOffline,
    });
    this.#context = context;
    context.setDefaultTimeout(ACTION_PATIENCE_MS);
    context.on('weberror', (event) => this.book.pageErrors.push(event.error().stack ?? event.error().message));
    pressDeliberately(context);
    await context.addCookies([this.office.company.cookie]);
    await watchScreens(context, (page, seen) => this.windows.find((own) => own.page === page)?.noteSighting(seen));
    for (const [index, window] of this.windows.entries()) {
      window.show(context.pages().at(index) ?? (await openWindow(context)));
    }
  }
}

/** `newPage` would open a tab, and the tab behind it is hardly drawn any more. */
async function openWindow(context: BrowserContext): Promise<Page> {
  const session = await context.browser()?.newBrowserCDPSession();
  const opened = context.waitForEvent('page', { timeout: 120_000 });
  await session?.send('Target.createTarget', { url: 'about:blank', newWindow: true });
  return opened;
}
