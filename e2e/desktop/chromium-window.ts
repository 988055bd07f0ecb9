import type { DesktopNotice } from '@core/desktop/desktop-channel';
import type { WindowOptions } from '@desktop/host/shell-host';
import { RecordingWindow } from '@desktop/testing/recording-window';
import type { Page, Request, Route } from '@playwright/test';
import { buildSync } from 'esbuild';
import { join } from 'node:path';
import type { ChromiumHost } from './chromium-host';
import { NOTICE_EVENT, OPEN_WINDOW, SHELL_URL } from './test-channel';

const [{ text: PAGE_SCRIPT }] = buildSync({
  entryPoints: [join(import.meta.dirname, 'page-script.ts')],
  bundle: true,
  write: false,
}).outputFiles;

/** A window of the shell as a Chromium page. The shell never waits for a command, so they queue up here. */
export class ChromiumWindow extends RecordingWindow {
  #queue: Promise<Page>;

  constructor(
    private readonly host: ChromiumHost,
    options: WindowOptions,
    page: Promise<Page>,
  ) {
    super(options, host.listPrinters);
    this.#queue = page;
    this.#enqueue((opened) => this.#connect(opened));
  }

  /** The page, once all that the shell has asked of it is done. */
  async settled(): Promise<Page> {
    const queue = this.#queue;
    const page = await queue;
    return queue === this.#queue ? page : this.settled();
  }

  override load(address: string) {
    super.load(address);
    this.#enqueue((page) => page.goto(address).then(() => this.finishLoad?.()));
  }

  override reload() {
    super.reload();
    // A till that loses its log-in also loads its page anew by itself, and the one load breaks off the other.
    this.#enqueue((page) => page.reload().catch(() => page.waitForLoadState()));
  }

  override notify(notice: DesktopNotice) {
    super.notify(notice);
    this.#enqueue((page) =>
      page.evaluate(([type, detail]) => dispatchEvent(new CustomEvent(type, { detail })), [NOTICE_EVENT, notice]),
    );
  }

  override close() {
    super.close();
    this.#enqueue((page) => page.close());
  }

  #enqueue(command: (page: Page) => Promise<unknown>): void {
    this.#queue = this.#queue.then(async (page) => {
      try {
        await command(page);
      } catch (error) {
        // The shell's timers may outlive the page, or the whole test.
        if (!page.isClosed()) throw error;
      }
      return page;
    });
  }

  async #connect(page: Page): Promise<void> {
    await page.route(
      ({ href }) => !href.startsWith(this.host.pagesUrl),
      // A browser stays where it is when a navigation is answered with no content.
      (route, request) => (this.#isRefused(request) ? route.fulfill({ status: 204 }) : route.fallback()),
    );
    if (!this.options.bridged) return;
    await page.route(`${SHELL_URL}**`, (route) => this.#answer(route));
    await page.addInitScript(PAGE_SCRIPT);
  }

  #isRefused(request: Request): boolean {
    return request.isNavigationRequest() && !request.frame().parentFrame() && !this.mayNavigate?.(request.url());
  }

  async #answer(route: Route): Promise<void> {
    const request = route.request();
    const { message } = request.postDataJSON() as { message: unknown };
    const sender = { address: request.frame().url(), isTopFrame: !request.frame().parentFrame() };
    const reply = request.url().startsWith(SHELL_URL + OPEN_WINDOW)
      ? this.requestWindow?.(String(message))
      : await this.host.answer?.(message, sender);
    await route.fulfill({ body: JSON.stringify(reply ?? null), headers: { 'Access-Control-Allow-Origin': '*' } });
  }
}
