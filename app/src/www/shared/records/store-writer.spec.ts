/*
 * Saves the signed-in store through StoreWriter and checks the copies in the state, the culture in
 * use and the stored record. The page's side is played by a signal that holds the opened copy, and
 * successive saves go through that same signal.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, useCulture } from '@core/utilities/dates';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { afterEach, expect, it } from 'vitest';
import { StoreWriter } from './store-writer';

// The day.js locale is global, so the German one set below would leak into later tests.
afterEach(() => useCulture('en'));

it('brings both records of the signed-in store up to date, and neither when the save is refused', async () => {
  await signInTestSession({}, WIDGET_PROVIDERS);
  const [state, writer] = [TestBed.inject(StateProvider), TestBed.inject(StoreWriter)];
  // Taken before the saves, so the checks prove that these very objects were updated and not
  // replaced.
  const copies = writer.copiesOf(state.Store?.StoreId);
  const registers = state.Store?.Registers;
  const shown = signal(writer.open());
  shown().KioskSettings.timeoutSecs = 9;

  expect(await writer.save(shown)).toBe(true);
  expect(await writer.save(shown, { HeadingSquareLogoUrl: 'logo.png', Culture: 'de-DE' })).toBe(true);
  expect(await writer.save(shown, { Name: 'Mars', TimeZoneId: 'Mars/Olympus' })).toBe(false);

  const saved = { Name: 'Quay Street', HeadingSquareLogoUrl: 'logo.png', KioskSettings: { timeoutSecs: 9 } };
  expect(copies).toMatchObject([saved, saved]);
  // The same array as before: a save brings the store's own fields and leaves its lists alone.
  expect(state.Store?.Registers).toBe(registers);
  expect(dayjs.locale()).toBe('de-de');
});

it('keeps what another device has saved since this one started', async () => {
  const { backend } = await signInTestSession({}, WIDGET_PROVIDERS);
  const writer = TestBed.inject(StoreWriter);
  const shown = signal(writer.open());
  // Both fields change after the copy was opened. The name, not edited here, has to stay, while
  // the prefix edited on both sides ends as this device's 'QS'.
  await backend.patch('Stores', backend.storeId, { Name: 'Harbourside', TransactionsPrefix: 'HB' });

  await writer.save(shown, { TransactionsPrefix: 'QS' });
  expect(await backend.record('Stores', backend.storeId)).toMatchObject({
    Name: 'Harbourside',
    TransactionsPrefix: 'QS',
  });
});
