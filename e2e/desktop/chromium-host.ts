import type { WindowOptions } from '@desktop/host/shell-host';
import { Shell } from '@desktop/shell';
import { RecordingHost } from '@desktop/testing/recording-host';
import type { RecordingWindow } from '@desktop/testing/recording-window';
import type { Page } from '@playwright/test';
import { ChromiumWindow } from './chromium-window';

const BRAND = { appName: 'Vendaro', appNameLower: 'vendaro', domain: 'app.vendaro.example' };

/** The test host: the real shell runs on it, and its windows are Chromium pages. */
export class ChromiumHost extends RecordingHost {
  private constructor(
    private readonly mainPage: Page,
    pagesUrl: string,
  ) {
    super(pagesUrl);
  }

  /** Starts the shell with `page` as its main window, and waits until that has loaded. */
  static async start(page: Page, pagesUrl: string): Promise<ChromiumHost> {
    const host = new ChromiumHost(page, pagesUrl);
    new Shell(host, BRAND).start();
    host.raise('ready');
    await host.settled();
    return host;
  }

  /** Waits until the windows have done all that the shell has asked so far. */
  async settled(): Promise<void> {
    const pages = this.createdWindows.filter((window) => window instanceof ChromiumWindow);
    await Promise.all(pages.map((window) => window.settled()));
  }

  protected override makeWindow(options: WindowOptions): RecordingWindow {
    const onlyListsPrinters = options.framed === false;
    if (onlyListsPrinters) return super.makeWindow(options);

    const isMain = this.createdWindows.length === 0;
    const page = isMain ? Promise.resolve(this.mainPage) : this.mainPage.context().newPage();
    return new ChromiumWindow(this, options, page);
  }
}
