/*
 * Runs the start page from the first name to the new account, with the real flow and spies on the
 * calls that matter. A shared helper enters a name and presses "Continue"; each test then answers
 * the question that follows for an unknown address.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Analytics } from '@www/integrations/analytics/analytics';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { setUpDevice } from '@www/testing/test-session';
import { AuthProvider } from '@core/session/auth-provider';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { StartComponent } from './start';

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The route data holds no mode here, so the page falls back to 'storeowner' and an unknown address
 * leads to the confirmation dialog.
 */
async function continueAs(name: string) {
  const analytics = { isAvailable: true, sendPageView: vi.fn() };
  await setUpDevice({}, [...WIDGET_PROVIDERS, { provide: Analytics, useValue: analytics }]);
  const router = TestBed.inject(Router);
  await render(StartComponent);
  await page.getByLabelText('Email or User name').fill(name);
  await press('Continue');
  return { analytics, router, auth: TestBed.inject(AuthProvider) };
}

it('creates an account with the code of the last mail', async () => {
  // Mixed case on purpose: the address check has to accept capitals.
  const { analytics, router, auth } = await continueAs('New.Owner@Shop.example');
  // Has to be in place before the dialog is confirmed, because the code is mailed as soon as the
  // next form renders.
  const send = vi.spyOn(auth, 'sendVerificationEmail');
  send.mockReturnValueOnce(of({ urlId: 'first' })).mockReturnValueOnce(of({ urlId: 'second' }));
  const create = vi.spyOn(auth, 'createUser');
  await press('Yes, create a new account');
  await press('Send a new code');

  await page.getByLabelText('Verification code').fill('000000');
  await press('Create my account');
  // The spy has no reply set yet, so this first attempt goes through to the real method.
  await expect.element(page.getByText('The verification code is wrong or has expired.')).toBeInTheDocument();

  create.mockReturnValueOnce(of({ urlId: 'setup' }));
  await press('Create my account');
  await expect.poll(() => router.url).toBe('/url/setup');
  // The second mail replaced the id of the first, so the code is sent with 'second'.
  expect(create).toHaveBeenLastCalledWith('second', '000000', '');
  expect(analytics.sendPageView).toHaveBeenCalledWith(expect.objectContaining({ page_path: '/emailverified/web' }));
});

it('returns to the name on "Back"', async () => {
  await continueAs('new@shop.example');
  // Answers the dialog with no. The status stays 'Unknown', so the form for the code does not come
  // up.
  await press('Back');
  await expect.element(page.getByLabelText('Email or User name')).toHaveFocus();
  await expect.element(page.getByLabelText('Verification code')).not.toBeInTheDocument();
});
