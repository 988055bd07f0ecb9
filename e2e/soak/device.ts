import { type BrowserContext, chromium, type Page, type ViewportSize } from '@playwright/test';
import { join } from 'node:path';
import { chromiumLaunchOptions } from '../../scripts/chromium';
import { pressDeliberately } from '../deliberate-presses';
import type { BackOffice } from './back-office';
import type { Daybook } from './daybook';
import type { DeviceWindow } from './device-window';
import { watchScreens } from './screen';

/** An action that takes longer is given up, and the person looks at the screen again. */
const ACTION_PATIENCE_MS = 10_000;

/** A register's computer or a customer's phone: a browser of its own, with its profile on disk. */
export class Device<Window extends DeviceWindow = DeviceWindow> {
  #context!: BrowserContext;
  #isOffline = false;

  constructor(
    readonly name: string,
    readonly windows: Window[],
    protected readonly office: BackOffice,
    private readonly book: Daybook,
    private readonly folder: string,
    private readonly viewport?: ViewportSize,
  ) {}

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

    await this.launch();
    await Promise.all(this.windows.map((window) => window.load()));
  }

  async close(): Promise<void> {
    await this.#context?.close();
  }

  async launch(): Promise<void> {
    const context = await chromium.launchPersistentContext(join(this.folder, this.name), {
      ...chromiumLaunchOptions(),
      ...(this.viewport && { viewport: this.viewport, hasTouch: true }),
      baseURL: this.office.url,
      reducedMotion: 'reduce',
      serviceWorkers: 'allow',
      offline: this.#isOffline,
    });
    this.#context = context;
    context.setDefaultTimeout(ACTION_PATIENCE_MS);
    context.setDefaultNavigationTimeout(ACTION_PATIENCE_MS);
    context.on('weberror', (event) => {
      const { stack, message } = event.error();
      this.book.write(this.name, `error: ${message}`);
      // The line was cut while a page was opened, which then says so.
      if (message.includes('dynamically imported module')) return;
      // What is thrown need not be an error, and then has no stack.
      this.book.pageErrors.push(stack || message || 'nothing');
    });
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
