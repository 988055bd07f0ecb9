/*
 * Works through the kiosk settings and compares the outcome with what is stored on the store
 * record. settingsOn wraps the page in small helpers for buttons, tabs, steps and menus that the
 * tests share. The exit PIN gets special attention: it must be stored as a hash, stay out of calls
 * and logs, survive a save that does not touch it, and remain in the field when a save fails or is
 * still running.
 */
import type { Page } from '@playwright/test';
import { expect, storedSettings, templateId, test } from '../../customer/kiosk/fixtures';
import { expectPresentable } from '../../screen-checks';

const PIN = '90817263';

function settingsOn(page: Page) {
  // Takes the last match, since a name can occur more than once on the page, as Save does while
  // the form for an action button is open.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
  return {
    press,
    tab: (name: string) => page.getByRole('tab', { name, exact: true }).click(),
    step: (name: string) => page.locator('mat-step-header', { hasText: name }).click(),
    actions: page.locator('kiosk-actions-list li > span'),
    // Opens a menu and walks through its nested entries in the order given, then waits until no
    // menu is left, so that the next click does not land on a closing one.
    choose: async (button: string, ...entries: string[]) => {
      await press(button);
      for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click();
      await expect(page.getByRole('menu')).toHaveCount(0);
    },
    save: async () => {
      // Listening starts before the click so that a quick reply is not missed. The request is
      // recognised by its body, and a reply that carries an error also ends the wait, which the
      // failed save further down relies on.
      const answered = page.waitForResponse((reply) => !!reply.request().postData()?.includes('KioskSettingsJson'));
      await press('Save');
      await answered;
      await expect(page.getByRole('progressbar', { name: 'Working' })).toBeHidden();
    },
  };
}

test('an owner sets up the kiosk, and its PIN is stored only as a hash', async ({
  page,
  backend,
  pinPad,
  shell,
  signIn,
}) => {
  const { press, tab, step, choose, save, actions } = settingsOn(page);
  // Console output is collected before the PIN is typed, so that the search for it at the end
  // covers the whole setup.
  const logged: string[] = [];
  page.on('console', (line) => logged.push(line.text()));
  await backend.patch('Stores', backend.storeId, { KioskSettingsJson: null, DebugMode: true });
  await signIn({ at: 'settings/menu' });
  await page.getByRole('link', { name: 'Self serve Kiosk' }).click();

  await step('Exit protection');
  await page.getByLabel('Protect with pin').check();
  await page.getByLabel('Enter pin number').fill(PIN);
  await step('Custom pages');
  await press('Add page');
  await expect(page.getByRole('button', { name: 'Save page' })).toBeDisabled();
  await page.getByLabel('Page name').fill('Thank you');
  await page.frameLocator('add-page iframe').locator('body').pressSequentially('Take a seat');
  await tab('Action buttons');
  await press('Add action button');
  await page.getByLabel('Button name').fill('Done');
  await expect(page.locator('add-action-button').getByRole('button', { name: 'Save' })).toBeDisabled();
  await choose('Add action', 'Go to page', 'Kiosk menu page');
  await shell.answer('Save');
  await expect(page.locator('add-page').locator(actions)).toHaveText(['Go to "Home page"']);
  await press('Save page');
  await tab('Collection');
  await page.getByLabel('Enable collection').check();
  await save();

  await tab('Check-in');
  await page.getByLabel('Enable check-in').check();
  await step('Check-in button');
  await choose('Add action', 'Print', 'Queue ticket');
  await choose('Add action', 'Call API', 'Book a courier');
  await expect(actions.last()).toHaveText('Call API using "Book a courier"');
  // Edit action hits the last entry, so Call API becomes the text message. Mark collected is then
  // added and deleted again, which leaves print, text message and the jump to the Thank you page.
  await choose('Edit action', 'Send text message', 'Queue number');
  await choose('Add action', 'Mark collected');
  await press('Delete action');
  await choose('Add action', 'Go to page', 'Thank you');
  await save();

  expect(await storedSettings(backend)).toMatchObject({
    enableCheckIn: true,
    enableCollection: true,
    exitPin: expect.stringMatching(/^pbkdf2\$/),
    pages: [{ name: 'Thank you', content: '<p>Take a seat</p>', buttons: [{ name: 'Done' }] }],
  });
  // Without this, an empty log would let the next check pass without proving anything.
  expect(logged.length).toBeGreaterThan(0);
  expect(JSON.stringify([await backend.calls(), logged])).not.toContain(PIN);

  await page.reload();
  await pinPad.enter(backend.users.owner.pin);
  await shell.waitUntilOpen();
  await shell.visit('customeraccess/kiosk');
  await step('Exit protection');
  await expect(page.getByLabel('Protect with pin')).toBeChecked();
  // A hash cannot be turned back into the PIN, so the field is empty after loading although
  // protection is on.
  await expect(page.getByLabel('Enter pin number')).toHaveValue('');
  await tab('Check-in');
  await step('Check-in button');
  await expect(actions).toHaveText([
    'Print using "Queue ticket"',
    'Send text message using "Queue number"',
    'Go to "Thank you"',
  ]);
  await expectPresentable(page, 'check-in settings');
});

test('the boxes, the matching and the codes are stored as they were set', async ({ page, backend, shell, signIn }) => {
  const { press, tab, step, choose, save } = settingsOn(page);
  // Kept to compare after the save: no PIN is typed in this test, so the stored hash must come
  // back unchanged.
  const { exitPin } = await storedSettings(backend);
  await signIn({ at: 'customeraccess/kiosk' });
  await step('On screen keybaord');
  await page.getByRole('combobox', { name: /^Numeric keyboard size/ }).click();
  await page.getByRole('option', { name: '150%' }).click();
  await step('Custom pages');
  await press('Edit Thank you');
  await page.getByLabel('Page name').fill('Changed');
  // Cancel drops the new name, and with Collected deleted as well the stored pages must be just
  // Thank you.
  await shell.answer('Cancel');
  await press('Delete Collected');

  await tab('Check-in');
  await step('Customer entry form');
  await press('Remove field');
  await press('Remove field');
  await choose('Add more fields', 'Phone');
  // The same kind of field may be added twice. The length is set on the last one alone, which
  // gives 0 and 6 in the stored order.
  await choose('Add more fields', 'Phone');
  await page.getByRole('group', { name: 'Phone field' }).last().getByLabel('Min length').fill('6');
  await step('Customer Phone/Email verification');
  await page.getByLabel('Verify phone number').check();
  await choose('Select tempalte', 'Verification code');

  await tab('Collection');
  await step('Customer phone/email verification');
  await page.getByLabel('Verify email address').check();
  await choose('Select tempalte', 'Verification code');
  await expect(page.getByText('Selected template: Verification code')).toBeVisible();
  await step('Transaction search');
  await page.getByLabel('Match by email').check();
  await choose('and', 'or');
  await save();
  await expect(shell.toast('a verification has no template')).toBeVisible();

  expect(await storedSettings(backend)).toMatchObject({
    exitPin,
    numbericKeyboardZoom: 1.5,
    pages: [{ name: 'Thank you' }],
    customerFields: [{ minLength: 0 }, { minLength: 6 }],
    checkInSettings: { phoneVerificationTemplateId: await templateId(backend, 'TextMessage', 'Verification code') },
    collectionSettings: { matchByEmail: true, andor: 'or', emailVerificationTemplateId: '' },
  });
});

test('a negative PIN is refused, and a failed save changes nothing on the device', async ({
  page,
  backend,
  shell,
  signIn,
}) => {
  const { press, step, save } = settingsOn(page);
  await backend.patch('Stores', backend.storeId, { KioskSettingsJson: null });
  await signIn({ at: 'customeraccess/kiosk' });
  await step('Exit protection');
  await page.getByLabel('Protect with pin').check();
  await page.getByLabel('Enter pin number').fill('-1');
  // The button is pressed directly because save() waits for a reply with the settings, and would
  // hang if the refused form sends nothing.
  await press('Save');
  await expect(shell.toast('The exit PIN cannot be negative.')).toBeVisible();

  await backend.fail({ path: 'Stores', method: 'PUT', status: 200, body: { Error: 'Locked' } });
  await page.getByLabel('Enter pin number').fill(PIN);
  await save();
  await expect(shell.toast(/Locked|Could not save/)).toBeVisible();
  await expect(page.getByLabel('Enter pin number')).toHaveValue(PIN);
  await shell.visit('tools/kiosk');
  await expect(page.getByText('No exit PIN is set')).toBeVisible();
});

test('a PIN that is typed during a save waits for the next one', async ({ page, backend, signIn }) => {
  const { step, save } = settingsOn(page);
  const field = page.getByLabel('Enter pin number');
  await signIn({ at: 'customeraccess/kiosk' });
  await step('Exit protection');
  await field.fill('1234');
  await backend.hold({ path: 'Stores/1', method: 'PUT' });
  // Not awaited yet: the reply is held until release(), so waiting here would block the test.
  const saved = save();
  // Once the call is held, the request has left with the first PIN, so what is typed next cannot
  // be part of it.
  await expect.poll(async () => (await backend.calls('Stores/1')).at(-1)?.outcome).toBe('held');
  await expect(page.getByRole('button', { name: 'Save', exact: true }).last()).toBeDisabled();
  await field.fill(PIN);
  await field.blur();
  await backend.release();
  await saved;
  await expect(field).toHaveValue(PIN);
});
