import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { test as base } from '../../fixtures';
import { SignUpPages } from '../../pages/sign-up';

export const test = base.extend<{ signUp: SignUpPages; email: string }>({
  signUp: ({ page }, use) => use(new SignUpPages(page)),
  email: ({ backend }, use) => use(`Ann+Lee@${backend.companyId}.example`),
});

/** The password or the link with which the service's last mail to the address ends. */
export async function endOfLastMail(backend: TestCompany, to: string): Promise<string> {
  return /\S+$/.exec((await backend.serviceMails(to)).at(-1)?.Copy ?? '')?.[0] ?? '';
}

/** From the next page load on, gathers every line that enters the log, which itself keeps only the last ones. */
export async function watchLog(page: Page): Promise<string[]> {
  const lines: string[] = [];
  page.on('console', (message) => {
    if (message.type() === 'debug') lines.push(message.text());
  });
  await page.addInitScript(() => {
    const push = Array.prototype.push;
    Array.prototype.push = function (...entries: unknown[]) {
      if (typeof entries[0] === 'string' && /^[\d:]{8} (Log|Error) message/.test(entries[0])) console.debug(entries[0]);
      return push.apply(this, entries);
    };
  });
  return lines;
}
