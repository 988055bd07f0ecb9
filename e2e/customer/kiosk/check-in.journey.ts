/*
 * Checks a customer in at the kiosk, from the phone number through the codes and the terms to the
 * place in the queue. Settings and templates are stored before the kiosk starts, then the page
 * object types and presses as a customer would. Replies are dropped or refused on the way to show
 * that a customer can try again and is still queued once. The results are read from the backend's
 * queue and outbox and from the printer.
 */
import { mergeTests } from '@playwright/test';
import { test as desktopTest } from '../../desktop/fixtures';
import { expectAccessible } from '../../screen-checks';
import { ALICE_PHONE, changeSettings, expect, sentCode, storedSettings, templateId, test } from './fixtures';

const QUEUE = 'QueuedServiceRequests';
/**
 * Joins the fixtures of both, since this test needs a printer as well as the kiosk.
 */
const onDesktop = mergeTests(desktopTest, test);

onDesktop(
  'a new customer proves their phone, checks in once, and gets the queue number @main',
  async ({ page, backend, kiosk, printer, startKiosk }) => {
    await backend.patch('PrintTemplates', 'Queue ticket', { PrinterInterface: 2, PrinterName: printer.address });
    // The second action names a template that does not exist. The text message and the change of
    // page after it must happen all the same.
    const actions = [
      { type: 'print', payload: await templateId(backend, 'Print', 'Queue ticket') },
      { type: 'print', payload: 'deleted' },
      { type: 'text message', payload: await templateId(backend, 'TextMessage', 'Queue number') },
      { type: 'goto', payload: (await storedSettings(backend)).pages[0].pageId },
    ];
    const phoneVerificationTemplateId = await templateId(backend, 'TextMessage', 'Verification code');
    await changeSettings(backend, {
      checkInSettings: { phoneVerificationTemplateId, checkInButton: { name: 'Check in', actions } },
    });
    await startKiosk();

    await kiosk.findCustomer('');
    await expect(kiosk.messages).toHaveText('- Incorrect number format');
    await kiosk.type('Phone', '0400111222');
    await kiosk.press('Continue');
    const code = await sentCode(backend, 'texts');
    // A wrong code comes first, and it stays in the field after "Try again".
    await kiosk.type('Code', '1');
    await expectAccessible(page, 'verification');
    await kiosk.press('Verify');
    await expect(page.getByText('Verification code does not match.')).toBeVisible();
    await kiosk.press('Try again');
    // The backspace removes the 1 that was typed before.
    await kiosk.type('Code', `\b${code}`);
    await kiosk.press('Verify');

    await kiosk.press('Check in');
    // One press reports both the missing name and the terms.
    await expect(kiosk.messages).toHaveText(/Full name is required.*To proceed, please accept the terms\./);
    await kiosk.type('Full name', 'Jo Lee');
    await kiosk.press('terms and conditions');
    await expect(page.getByRole('dialog', { name: 'Terms & Conditions' })).toContainText('care label');
    await kiosk.press('Close');
    // Opening and closing the terms does not accept them.
    await expect(page.getByRole('checkbox')).not.toBeChecked();
    await expectAccessible(page);
    // The check-in is stored but its reply is lost. The kiosk has to reach the thanks by itself,
    // and the single record below shows that it did not queue the customer twice.
    await backend.dropReply({ path: QUEUE, method: 'POST', times: 1 });
    await kiosk.acceptAndCheckIn();

    await expect(kiosk.heading('Thank you')).toBeVisible();
    const requests = await backend.records<{ ContactJson: string }>(QUEUE);
    // The code that the customer typed must not be stored with the contact.
    expect(requests).toMatchObject([{ Id: 1, ContactJson: expect.not.stringContaining('verificationCode') }]);
    // The one name field is split into "Jo" and "Lee". Phones is compared as text, so the order of
    // its keys counts.
    expect(JSON.parse(requests[0].ContactJson)).toMatchObject({
      DisplayName: 'Jo Lee',
      FirstName: 'Jo',
      LastName: 'Lee',
      Phones: '[{"Name":"Mobile","Number":"0400111222","EnableTextMessage":true}]',
    });
    // The new customer stands in the queue only; a check-in creates no contact.
    expect(await backend.records('Contacts')).not.toContainEqual(expect.objectContaining({ FirstName: 'Jo' }));
    // Two print actions give one job, as the deleted template prints nothing.
    await expect.poll(() => printer.jobs.map(String)).toEqual([expect.stringContaining('Your number 1')]);
    // The first text, at index 0, was the verification code, so this one is at index 1.
    await expect
      .poll(async () => (await backend.outbox()).texts.at(1))
      .toMatchObject({ Recipient: '+61-400111222', Copy: 'Hi Jo, you are number 1 at Harbour Cleaners.' });
    await expect(page.locator('mat-snack-bar-container'), 'the balance is for the staff').toBeHidden();
  },
);

test('each channel takes only its own code, and the time-out closes the sheet and the terms', async ({
  page,
  backend,
  kiosk,
  startKiosk,
}) => {
  await changeSettings(backend, {
    timeoutSecs: null,
    checkInSettings: {
      phoneVerificationTemplateId: await templateId(backend, 'TextMessage', 'Verification code'),
      emailVerificationTemplateId: await templateId(backend, 'Email', 'Verification code'),
    },
  });
  // The home number comes first but takes no texts, so the code must go to the mobile.
  const Phones = JSON.stringify([
    { Name: 'Home', Number: '0295550101', EnableTextMessage: false },
    { Name: 'Mobile', Number: ALICE_PHONE, EnableTextMessage: true },
  ]);
  await backend.patch('Contacts', 'Alice Morgan', { Phones });
  // Installed before the kiosk starts, so that its timers run on the clock that the test moves.
  await page.clock.install();
  await startKiosk();
  await kiosk.findCustomer(ALICE_PHONE);
  await expect(page.getByText(`We sent you a text message to ${ALICE_PHONE}.`)).toBeVisible();
  // Both codes are fetched before either is typed, so that the texted one can be tried on the
  // email.
  const [texted, mailed] = [await sentCode(backend, 'texts'), await sentCode(backend, 'emails')];
  await kiosk.type('Code', texted);
  await kiosk.press('Verify');
  await expect(kiosk.heading('Verify your email')).toBeVisible();
  await kiosk.type('Code', texted);
  await kiosk.press('Verify');
  await expect(page.getByText('Verification code does not match.')).toBeVisible();
  // Six backspaces clear the wrong code of six digits.
  await kiosk.type('Code', '\b'.repeat(6) + mailed);
  await kiosk.press('Verify');

  await kiosk.press('terms and conditions');
  await expect(page.getByRole('dialog', { name: 'Terms & Conditions' })).toBeVisible();
  // This is enough to end a visit while the terms are open; the next search starts with both
  // sheets gone.
  await page.clock.fastForward(50_000);
  await kiosk.findCustomer(ALICE_PHONE);
  await kiosk.press('Use another number');
  await expect(kiosk.messages).toHaveText('- Sorry, we are unable to verify your phone');
  await kiosk.press('Continue');
  await expect(kiosk.heading('Verify your phone')).toBeVisible();
  // A code may take a minute, and whoever waits for it touches nothing.
  await page.clock.fastForward(102_000);
  // After 102 seconds of waiting for a code the countdown is down to one digit. Ten more seconds
  // must therefore end it.
  await expect(page.getByRole('dialog').getByRole('timer')).toHaveText(/Timing out in \d second/);
  await page.clock.fastForward(10_000);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(kiosk.menu).toBeVisible();
});

test('a check-in that is refused says so, and can be tried again', async ({ backend, kiosk, startKiosk }) => {
  await startKiosk();
  await kiosk.findCustomer(ALICE_PHONE);
  // The refusal arrives with status 200, so the kiosk has to look into the body for the error. It
  // happens once, and the next press succeeds.
  await backend.fail({ path: QUEUE, method: 'POST', times: 1, status: 200, body: { Error: 'Closed' } });
  await kiosk.acceptAndCheckIn();
  await expect(kiosk.messages).toContainText('we could not check you in');
  await kiosk.press('Check in');
  await expect(kiosk.heading('Thank you')).toBeVisible();
  expect(await backend.records(QUEUE)).toHaveLength(1);
});

// Neither variant has a page of its own to show thanks, so the customer is told by a notice while
// the menu returns.
for (const [where, actions] of Object.entries({ 'no page': [], 'the menu': [{ type: 'goto', payload: 'menu' }] })) {
  test(`where a check-in leads to ${where}, each customer is queued once, also after a lost reply, and told so`, async ({
    page,
    backend,
    kiosk,
    startKiosk,
  }) => {
    await changeSettings(backend, {
      customerFields: [],
      checkInSettings: { checkInButton: { name: 'Check in', actions } },
    });
    await startKiosk();
    // Both give the same phone number, so the second must not be taken for a repetition of the
    // first.
    for (const name of ['Jo', 'Kim']) {
      await kiosk.findCustomer('0400111222');
      await kiosk.type('Full name', name);
      // Without a limit on the times, each reply is lost until comeBack, so the kiosk gives up and
      // says so.
      await backend.dropReply({ path: QUEUE, method: 'POST' });
      await kiosk.acceptAndCheckIn();
      await expect(kiosk.messages).toContainText('we could not check you in', { timeout: 20_000 });
      await backend.comeBack();
      // The request may be in the queue already, so pressing again must find it and not add
      // another. The names below would otherwise hold Jo or Kim twice.
      await kiosk.press('Check in');
      await expect(page.getByText('You are checked in.')).toBeVisible();
      await expect(kiosk.menu, 'for the next customer').toBeVisible();
    }
    const requests = await backend.records<{ ContactJson: string }>(QUEUE);
    const names = requests.map(({ ContactJson }) => (JSON.parse(ContactJson) as { DisplayName: string }).DisplayName);
    expect(names).toEqual(['Jo', 'Kim']);
  });
}
