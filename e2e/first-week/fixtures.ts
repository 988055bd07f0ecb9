import type { BrowserContextOptions, Page } from '@playwright/test';
import { type BackendProcess, spawnBackend } from '../../scripts/backend-process';
import { LOCAL_BUILD } from '../../scripts/local-build';
import { expect, test as base } from '../fixtures';

/** Reads the mails as somebody does who has run `npm start`: they are printed. */
class Outbox {
  constructor(private readonly backend: BackendProcess) {}

  /** Waits for a mail to the address that has such a text, and gives the newest one's. */
  async find(to: string, text: RegExp): Promise<string> {
    const newest = () =>
      this.backend
        .printed()
        .split(/\n\n(?=To )/)
        .filter((mail) => mail.startsWith(`To ${to}:`))
        .map((mail) => text.exec(mail)?.[0] ?? '')
        .findLast(Boolean) ?? '';
    await expect.poll(newest, `${String(text)} in a mail to ${to}`).not.toBe('');
    return newest();
  }
}

interface FirstWeekFixtures {
  /** A back-end that knows no company and has no test controls. */
  service: BackendProcess;
  outbox: Outbox;
  /** Gives somebody a browser of their own. */
  browserOf: (options?: BrowserContextOptions) => Promise<Page>;
}

export const test = base.extend<FirstWeekFixtures>({
  // eslint-disable-next-line no-empty-pattern -- Playwright reads a fixture's needs from this pattern.
  service: async ({}, use) => {
    const service = await spawnBackend({ STATIC_DIR: LOCAL_BUILD, TEST_CONTROLS: '0' });
    await use(service);
    await service.stop();
  },

  outbox: ({ service }, use) => use(new Outbox(service)),

  browserOf: async ({ browser, service }, use) => {
    const problems: string[] = [];
    await use(async (options) => {
      const context = await browser.newContext({ baseURL: service.url, ...options });
      context.on('weberror', (event) => problems.push(event.error().stack ?? event.error().message));
      context.on('response', (reply) => {
        if (reply.status() >= 400)
          problems.push(`${reply.status()} ${reply.url()} ${reply.request().postData() ?? ''}`);
      });
      return context.newPage();
    });
    expect(problems, 'errors in the pages and refused calls').toEqual([]);
  },
});

export { expect };
