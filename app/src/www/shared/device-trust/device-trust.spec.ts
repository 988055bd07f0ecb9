/*
 * Starts two token renewals at once while the back-end's reply is held, and checks that the second
 * request leaves only after the first is answered.
 */
import { TestBed } from '@angular/core/testing';
import { AuthProvider } from '@core/session/auth-provider';
import { signInTestSession } from '@www/testing/test-session';
import { expect, it } from 'vitest';
import { DeviceTrust } from './device-trust';

it('renews the device’s token in turn, so that the one kept last is the back-end’s latest', async () => {
  const { backend } = await signInTestSession();
  // A renewal that finds the session ended returns without keeping its token.
  TestBed.inject(AuthProvider).IsLoggedIn = true;
  const trust = TestBed.inject(DeviceTrust);
  const device = { DeviceId: 'till', DeviceName: 'Front till', CompanyId: backend.companyId };
  const renewals = async () => (await backend.calls('JWT/GetNewRefreshToken')).length;

  await backend.hold({ path: 'JWT/GetNewRefreshToken' });
  const windows = [trust.generateNewRefreshToken(device), trust.generateNewRefreshToken(device)];
  await expect.poll(renewals).toBe(1);
  // The poll is content with the first request, so a second sent too early needs this time to show
  // up.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(await renewals(), 'the second window waits').toBe(1);
  await backend.release();
  await Promise.all(windows);
  expect(await renewals()).toBe(2);
});
