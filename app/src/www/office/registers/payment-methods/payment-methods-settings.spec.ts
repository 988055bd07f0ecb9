/*
 * Drives the payment method settings page in a browser against a test back-end. signIn prepares a
 * session with card methods and fills in the processors before each test renders the page. The
 * tests then follow changes to the places where they must arrive or stay out: the stored record,
 * the request, the log, the store's list and the keys on the device.
 */
import { TestBed } from '@angular/core/testing';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { StateProvider } from '@core/state/state-provider';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession, skipResendPauses } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { PaymentMethodsSettings } from './payment-methods-settings';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name });
/**
 * The exact text keeps a name from matching a longer one that contains it.
 */
const row = (name: string) => page.getByRole('listitem').getByText(name, { exact: true });

async function signIn() {
  await page.viewport(1280, 900);
  const { backend, loaded } = await signInTestSession({ cardMethods: true }, WIDGET_PROVIDERS);
  const state = TestBed.inject(StateProvider);
  state.PaymentProcessors = fillAll(TestBed.inject(ModelFactory).createPaymentProcessor, loaded.PaymentProcessors);
  // Looks the method up on each call, so a test sees the store as it is then and not as it was at
  // sign-in.
  const listed = (name: string) => state.Store?.PaymentMethods.find(({ Name }) => Name === name);
  return { backend, state, listed };
}

describe('PaymentMethodsSettings', () => {
  it('stores denominations as numbers, and no break-ups as null', async () => {
    const { backend } = await signIn();
    const stored = async () => (await backend.record('PaymentMethods', 'Cash'))['Breakup'];
    await render(PaymentMethodsSettings);
    await tab('Breakups').click();
    // There are two break-ups at first, hence last(). After this one is gone, the later click
    // needs no such choice.
    await button('Delete break-up').last().click();
    await button('Add value').click();
    await page.getByRole('spinbutton').last().fill('2.5');
    await button('Save').click();
    // The column holds JSON text, so 2.5 without quotes shows that the input was turned into a
    // number.
    await expect.poll(stored).toBe('[{"Name":"Notes","Values":[100,50,20,10,5,2.5]}]');

    // Saving brings the General tab to the front, so Breakups has to be opened again.
    await expect.element(tab('General')).toHaveAttribute('aria-selected', 'true');
    await tab('Breakups').click();
    await button('Delete break-up').click();
    await button('Save').click();
    // An empty list is stored as null and not as the text '[]'.
    await expect.poll(stored).toBeNull();
  });

  it('drops the loyalty settings of a method that becomes a plain payment', async () => {
    const { backend } = await signIn();
    await render(PaymentMethodsSettings);
    await row('Loyalty points').click();
    await tab('Loyalty').click();
    // Shows that there is a ratio to lose; without it, the zero expected later would prove
    // nothing.
    await expect.element(page.getByLabelText('Loyalty points spend ratio')).toHaveValue('20');
    await tab('General').click();
    // The change of use clears the ratios and the contact types at once, but they reach the
    // back-end with Save.
    await page.getByRole('radio', { name: 'Payment' }).click();
    await button('Save').click();
    await expect
      .poll(() => backend.record('PaymentMethods', 'Loyalty points'))
      .toMatchObject({ UsedFor: 0, LoyaltyPointClaimRatio: 0, LoyaltyContactTypes: '[]' });
  });

  it("keeps a processor's settings out of the log", async () => {
    const { backend } = await signIn();
    await render(PaymentMethodsSettings);
    await row('Countertop terminal').click();
    await tab('Online / Terminal payments').click();
    await button('Edit').click();
    await expect.element(page.getByLabelText('TerminalId')).toHaveValue('DEMO-1');
    await page.getByLabelText('TerminalId').fill('top-secret');
    await button('Done').click();
    await button('Yes, set payment method for Ecommerce & Online').click();
    // The session's store has more than one register, so the page asks which of them takes online
    // payments.
    await button('Front counter').click();
    await expect.element(page.getByText(/has been successfully setup/)).toBeVisible();

    // The new terminal id must be in the request, or its absence from the log would mean nothing.
    expect(JSON.stringify(await backend.calls('paymentMethods/SetForEcommerce'))).toContain('top-secret');
    const log = TestBed.inject(ErrorQueueProvider).Logs.join('\n');
    // The call itself is logged, so the next check looks at a log that had the chance to hold the
    // settings. It covers both the old value and the new one.
    expect(log).toContain('SetForEcommerce');
    expect(log).not.toMatch(/top-secret|DEMO-1/);
  });

  it('stays connected when the disconnection is not saved', async () => {
    const { backend, state, listed } = await signIn();
    await render(PaymentMethodsSettings);
    await row('Countertop terminal').click();
    await tab('Online / Terminal payments').click();
    await button('Disconnect').click();
    skipResendPauses();
    // Set up just before the confirmation, so that the steps up to it work normally.
    await backend.fail({ path: 'PaymentMethods' });
    await button('Yes, disconnect').click();

    await expect.element(page.getByText(/Could not save/)).toBeVisible();
    await expect.element(button('Disconnect')).toBeVisible();
    // The store's record still holds the processor's settings, so what the page shows agrees with
    // what is stored. The busy state must end as well, or the page would stay blocked.
    expect([listed('Countertop terminal')?.Processor, state.IsBusy]).toEqual([
      expect.stringContaining('DEMO-1'),
      false,
    ]);
  });

  it("hides other stores' methods, and takes the account that a return from Stripe has left", async () => {
    const { listed } = await signIn();
    // With another StoreId, Cash remains in the store's list but is no longer one of its own
    // methods.
    Object.assign(listed('Cash') ?? {}, { StoreId: 'elsewhere' });
    const keys = TestBed.inject(LocalStorageProvider);
    // Both keys have to be there before rendering, because the page reads them as it is
    // constructed.
    await firstValueFrom(keys.setItem(LocalKey.StripeUserId, 'acct_9'));
    await firstValueFrom(keys.setItem(LocalKey.StripePaymentMethodId, listed('Bank transfer')?.PaymentMethodId));
    await render(PaymentMethodsSettings);

    await expect.element(page.getByText('Connected with Stripe', { exact: true })).toBeVisible();
    await expect.element(row('Cash')).not.toBeInTheDocument();
    expect(listed('Bank transfer')?.StripeUserId).toBe('acct_9');
    // The note is used once: a removed key reads as an empty text.
    await expect.poll(() => firstValueFrom(keys.getItem(LocalKey.StripeUserId))).toBe('');
  });
});
