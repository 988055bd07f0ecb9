import { PrinterListener } from '@desktop/testing/printer-listener';
import { bundleLogOutPage } from '../../app/bundle';
import { test as base, expect } from '../fixtures';
import { ChromiumHost } from './chromium-host';

interface DesktopFixtures {
  /** The host of the running shell: its tray, updater, printer queues, opened links and message boxes. */
  desktop: ChromiumHost;
  /** A network printer. A template reaches it with `PrinterInterface` 2 and its `address` as `PrinterName`. */
  printer: PrinterListener;
}

/** Journeys in the desktop program: `page` is the main window of the real shell. Join others with `mergeTests`. */
export const test = base.extend<DesktopFixtures>({
  desktop: [
    async ({ context, page, server }, use, testInfo) => {
      // The desktop package holds the log-out page beside the interface; the local build does not.
      await bundleLogOutPage(testInfo.outputDir);
      for (const name of ['reset.html', 'reset.js']) {
        await context.route(`${server.url}/${name}`, (route) => route.fulfill({ path: testInfo.outputPath(name) }));
      }
      await use(await ChromiumHost.start(page, `${server.url}/`));
    },
    { auto: true },
  ],

  // eslint-disable-next-line no-empty-pattern -- Playwright reads a fixture's needs from this pattern.
  printer: async ({}, use) => {
    const printer = await PrinterListener.start();
    await use(printer);
    await printer.switchOff();
  },
});

export { expect };
