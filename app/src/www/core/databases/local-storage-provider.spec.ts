/*
 * Checks the stored session keys through the provider's own streams: what emptying and deleting
 * leave behind, what a new token overwrites, and when a token counts as missing. Tokens are built
 * here with only a readable payload, since the provider decodes the claims and does not check the
 * signature.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { LocalKey } from './local-key';
import { LocalStorageProvider } from './local-storage-provider';
import { SESSION_DATABASE } from './schemas';

const keys = () => TestBed.inject(LocalStorageProvider);
const read = (key: LocalKey) => firstValueFrom(keys().getItem(key));
const write = (key: LocalKey, value: unknown) => firstValueFrom(keys().setItem(key, value));

function tokenOf(claims: object): string {
  // btoa takes only characters up to 255, so the claims are turned into UTF-8 bytes first; the
  // next line changes to the URL alphabet that tokens use.
  const payload = btoa(String.fromCharCode(...new TextEncoder().encode(JSON.stringify(claims))));
  return `header.${payload.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')}.signature`;
}

beforeEach(() => TestBed.inject(SESSION_DATABASE).Local.clear());

it('does nothing until it is subscribed; removing empties a key and deleting deletes it', async () => {
  await write(LocalKey.Culture, 'en-AU');
  // Not subscribed, so the value must still be there.
  keys().removeItem(LocalKey.Culture);
  expect(await read(LocalKey.Culture)).toBe('en-AU');
  await firstValueFrom(keys().removeItem(LocalKey.Culture));
  expect(await read(LocalKey.Culture)).toBe('');
  await firstValueFrom(keys().deleteItem(LocalKey.Culture));
  expect(await read(LocalKey.Culture)).toBeUndefined();
});

it('keeps the store and company when a new token names none', async () => {
  await keys().refreshJWT(tokenOf({ ExpiryMins: 5, Role: 'Owner', StoreId: 's', CompanyId: 'c' }));
  // The accent takes two bytes, and '???>>>' encodes to 'Pz8/Pj4+', so both replaced characters
  // have to be decoded correctly.
  expect(await keys().refreshJWT(tokenOf({ ExpiryMins: 60, Role: 'Gérant ???>>>' }))).toBe(true);

  expect(await Promise.all([LocalKey.StoreId, LocalKey.CompanyId, LocalKey.Role].map(read))).toEqual([
    's',
    'c',
    'Gérant ???>>>',
  ]);
  expect((Number(await read(LocalKey.TokenExpiry)) - Date.now()) / 60_000).toBeCloseTo(60, 0);
});

// With -1 the expiry lies a minute in the past. Only a device trusted by the token's own company
// outlasts that; otherwise the stored expiry is emptied as well.
it.each([
  { ExpiryMins: 5, device: '', isMissing: false },
  { ExpiryMins: -1, device: '', isMissing: true },
  { ExpiryMins: -1, device: { CompanyId: 'ours' }, isMissing: false },
  { ExpiryMins: -1, device: { CompanyId: 'theirs' }, isMissing: true },
])(
  'with $ExpiryMins minutes left on device $device, missing is $isMissing',
  async ({ ExpiryMins, device, isMissing }) => {
    await keys().refreshJWT(tokenOf({ ExpiryMins, StoreId: 's', CompanyId: 'ours' }));
    await write(LocalKey.TrustedDevice, device);

    expect(await firstValueFrom(keys().isJwtTokenMissing())).toBe(isMissing);
    expect((await read(LocalKey.TokenExpiry)) === '').toBe(isMissing);
  },
);

it('has no usable token when the keys cannot be read', async () => {
  await keys().refreshJWT(tokenOf({ ExpiryMins: 5 }));
  // A failing read must come out as a missing token, not as an error in the stream.
  vi.spyOn(TestBed.inject(SESSION_DATABASE).Local, 'get').mockRejectedValue(new Error('Disk'));
  expect(await firstValueFrom(keys().isJwtTokenMissing())).toBe(true);
});
