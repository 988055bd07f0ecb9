/*
 * Opens short links through a real router and checks where the visitor ends up. Both tables of
 * cases go through openLink, which stores a record in the test back-end, mounts the short-link
 * routes and navigates to the shortened id. One table expects a forward to the link's address, the
 * other a notice and an application that is no longer busy.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { setUpDevice } from '@www/testing/test-session';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { URL_ROUTES } from './url-routes';

const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();

/** Stores the link, if there is one, and opens it by its short id. */
async function openLink(link: object | undefined): Promise<string> {
  const { backend } = await setUpDevice();
  const UrlId = crypto.randomUUID();
  if (link) await backend.add('Urls', { UrlId, UrlAddress: 'signup/setup', ...link });

  const router = TestBed.inject(Router);
  // The router takes the first match, so the added route stands ahead of whatever the
  // configuration already holds.
  router.resetConfig([{ path: 'url/:id', children: URL_ROUTES }, ...router.config]);
  await RouterTestingHarness.create(`/url/${Utilities.shortenGuid(UrlId)}`);
  return UrlId;
}

it.each([
  [{}, ''],
  [{ Payload: 'a b', ExpiryDate: inMinutes(10) }, '/a%20b'],
])('forwards the link %j with its full id', async (link, payload) => {
  const urlId = await openLink(link);
  // The forward may still be under way when openLink returns, so the address is polled and not
  // read once.
  await expect.poll(() => TestBed.inject(Router).url).toBe(`/signup/setup/${urlId}${payload}`);
});

it.each([
  [{ ExpiryDate: inMinutes(-1) }, 'Sorry, this page is expired.'],
  [{ Enabled: false, ExpiryDate: inMinutes(10) }, 'Sorry, this page is expired.'],
  [undefined, 'This link could not be opened.'],
])('stays on the link %j and says why', async (link, notice) => {
  await openLink(link);
  await expect.element(page.getByRole('heading', { name: notice })).toBeVisible();
  expect(TestBed.inject(StateProvider).IsBusy).toBe(false);
});
