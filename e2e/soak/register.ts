/*
 * Makes a device into a till: its windows share one browser profile, `install` seeds a session and
 * loads the first window before the others, and the row readers look into the browser's local
 * data.
 */
import { SyncStatus } from '@core/storage/sync-status';
import { localRows } from '../local-rows';
import { waitUntilApplicationIsKept } from '../service-worker';
import { localDataStart, seedSession } from '../session';
import type { BackOffice } from './back-office';
import type { Daybook } from './daybook';
import { Device } from './device';
import { type TerminalRequest, TillWindow } from './till-window';

export class Register extends Device<TillWindow> {
  constructor(name: string, windowCount: number, office: BackOffice, book: Daybook, folder: string) {
    // One array goes to every window. As `super` takes the windows, nothing up to that call may
    // use `this`.
    const interrupted: TerminalRequest[] = [];
    const windows = Array.from(
      { length: windowCount },
      (_, index) => new TillWindow(`${name} ${index + 1}`, book, interrupted),
    );
    super(name, windows, office, book, folder);
  }

  /** The first start, which leaves the application on the device. */
  async install(): Promise<void> {
    await this.launch();
    const [first, ...others] = this.windows;
    // Overrides the ten seconds that `launch` sets, for this page only.
    first.page.setDefaultNavigationTimeout(120_000);
    await seedSession(first.page, this.office.company, { register: this.name, at: 'pin' });
    // The wait is begun before the load, so that the start cannot be missed.
    await Promise.all([localDataStart(first.page), first.load()]);
    await waitUntilApplicationIsKept(first.page);
    for (const window of others) await window.load();
  }

  rows(database: string, table: string) {
    return localRows(this.windows[0].page, database, table);
  }

  async queuedSales(): Promise<number> {
    const rows = await this.rows(this.office.company.storeId, 'Transactions');
    return rows.filter((row) => row['SyncStatus'] === SyncStatus.Sync).length;
  }
}
