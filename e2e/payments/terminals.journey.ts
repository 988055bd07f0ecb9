/*
 * Drives card payments at the till through a scripted terminal and checks after each one what the
 * backend holds as charged. Most journeys follow one path: script the terminal's outcome, sign in,
 * ring up a sale, pay, then wait for the summary. The script has to be set before the payment that
 * uses it starts. What differs is how the result reaches the page: by a notice, by a poll, by a
 * repeated check or after a cancel.
 */
import { expect, test } from '../fixtures';
import { expectCharged, ringUp, terminalHasAnswered, TOTAL } from './card-sale';

test.use({ company: { cardMethods: true } });

test('a charged card survives a reload, and credit pays the rest @main', async ({
  backend,
  page,
  pinPad,
  signIn,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Ben Carter');
  await till.pay.by('Countertop terminal', 20);
  // The first payment must be on the sale before the reload, because the rest of the journey
  // depends on it being restored.
  await expect(page.getByText('Payment added.')).toBeVisible();

  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await expect(till.cart.lines).toHaveCount(3);
  await till.cart.pay();
  // 26.50 less the 20 already charged leaves 6.50. The pattern accepts both 6.5 and 6.50.
  await expect(till.pay.amount).toHaveValue(/^6\.50?$/);
  await till.pay.by('Store credit');
  await expect(till.summary.title).toBeVisible();

  const [payment] = await expectCharged(backend, [20]);
  // The s flag lets .* run across line breaks, so other receipt lines may stand between VISA and
  // PURCHASE.
  expect(payment.ProcessorReceipt).toMatch(/^Card +VISA.*PURCHASE +20\.00\nAPPROVED/s);
  // Credit paid 6.50 and 18.5 is left, so the contact began with 25. The card's 20 must not come
  // off it.
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ InStoreCredits: 18.5 });
});

test('a notice completes a payment that was in progress', async ({ backend, page, signIn, till }) => {
  await backend.scriptTerminal({ outcome: 'inProgress' });
  await signIn();
  await ringUp(till);
  await till.pay.by('Pay terminal');
  await terminalHasAnswered(backend);
  await expect(page.getByRole('button', { name: 'Cancel payment' })).toBeVisible();

  await backend.finishTerminal();
  await expect(till.summary.title).toBeVisible();
  await expectCharged(backend, [TOTAL]);
});

test('without a notice the poll completes it', async ({ backend, page, signIn, till }) => {
  await backend.scriptTerminal({ outcome: 'inProgress', silent: true });
  // The clock is installed before sign-in, so the timers the page sets from then on can be moved
  // by fastForward.
  await page.clock.install();
  await signIn();
  await ringUp(till);
  await till.pay.by('Pay terminal');
  await terminalHasAnswered(backend);

  // The terminal finishes first, so that the poll set off by the jump of 20 seconds finds a
  // completed payment. With silent set, no notice can get there before it.
  await backend.finishTerminal();
  await page.clock.fastForward(20_000);
  await expect(till.summary.title).toBeVisible();
  await expectCharged(backend, [TOTAL]);
});

test('a lost reply is checked again, and the card is charged once', async ({ backend, page, signIn, till }) => {
  await backend.scriptTerminal({ outcome: 'approve', silent: true });
  await signIn();
  await ringUp(till);
  // Set only after the sale is rung up, so that the lost reply belongs to the payment.
  await backend.dropReply({ path: 'PaymentProcessors' });
  await till.pay.by('Pay terminal');
  await expect(page.getByRole('heading', { name: 'Unable to verify the payment' })).toBeVisible();

  await backend.comeBack();
  await page.getByRole('button', { name: 'Check again' }).click();
  await expect(till.summary.title).toBeVisible();
  await expectCharged(backend, [TOTAL]);
});

test('a cancel ends a payment, unless the card was quicker', async ({ backend, page, signIn, till }) => {
  // One outcome for each attempt, in order: the first can be cancelled, the second is approved
  // even though a cancel is sent.
  await backend.scriptTerminal({ outcome: 'inProgress' }, { outcome: 'approveDespiteCancel', silent: true });
  await signIn();
  await ringUp(till);
  const cancel = page.getByRole('button', { name: 'Cancel payment' });
  await till.pay.by('Pay terminal');
  await terminalHasAnswered(backend);
  await cancel.click();
  await expect(page.getByText('Payment unsuccessful')).toBeVisible();
  await expectCharged(backend, []);

  await till.pay.by('Pay terminal');
  // The cancelled attempt keeps its record, so a count of two means the second one has reached the
  // backend. Only then can the cancel lose the race.
  await expect.poll(() => backend.records('Charges')).toHaveLength(2);
  await cancel.click();
  await expect(till.summary.title).toBeVisible();
  await expectCharged(backend, [TOTAL]);
});

test('a change of page does not lose the payment that a terminal is taking', async ({
  backend,
  page,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till);
  // Holding the reply keeps the payment open while the page changes. The backend has its charge by
  // then, as the poll below confirms.
  await backend.hold({ path: 'PaymentProcessors/ProcessPayment' });
  await till.pay.by('Countertop terminal');
  await expect.poll(() => backend.charges()).toHaveLength(1);
  const wait = page.getByRole('dialog', { name: 'Processing payment' });
  await shell.visit('transact/cart');
  await expect(page).toHaveURL(/transact\/cart/);
  await expect(wait).toBeVisible();

  await backend.release();
  await expect(till.summary.title).toBeVisible();
  await expectCharged(backend, [TOTAL]);
});

test('after a log-in that ended while a terminal took the card, the cashier is told to check the payment', async ({
  backend,
  page,
  pinPad,
  signIn,
  shell,
  startPage,
  till,
}) => {
  await backend.scriptTerminal({ outcome: 'inProgress', silent: true });
  await page.clock.install();
  await signIn({ trusted: false });
  await shell.answer('No');
  await ringUp(till);
  await till.pay.by('Pay terminal');
  await terminalHasAnswered(backend);
  // The expired log-in has to be in place before the clock jumps, so that the page's next calls
  // meet it and lead back to the start page. The terminal finishes only after that, when the page
  // can no longer record the result.
  await backend.expireTokens();
  await page.clock.fastForward(20_000);
  await expect(startPage.nameField).toBeVisible();
  await backend.finishTerminal();

  // The log-out is still closing the dialogs of the payment, which would take the first keys.
  await page.waitForTimeout(400);
  await startPage.logIn(backend);
  await shell.answer('No');
  await pinPad.enter(backend.users.owner.pin);
  // The payment is still named after the new log-in, with its amount and method, so it outlived
  // the session that started it.
  await expect(page.getByRole('dialog', { name: 'Unable to verify the payment' })).toContainText(
    '$26.50 (Pay terminal)',
  );
});

test('a save that fails after the charge is retried without the card', async ({ backend, page, signIn, till }) => {
  await backend.scriptTerminal({ outcome: 'button' });
  await signIn();
  await ringUp(till);
  // The failure arrives as an Error in the body of a 200 reply, and only once, so the second save
  // goes through.
  await backend.fail({ path: 'Transactions', method: 'POST', times: 1, status: 200, body: { Error: 'Try later' } });
  await till.pay.by('Countertop terminal');
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByRole('dialog', { name: 'Error placing transaction' }).getByRole('button', { name: 'OK' }).click();
  expect(await backend.sales()).toEqual([]);

  // Paying again must only repeat the save: one sale and one charge at the end show that the card
  // was not taken twice.
  await till.pay.by('Countertop terminal');
  await expect(till.summary.title).toBeVisible();
  expect(await backend.sales()).toHaveLength(1);
  await expectCharged(backend, [TOTAL]);
});
