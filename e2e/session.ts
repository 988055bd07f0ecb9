import type { TestCompany } from '@backend/testing/controls-client';
import type { StaffRole } from '@backend/testing/controls-types';
import { LocalKey } from '@core/databases/local-key';
import type { Page } from '@playwright/test';
import { randomUUID } from 'node:crypto';

export interface SignInOptions {
  /** Who stands at the counter. Default the owner. */
  as?: StaffRole;
  /** A route below "/app/". Default the cart; "pin" stops at the pad. */
  at?: string;
  /** Default the first store. */
  storeId?: string;
  /** A register's name. Default the store's first. */
  register?: string;
  /** Default true. On a device that is not trusted, the offer to trust it comes up. */
  trusted?: boolean;
}

const TOKEN_LIFE_MS = 3_600_000;

/** Leaves in the browser what a log-in would, with a hand-over that takes the PIN page to the wanted page. */
export async function seedSession(page: Page, backend: TestCompany, options: SignInOptions): Promise<void> {
  const { as = 'owner', at = 'transact/cart', storeId = backend.storeId, register, trusted = true } = options;
  const { userId } = backend.users[as];
  const device = { DeviceId: randomUUID(), DeviceName: 'Front till', CompanyId: backend.companyId };
  const registerRow = register ? await backend.record('Registers', register, storeId) : undefined;
  const rows = [
    [LocalKey.Jwt, await backend.token({ UserId: userId, StoreId: storeId })],
    [LocalKey.TokenExpiry, String(Date.now() + TOKEN_LIFE_MS)],
    [LocalKey.Role, 'User'],
    [LocalKey.StoreId, storeId],
    [LocalKey.CompanyId, backend.companyId],
    [LocalKey.CurrentRegisterId, registerRow?.['RegisterId'] ?? ''],
    [LocalKey.TrustedDevice, trusted ? device : ''],
    [LocalKey.CurrentUserId, at === 'pin' ? '' : userId],
    [LocalKey.RedirectPath, at === 'pin' ? '' : `/app/${at}`],
  ].map(([Key, Value]) => ({ Key, Value }));

  // Any file of the origin gives access to its databases, without starting the application.
  await page.goto('/assets/images/teamviewerlogo.svg');
  await writeSession(page, rows);
}

export function setSessionValue(page: Page, Key: LocalKey, Value: unknown): Promise<void> {
  return writeSession(page, [{ Key, Value }]);
}

async function writeSession(page: Page, rows: object[]): Promise<void> {
  await page.evaluate(
    (rows) =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open('LocalDb');
        opening.onupgradeneeded = () => opening.result.createObjectStore('Local', { keyPath: 'Key' });
        opening.onerror = reject;
        opening.onsuccess = () => {
          const writing = opening.result.transaction('Local', 'readwrite');
          for (const row of rows) writing.objectStore('Local').put(row);
          writing.oncomplete = () => resolve(opening.result.close());
          writing.onabort = reject;
        };
      }),
    rows,
  );
}

/** Settles when the shell has cached the customers and asks for the order counters, the last step of its start. */
export async function localDataStart(page: Page): Promise<void> {
  await page.waitForRequest((request) => !!request.postData()?.includes('GetMaxTransactionIds'), { timeout: 60_000 });
  await page.getByRole('dialog', { name: 'Loading customers', includeHidden: true }).waitFor({ state: 'detached' });
}

export function sessionValue(page: Page, key: LocalKey): Promise<unknown> {
  return page.evaluate(
    (key) =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open('LocalDb');
        opening.onerror = reject;
        opening.onsuccess = () => {
          const reading = opening.result.transaction('Local').objectStore('Local').get(key);
          reading.onsuccess = () => resolve((reading.result as { Value?: unknown } | undefined)?.Value);
          opening.result.close();
        };
      }),
    key,
  );
}

/** Changes someone's membership of the first store: `{ TimeOutSecs: 5 }`. */
export async function changeStoreUser(
  backend: TestCompany,
  who: StaffRole,
  changes: Record<string, unknown>,
): Promise<void> {
  const members = await backend.records<{ UserId: string; StoreUserId: string }>('StoreUsers');
  const member = members.find(({ UserId }) => UserId === backend.users[who].userId);
  await backend.patch('StoreUsers', member?.StoreUserId ?? who, changes);
}
