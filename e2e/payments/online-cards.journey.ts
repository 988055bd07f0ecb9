/*
 * Plays card payments through the till, through the frame of the desktop program, through that
 * frame on its own, and the way back from linking a Stripe account. Failures come first in each
 * test: a declined card, a lost answer, a start that is refused, a stale code. The same screen
 * then has to recover without charging twice. What was really charged is compared with the
 * backend's records at the end, since a summary on the screen would not show a second charge.
 */
import { LocalKey } from '@core/databases/local-key';
import { test as desktopTest } from '../desktop/fixtures';
import { expect, test } from '../fixtures';
import { CardEntry } from '../pages/card-entry';
import { expectPresentable } from '../screen-checks';
import { sessionValue } from '../session';
import { expectCharged, ringUp, TOTAL } from './card-sale';

const DECLINED_CARD = '4000 0000 0000 0002';

test.use({ company: { cardMethods: true } });

// Both methods must behave alike, although just one of them has a box to tick.
for (const method of ['Stripe', 'Pay online']) {
  test(`${method} takes a new card after a declined one, and keeps it for the next sale @main`, async ({
    backend,
    page,
    signIn,
    till,
  }) => {
    const entry = new CardEntry(page);
    await signIn();
    await ringUp(till, 'Alice Morgan');
    await till.pay.by(method);
    // Stripe keeps the card when this is ticked. The other method offers its saved card in the
    // next sale without it.
    if (method === 'Stripe') await entry.dialog.getByRole('checkbox', { name: 'Save card' }).check();
    await entry.payWith(DECLINED_CARD);
    await expect(entry.dialog.getByRole('alert')).toContainText('Your card was declined.');
    // Typed into the same entry as the declined card, so the refusal must leave the form usable.
    await entry.payWith();
    await till.summary.finish();

    await ringUp(till, 'Alice Morgan');
    await till.pay.by(method);
    await entry.payWithSavedCard();
    await expect(till.summary.title).toBeVisible();
    // Two sales, two charges. The declined attempt must not appear as a third.
    await expectCharged(backend, [TOTAL, TOTAL]);
  });
}

desktopTest(
  'the desktop program takes a card in the pay frame, and ends on its notice',
  async ({ backend, page, signIn, till }) => {
    // The form lies in an iframe while the dialog around it belongs to the till, so the fields are
    // looked up in the frame's content.
    const entry = new CardEntry(page, page.getByTitle('Card details').contentFrame());
    await signIn();
    await ringUp(till);
    await till.pay.by('Pay online');
    // Read before the first attempt, so that its `requestRef` can be compared with the charge at
    // the end. If the frame had no `src`, `new URL('')` would throw and end the test here.
    const address = new URL((await entry.dialog.getByTitle('Card details').getAttribute('src')) ?? '');
    const close = entry.dialog.getByRole('button', { name: 'Close' });

    // Holds the submission back until the test resolves it, which gives time to see that the
    // dialog cannot be closed while a payment is under way. Once resolved, the promise lets later
    // submissions pass at once.
    const processor = Promise.withResolvers<void>();
    await page.route('**/proxy/route', async (route) => {
      if (route.request().postData()?.includes('SubmitSession')) await processor.promise;
      await route.fallback();
    });
    await entry.payWith(DECLINED_CARD);
    await expect(close).toBeHidden();
    processor.resolve();
    await expect(entry.form.getByRole('alert')).toHaveText('Payment refused. Please check the card details.');
    await expect(close).toBeVisible();

    // The connection breaks once during the payment, so the till cannot know how it ended and has
    // to ask. After "Not paid" the card is entered again.
    await backend.cut({ path: 'CardSimulator', times: 1 });
    await entry.payWith();
    const question = page.getByRole('dialog', { name: 'Unable to verify the payment' });
    await question.getByRole('button', { name: 'Not paid' }).click();
    await entry.payWith();
    await expect(till.summary.title).toBeVisible();
    // The array must match in length too: after a refusal, a broken attempt and a success there is
    // one charge, under the reference that the frame was given at the start.
    expect(await backend.records('Charges')).toMatchObject([{ RequestRef: address.searchParams.get('requestRef') }]);
    await expectCharged(backend, [TOTAL]);
  },
);

// There is no sign-in here. What the frame needs to know comes from the address, the company
// included.
test('the pay frame needs no session, retries its start and posts its own notice', async ({ backend, page }) => {
  const { PaymentMethodId } = await backend.record<{ PaymentMethodId: string }>('PaymentMethods', 'Pay online');
  const query = new URLSearchParams({
    paymentMethodId: PaymentMethodId,
    paymentReference: 'T-S: sale',
    amount: '12.5',
    requestRef: 'A1',
    companyId: backend.companyId,
    useOnPaymentCompleteEvent: 'true',
  });
  // The refusal comes with status 200 and plain text, so the frame has to recognise it by the
  // body. It happens once, which lets Retry succeed.
  await backend.fail({ path: 'PaymentProcessors', times: 1, status: 200, body: 'The account is closed.' });
  await page.goto(`/payiframe?${query.toString()}`);
  await expect(page.getByRole('alert')).toHaveText('Could not start card entry. The account is closed.');
  await expectPresentable(page, 'payiframe');
  await page.getByRole('button', { name: 'Retry' }).click();
  await new CardEntry(page, page).payWith();

  // The notice carries `sale`, the part of the payment reference after `T-S: `, and gives
  // `requestRef` back unchanged.
  const payload = expect.stringContaining('{"paymentRef":"sale","success":true,"requestRef":"A1"');
  await expect
    .poll(() => backend.calls('Realtime/MessageToCompany'))
    .toMatchObject([{ outcome: 200, body: { companyId: backend.companyId.toUpperCase(), payload } }]);
  expect(await backend.charges()).toMatchObject([{ amount: 12.5 }]);
});

test("the return from Stripe keeps the linked account, or shows Stripe's reason", async ({ backend, page, signIn }) => {
  const { PaymentMethodId } = await backend.record<{ PaymentMethodId: string }>('PaymentMethods', 'Card');
  // Ties a valid code to the payment method, for the second half of the test.
  const { Code } = await backend.add<{ Code: string }>('StripeInvitations', { PaymentMethodId });
  await signIn();

  await page.goto('/app/stripeconnection?code=stale');
  await expect(page.getByText('The authorization code is not valid.')).toBeVisible();
  await expectPresentable(page, 'stripeconnection');
  // After the failure the user lands on the PIN page, the same place as after a success, so the
  // address alone does not tell the two apart.
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page).toHaveURL(/app\/pin/);

  await page.goto(`/app/stripeconnection?code=${Code}`);
  await expect(page).toHaveURL(/app\/pin/);
  // Read after the redirect, when the account has been linked. The session must hold the same id
  // as the stored payment method.
  const { StripeUserId } = await backend.record<{ StripeUserId: string }>('PaymentMethods', 'Card');
  expect(await sessionValue(page, LocalKey.StripeUserId)).toBe(StripeUserId);
});
