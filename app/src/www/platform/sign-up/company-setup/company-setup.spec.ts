/*
 * Drives the company set-up page in a browser against a test back-end. Each test opens the page
 * through `fillInForm`, which registers and confirms a fresh user and follows the kind of link
 * that carries the visitor record. The tests then cover the way through the texted code, the way
 * back out of it, a missing country, and failures of the set-up and of the log-in.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { Analytics } from '@www/integrations/analytics/analytics';
import { ConversionTracker } from '@www/integrations/conversions/conversion-tracker';
import { WIDGET_PROVIDERS } from '@www/testing/render';
import { setUpDevice } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { SIGNUP_ROUTES } from '../signup-routes';
import { CompanySetup } from './company-setup';

const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * `visitor` adds to the record in the link, and an empty `country` leaves the picker untouched.
 * The form is filled in but not sent.
 */
async function fillInForm(visitor: object = {}, { country = 'Australia (+61)' } = {}) {
  const analytics = { isAvailable: true, sendPageView: vi.fn() };
  // Rejects each time, so a test that gets through also shows that a failed tracker does not stop
  // the set-up.
  const tracker = { track: vi.fn(() => Promise.reject(new Error('Blocked'))) };
  const { backend } = await setUpDevice({}, [
    ...WIDGET_PROVIDERS,
    { provide: Analytics, useValue: analytics },
    { provide: ConversionTracker, useValue: tracker },
  ]);
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const Email = `ann@${backend.companyId}.example`;
  const { urlId } = await backend.call<{ urlId: string }>('POST', 'jwt/CreateUser', { Email });
  await backend.call('GET', `jwt/confirmCode?urlId=${urlId}&confirmationCode=${await backend.lastCode(Email)}`);

  const router = TestBed.inject(Router);
  // The router takes the first match, so the sign-up routes go in front of those already
  // configured.
  router.resetConfig([{ path: 'signup', children: SIGNUP_ROUTES }, ...router.config]);
  const payload = encodeURIComponent(JSON.stringify({ Email, ...visitor }));
  const harness = await RouterTestingHarness.create();
  const setup = await harness.navigateByUrl(`/signup/companysetup/user/${urlId}/${payload}`, CompanySetup);
  // A random number keeps the texted codes of different runs apart, since `lastCode` looks them up
  // by number.
  const number = `4${crypto.getRandomValues(new Uint32Array(1))[0]}`;
  await page.getByLabelText('Full name').fill('Ann Lee');
  await page.getByLabelText('Company name').fill('Pins');
  if (country) {
    await page.getByRole('combobox', { name: 'Country' }).click();
    await page.getByRole('option', { name: country }).first().click();
  }
  // Typed with a 0 in front, which `phoneOf` removes. The first test therefore expects `+61`
  // followed directly by `number`.
  await page.getByRole('textbox', { name: /number/ }).fill(`0${number}`);
  return { urlId, backend, analytics, tracker, router, setup, number };
}

it('sets the company up once the texted code is right, whatever becomes of the tracker', async () => {
  const { urlId, backend, analytics, tracker, router, setup, number } = await fillInForm();
  // Not awaited yet: the promise settles only when the dialog has closed and the set-up is over,
  // and the steps below bring that about.
  const done = setup.openTextMessageIdentification();
  await button('Get code').click();
  await expect.element(page.getByText(`Code has been sent to (+61 ${number})`)).toBeVisible();
  // Polled, as the text may reach the back-end a moment after the page says so.
  await expect.poll(() => backend.lastCode(`+61${number}`)).not.toBe('');

  const field = page.getByLabelText('Enter 6 digit code here');
  // Five characters keep the button disabled. The six of 'wrong!' enable it, so that wrong code
  // gets as far as the back-end.
  await field.fill('wrong');
  await expect.element(button('Confirm code')).toBeDisabled();
  await field.fill('wrong!');
  await button('Confirm code').click();
  await expect.element(page.getByText('Incorrect code. Please try again.')).toBeInTheDocument();
  // A wrong code must not create a company.
  expect(await backend.calls('jwt/setupNewCompany')).toEqual([]);

  await field.fill(await backend.lastCode(`+61${number}`));
  await button('Confirm code').click();
  await done;
  expect(router.url).toMatch(/^\/app/);
  expect(await firstValueFrom(TestBed.inject(LocalStorageProvider).getItem(LocalKey.RedirectPath))).toBe('/app/wizard');
  const log = TestBed.inject(ErrorQueueProvider).Logs.join();
  // The id and the code would let a reader of the log into the account, so neither may show up in
  // it.
  for (const secret of [urlId, await backend.lastCode(`+61${number}`)]) expect(log).not.toContain(secret);
  expect(tracker.track).toHaveBeenCalledOnce();
  expect(analytics.sendPageView).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ page_title: 'Company setup completed on web ', page_path: '/companysetupcompleted/web' }),
  );
});

// The country code '1' in the visitor record makes the page say "cell phone".
it('sends no text for "I have a code", and sets nothing up on "Back"', async () => {
  const { backend, setup } = await fillInForm({ CountryCode: '1' });
  const done = setup.openTextMessageIdentification();
  await expect.element(page.getByRole('heading', { name: 'Confirm your cell phone number' })).toBeVisible();
  await button('I have a code').click();
  await expect.element(page.getByLabelText('Enter 6 digit code here')).toBeVisible();
  await expect.element(page.getByText(/It might take up to a minute/)).not.toBeInTheDocument();
  await button('Back').click();
  await done;
  // Neither a text nor a set-up was requested. The calls that `fillInForm` makes itself are not in
  // this list.
  expect(await backend.calls('jwt/')).toEqual([]);
});

it('wants to know the country of the number', async () => {
  await fillInForm({}, { country: '' });
  // The terms are accepted and the other fields filled, so the missing country is what keeps the
  // button disabled.
  await page.getByRole('checkbox').click();
  await expect.element(page.getByRole('checkbox')).toBeChecked();
  await expect.element(button('Get Started!')).toBeDisabled();
});

it('takes a refusal in any form for a refusal, and points to the mail when only the log-in fails', async () => {
  const { backend, tracker } = await fillInForm();
  await page.getByRole('checkbox').click();
  // A refusal under status 200 and with a capital `Error`, whereas the page reads `error`. It
  // fails once, so the second try below gets through to the log-in.
  await backend.fail({ path: 'jwt/setupNewCompany', status: 200, body: { Error: 'Not today' }, times: 1 });
  await button('Get Started!').click();
  await expect.element(page.getByText('Not today')).toBeInTheDocument();
  // The company may exist, if only the reply to the first try was lost.
  await expect.element(button('Log in')).toBeInTheDocument();
  // A conversion counts only after a successful set-up.
  expect(tracker.track).not.toHaveBeenCalled();

  await backend.fail({ path: 'jwt/login', status: 200, body: { error: 'InvalidUser' } });
  await button('Get Started!').click();
  await expect.element(page.getByText(/Your login details have been sent/)).toBeInTheDocument();
});
