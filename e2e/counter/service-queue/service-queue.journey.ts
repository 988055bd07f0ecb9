/*
 * Follows a service request from check-in to the moment it leaves the queue, comparing what the
 * till shows with what the backend holds. Where the kiosk itself matters, a second device checks
 * the customer in; elsewhere the request is posted straight to the queue. The till then serves the
 * waiting person by name, which puts them in the cart, and the request goes when that sale is paid
 * or when staff remove it. Both devices share one test company, so each step waits for its effect
 * to arrive before the next relies on it.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { ALICE_PHONE, changeSettings, expect, storedSettings, test } from '../../customer/kiosk/fixtures';
import { localRows } from '../../local-rows';
import { KioskPage } from '../../pages/kiosk';
import { expectPresentable } from '../../screen-checks';
import { localDataStart, seedSession } from '../../session';
import { ringUp } from '../checkout/sales';

const QUEUE = 'QueuedServiceRequests';
/**
 * Spread over the numeric customer fields in the two-address test. The number stored there, +61
 * 491 570 006, has eleven digits, so it would not meet this limit if it were checked as it stands.
 */
const TEN_DIGITS = { minLength: 10, maxLength: 10 };

const withKiosk = test.extend<{ otherKiosk: KioskPage }>({
  /** A second device, in kiosk mode. */
  otherKiosk: async ({ browser, baseURL, backend }, use) => {
    // A page opened from the browser gets a context of its own, so the kiosk's session and storage
    // stay apart from those of the till's page.
    const page = await browser.newPage({ baseURL });
    await seedSession(page, backend, { at: 'tools/kiosk' });
    // The wait starts together with the navigation, not after it, so a start of the local data
    // during page load is not missed.
    await Promise.all([localDataStart(page), page.goto('/app/pin')]);
    const kiosk = new KioskPage(page);
    await kiosk.start();
    await use(kiosk);
    await page.close();
  },
});

/**
 * The text filter matches substrings, so the names waiting in one test must not contain each
 * other, or a click would find two cards.
 */
const card = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name });
const serve = (page: Page, name: string) => card(page, name).getByRole('button', { name: 'New transaction' }).click();

/**
 * The contact travels as a JSON string inside the body. Its random ContactId comes before the
 * spread, so a caller may pass one of its own.
 */
function checkIn(backend: TestCompany, contact: object): Promise<unknown> {
  return backend.call('POST', QUEUE, { ContactJson: JSON.stringify({ ContactId: crypto.randomUUID(), ...contact }) });
}

withKiosk(
  'a check-in shows at the till, and leaves the queue when its sale is paid @main',
  async ({ page, backend, otherKiosk, shell, signIn, till }) => {
    await signIn({ as: 'cashier' });
    await otherKiosk.findCustomer('0400111222');
    await otherKiosk.type('Full name', 'Jo Lee');
    await otherKiosk.acceptAndCheckIn();
    await expect(shell.menuEntry('Service Queue')).toHaveText(/1\s*$/);
    // Calls with other methods to the same path are left out; one check-in must post exactly one
    // request.
    expect((await backend.calls(QUEUE)).filter(({ method }) => method === 'POST')).toHaveLength(1);

    // Gives the cart a customer and a line before anyone is served, so that there is a waiting
    // sale to set aside and bring back at the end.
    await till.cart.chooseCustomer('Alice Morgan');
    await till.grid.pick('Shirt');
    await shell.open('Service Queue');
    await expect(card(page, 'Jo Lee')).toContainText('Phone: 0400111222');
    await serve(page, 'Jo Lee');
    await shell.answer('Yes, create new customer');
    await expect(till.cart.customer).toContainText('Jo Lee');
    // What waits in the cart does not take the place of whoever is served now.
    await shell.visit('transactionhistory');
    await shell.visit('transact/cart');
    await expect(till.cart.customer).toContainText('Jo Lee');
    await ringUp(till, 'Shop', ['Lint roller']);
    await till.pay.cash();

    await expect(till.summary.title).toBeVisible();
    await expect(shell.menuEntry('Service Queue')).toBeHidden();
    expect(await backend.records(QUEUE)).toEqual([]);
    // The one sale must belong to the contact created while serving, not to Alice, whose cart was
    // waiting.
    const { ContactId } = await backend.record('Contacts', 'Jo Lee');
    expect(await backend.sales()).toMatchObject([{ CustomerId: ContactId }]);
    await till.summary.finish();
    await expect(till.cart.customer).toContainText('Alice Morgan');
  },
);

withKiosk(
  'a returning customer’s new phone is stored, and what the staff changed meanwhile is kept',
  async ({ page, backend, otherKiosk, shell, signIn, till }) => {
    // Phones are stored as a JSON string and compared as such, so the order of the keys counts
    // too.
    const phones = (mobile: string) =>
      JSON.stringify([
        { Name: 'Mobile', Number: mobile, EnableTextMessage: true },
        { Name: 'Work', Number: '0255501234', EnableTextMessage: false },
      ]);
    await signIn({ at: 'servicequeue' });
    await otherKiosk.findCustomer(ALICE_PHONE);
    await expect(otherKiosk.box('Email')).toHaveText(`al${'*'.repeat(21)}m`);
    await expect(otherKiosk.box('Phone')).toHaveText('04*******6');
    // The box shows a mask but edits the number behind it: two backspaces and 99 keep 04915700 and
    // give 0491570099.
    await otherKiosk.type('Phone', '\b\b99');
    await otherKiosk.acceptAndCheckIn();
    await expect(card(page, 'Alice Morgan')).toContainText('Phone: 0491570099');

    await backend.patch('Contacts', 'Alice Morgan', { Notes: 'No starch', Phones: phones(ALICE_PHONE) });
    // Serving before the note has reached the till's own rows would not show whether a newer
    // change by staff survives the update.
    await expect
      .poll(() => localRows(page, backend.companyId, 'Contacts'))
      .toContainEqual(expect.objectContaining({ Notes: 'No starch' }));
    await serve(page, 'Alice Morgan');
    await shell.answer('Yes, update the customer');
    await expect(till.cart.customer).toContainText('Alice Morgan');
    expect(await backend.record('Contacts', 'Alice Morgan')).toMatchObject({
      Notes: 'No starch',
      Phones: phones('0491570099'),
    });
  },
);

withKiosk(
  'a customer with two addresses checks in as they are, and loses none by correcting one',
  async ({ page, backend, otherKiosk, shell, signIn, till }) => {
    const stored = {
      DisplayName: 'Harbour Cafe Pty Ltd',
      FirstName: 'Harbour',
      MiddleName: 'Cafe',
      LastName: 'Pty Ltd',
      Phones: JSON.stringify([{ Name: 'Work', Number: '+61 491 570 006', EnableTextMessage: true }]),
      Email: 'cafe@a.example, office@cafe.example',
    };
    await backend.patch('Contacts', 'Alice Morgan', stored);
    // The stored fields are read first because the change writes the whole list back, with the
    // limits added to the numeric ones.
    const { customerFields } = await storedSettings(backend);
    await changeSettings(backend, {
      separateFirstLastName: true,
      customerFields: customerFields.map((field) => (field['type'] === 'number' ? { ...field, ...TEN_DIGITS } : field)),
    });
    await signIn({ at: 'servicequeue' });
    const serveAsTyped = async () => {
      await otherKiosk.acceptAndCheckIn();
      await expect(otherKiosk.heading('Thank you')).toBeVisible();
      await serve(page, stored.DisplayName);
      await shell.answer('Yes, update the customer');
      await expect(till.cart.customer).toContainText(stored.DisplayName);
    };

    await otherKiosk.findCustomer(ALICE_PHONE);
    await serveAsTyped();
    expect(await backend.record('Contacts', stored.DisplayName)).toMatchObject(stored);

    // No sale was paid, so the first request is still queued. It is removed here, or the next
    // search for the card would find two.
    const [{ QueuedServiceRequestId }] = await backend.records<{ QueuedServiceRequestId: string }>(QUEUE);
    await backend.remove(QUEUE, QueuedServiceRequestId);
    await shell.visit('servicequeue');
    await otherKiosk.goHome();
    await otherKiosk.findCustomer(ALICE_PHONE);
    // Nine backspaces take away "a.example". The box holds the first address only, and the second
    // must come back untouched in the stored record.
    await otherKiosk.type('Email', '\b'.repeat(9) + 'b.example');
    await serveAsTyped();
    const Email = 'cafe@b.example, office@cafe.example';
    expect(await backend.record('Contacts', stored.DisplayName)).toMatchObject({ ...stored, Email });
  },
);

test('a cancelled sale keeps the request, and Remove deletes it', async ({ page, backend, shell, signIn, till }) => {
  // The name must appear letter by letter. If it were rendered as markup, the heading would read
  // just "Jo" and the image's handler would throw.
  const name = '<b>Jo</b><img src=x onerror="throw 1">';
  await checkIn(backend, { DisplayName: name });
  await signIn({ at: 'servicequeue' });
  await expect(card(page, name).getByRole('heading')).toHaveText(name);
  await expectPresentable(page, 'service queue');

  await serve(page, name);
  await shell.answer("No, I'll create later");
  await expect(till.cart.customer).toContainText(name);
  await till.grid.pick('Shirt');
  await till.cart.saleMenu('Cancel');
  await expect(till.cart.lines).toHaveCount(0);
  // A later sale without this customer must not take the request along; its card has to be there
  // still for Remove.
  await ringUp(till, 'Shop', ['Lint roller']);
  await till.pay.cash();
  await till.summary.finish();

  await shell.open('Service Queue');
  await card(page, name).getByRole('button', { name: 'Remove' }).click();
  await shell.answer('Yes, delete request');
  await expect(page.getByRole('heading', { name: 'Nobody is waiting' })).toBeVisible();
  expect((await backend.calls(QUEUE)).filter(({ method }) => method === 'DELETE')).toHaveLength(1);
});

test('customers who are to be created later pay one after the other, and leave the queue over a slow line', async ({
  page,
  backend,
  shell,
  signIn,
  till,
}) => {
  for (const DisplayName of ['Jo Lee', 'Sam Fox']) await checkIn(backend, { DisplayName });
  const serveNext = async (name: string) => {
    await serve(page, name);
    await shell.answer("No, I'll create later");
    await ringUp(till, 'Shop', ['Lint roller']);
  };
  await signIn({ at: 'servicequeue' });
  await serveNext('Jo Lee');
  // Keeps the removal of Jo's request pending while Sam is already being served.
  await backend.hold({ path: QUEUE, method: 'DELETE', times: 1 });
  await till.pay.cash();
  await till.summary.finish();

  await shell.open('Service Queue');
  await serveNext('Sam Fox');
  // Listening starts before the release, so the late reply cannot slip by. The method is looked
  // for in the request's body. Sam pays only after that reply has arrived, and his own request
  // must still be removed.
  const late = page.waitForResponse((reply) => !!reply.request().postData()?.includes('DELETE'));
  await backend.release();
  await late;
  await till.pay.cash();
  await till.summary.finish();
  expect(await backend.sales()).toHaveLength(2);
  await expect.poll(() => backend.records(QUEUE)).toEqual([]);
});

test('a queue that cannot be loaded stays in the menu, and a role without it has no entry', async ({
  page,
  backend,
  pinPad,
  shell,
  signIn,
}) => {
  await checkIn(backend, { DisplayName: 'Jo Lee' });
  await backend.setPermissions('Cashier', { 20: false });
  // Has to precede sign-in, so that the timers of the page run on the clock that the test moves.
  await page.clock.install();
  await signIn();
  // The failure is in the body of a reply with status 200, so the status alone does not reveal it.
  await backend.fail({ path: `${QUEUE}/GetRequests`, status: 200, body: { Error: 'Busy' } });
  await shell.open('Service Queue');
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  await shell.visit('transact/cart');
  await page.clock.runFor(3000);
  await expect(shell.menuEntry('Service Queue')).toBeVisible();

  await shell.switchUser();
  // The entry is judged only after the count has been answered; before that, it could be absent
  // merely because nothing was known yet.
  const counted = page.waitForResponse((reply) => !!reply.request().postData()?.includes('GetTotalRequests'));
  await pinPad.enter(backend.users.cashier.pin);
  await counted;
  await page.clock.runFor(3000);
  await expect(shell.menuEntry('Service Queue')).toBeHidden();
});
