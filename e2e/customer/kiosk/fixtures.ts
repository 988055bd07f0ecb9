/*
 * Extends the shared test with a kiosk page object and a single call that signs in and starts the
 * kiosk, for a company that has a kiosk and card methods. The store keeps its kiosk settings as
 * one JSON string in its Stores record, so a change reads the whole string, merges in memory and
 * writes it back. The remaining helpers look up template IDs and read codes out of the test
 * outbox.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { expect, test as base } from '../../fixtures';
import { KioskPage } from '../../pages/kiosk';

export const ALICE_PHONE = '0491570006';

export const test = base.extend<{ kiosk: KioskPage; startKiosk: () => Promise<void> }>({
  company: { kiosk: true, cardMethods: true },

  kiosk: ({ page }, use) => use(new KioskPage(page)),

  startKiosk: ({ kiosk, signIn }, use) =>
    use(async () => {
      await signIn({ at: 'tools/kiosk' });
      await kiosk.start();
    }),
});

export { expect };

export interface StoredSettings extends Record<string, unknown> {
  pages: { pageId: string }[];
  customerFields: Record<string, unknown>[];
  checkInSettings: object;
  collectionSettings: object;
}

export async function storedSettings(backend: TestCompany): Promise<StoredSettings> {
  const store = await backend.record<{ KioskSettingsJson?: string }>('Stores', backend.storeId);
  return JSON.parse(store.KioskSettingsJson ?? '{}') as StoredSettings;
}

/** The two functions' own settings are laid over the stored ones; anything else is replaced. */
export async function changeSettings(backend: TestCompany, changes: Partial<StoredSettings>): Promise<void> {
  const stored = await storedSettings(backend);
  // Either nested object may be missing on both sides, since spreading undefined adds nothing.
  const KioskSettingsJson = JSON.stringify({
    ...stored,
    ...changes,
    checkInSettings: { ...stored.checkInSettings, ...changes.checkInSettings },
    collectionSettings: { ...stored.collectionSettings, ...changes.collectionSettings },
  });
  await backend.patch('Stores', backend.storeId, { KioskSettingsJson });
}

export async function templateId(backend: TestCompany, kind: 'Print' | 'Email' | 'TextMessage', name: string) {
  return (await backend.record<Record<string, string>>(`${kind}Templates`, name))[`${kind}TemplateId`];
}

/** The code in the first message of its kind. */
export async function sentCode(backend: TestCompany, kind: 'texts' | 'emails'): Promise<string> {
  // An empty outbox or a text without six digits gives '' instead of an exception, so the poll
  // below goes on until a code has arrived.
  const read = async () => /code is (\d{6})/.exec(String((await backend.outbox())[kind].at(0)?.['Copy']))?.[1] ?? '';
  await expect.poll(read).not.toBe('');
  return read();
}
