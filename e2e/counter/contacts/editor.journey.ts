/*
 * Plays through creating, editing, deleting, merging and restoring a contact in the editor,
 * reached from the till's cart or the contact page. A test typically seeds or breaks the backend,
 * signs in, acts on the page, and then reads the backend's records, ledgers and calls, or the rows
 * kept on the device, to see what was really stored. Settings that the till needs, such as extra
 * fields, are written before sign-in. Expected sums start from the test company's own data: a
 * shirt at $6.50, and Ben Carter with $25.00 of credit and 400 points.
 */
import type { Page } from '@playwright/test';
import { expect } from '../../fixtures';
import { localRows } from '../../local-rows';
import type { Till } from '../../pages/till';
import { scan } from '../../scanner';
import { ringUp } from '../checkout/sales';
import { test } from './fixtures';

/**
 * Playwright otherwise accepts a button whose name merely contains the text, and a second match
 * would make the click fail as ambiguous.
 */
const answer = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The search text is carried into the editor and split there: 'john smith' arrives as John and
 * Smith.
 */
async function addNewContact(page: Page, { cart }: Till, text: string): Promise<void> {
  await cart.search(text);
  await page.getByRole('option', { name: 'Add new contact' }).click();
}

/**
 * The name serves twice, since the menu entry carries it too, as in 'Edit Ben Carter'. Whoever is
 * edited this way is therefore also the customer of the sale in hand.
 */
async function editCustomer({ cart }: Till, name: string): Promise<void> {
  await cart.chooseCustomer(name);
  await cart.customerMenu(`Edit ${name}`);
}

test('a new contact goes on the sale with their price book @main', async ({ page, backend, signIn, till, editor }) => {
  await signIn();
  await addNewContact(page, till, 'john smith');
  await expect(editor.field('First name')).toHaveValue('John');
  await expect(editor.field('Last name')).toHaveValue('Smith');

  await expect(editor.field('Phone number')).toBeFocused();
  await editor.field('Phone number').fill('0400111222');
  await editor.button('Add').click();
  await editor.field('Phone 2').getByLabel('Phone number').fill('0299990000');
  await editor.field('Phone 2').getByRole('checkbox').check();
  await editor.choose('Price book', 'Corporate');

  // Saved at once, as after a scan: the check must not be left behind.
  await editor.field('Searchable ID').fill('C1001');
  await editor.button('Save contact').click();
  // The refusal shows twice, as a message on the page and beside the field. The two texts differ
  // in the capitals of Id, and a loose match on this one would find both and fail, hence the exact
  // match.
  await expect(page.getByText('Searchable Id exists.', { exact: true })).toBeVisible();
  await expect(editor.root.getByText('Searchable ID exists. Please choose another ID.')).toBeVisible();
  await editor.field('Searchable ID').fill('C7777');
  await editor.save();

  await expect(till.cart.customer).toContainText('John Smith');
  await till.grid.pick('Shirt');
  // The price proves the price book: $5.00 under Corporate, where a shirt otherwise costs $6.50.
  await expect(till.cart.total).toHaveText('$5.00');
  const stored = await backend.record<{ SearchableId: string; Phones: string }>('Contacts', 'John Smith');
  expect(stored.SearchableId).toBe('C7777');
  // Phones are stored as a JSON string inside the record, so they are parsed first. The array also
  // fixes their number and order, and the ticked box must set the flag of the second phone alone.
  expect(JSON.parse(stored.Phones)).toMatchObject([
    { Number: '0400111222', EnableTextMessage: false },
    { Number: '0299990000', EnableTextMessage: true },
  ]);
});

test('who is created during an edit gets the points that the order has earned', async ({
  page,
  backend,
  signIn,
  till,
  editor,
}) => {
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Coat'], 'Alice Morgan');
  await till.pay.by('Member card');
  await till.summary.choose('Edit');
  const points = async (name: string) => (await backend.record('Contacts', name))['TotalPoints'];
  expect(await points('Alice Morgan')).toBe(28);

  await addNewContact(page, till, 'john smith');
  await editor.field('Phone number').fill('0400111222');
  await editor.save();
  await expect(till.cart.customer).toContainText('John Smith');
  await till.cart.pay();
  await till.pay.save();
  await expect(till.summary.title).toBeVisible();
  // The points move with the order: Alice falls from 28 to 0 and John gets the 28. Both are
  // checked because points that were copied, not moved, would give 28 and 28.
  expect([await points('Alice Morgan'), await points('John Smith')]).toEqual([0, 28]);
});

test('a new contact that is saved late does not take the place of the customer chosen meanwhile', async ({
  page,
  backend,
  signIn,
  till,
  editor,
}) => {
  await signIn();
  await addNewContact(page, till, 'john smith');
  await backend.hold({ path: 'Contacts', method: 'POST' });
  await editor.button('Save contact').click();
  // Back is pressed only once the backend is holding the request. Leaving sooner might come before
  // the save was sent, and then no late reply would exist to test.
  await expect.poll(() => backend.calls('Contacts')).toContainEqual(expect.objectContaining({ outcome: 'held' }));
  await editor.button('Back').click();
  await till.cart.chooseCustomer('Alice Morgan');
  // Set up before the release, or the reply could pass unnoticed. It is recognised by its request
  // body, which contains 'John'. The checks wait for it, so that a late takeover of the sale would
  // have had its chance.
  const late = page.waitForResponse((reply) => !!reply.request().postData()?.includes('John'));
  await backend.release();
  await late;
  await till.grid.pick('Shirt');
  await expect(till.cart.total).toHaveText('$6.50');
  await expect(till.cart.customer).toContainText('Alice Morgan');
  expect(await backend.record('Contacts', 'John Smith')).toBeTruthy();
});

test('offline, a new customer rides on the sale with their extra fields', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  editor,
}) => {
  const { ExtraFieldId } = await backend.add('ExtraFields', { Name: 'Locker', Type: 0, Target: 0, IsRequired: true });
  await backend.patch('Registers', 'Front counter', { ExtraFields: JSON.stringify([ExtraFieldId]) });
  await signIn();
  await backend.goDown();
  // A backend that stops answering does not make the browser fire its offline event, so the page
  // is told by hand.
  await page.evaluate(() => window.dispatchEvent(new Event('offline')));
  await expect(shell.offlineBanner).toBeVisible({ timeout: 60_000 });

  await addNewContact(page, till, 'john smith');
  await expect(editor.field('Total points')).toBeDisabled();
  await editor.button('Save contact').click();
  await expect(page.getByText('Enter all required fields.')).toBeVisible();
  await expect(editor.field('Locker')).toBeFocused();
  await editor.field('Locker').fill('12');
  await editor.field('Total in-store credit').fill('15');
  await editor.choose('Reason for the credit change', 'Goodwill');
  await editor.save();

  const ExtraData = expect.stringContaining('{"Key":"Locker","Value":"12"}');
  const Customer = { DisplayName: 'John Smith', InStoreCredits: 15, ExtraData };
  // With the backend down, the proof lies on the device. The sale carries the new customer whole,
  // credit and extra fields included, and the ledger holds the entire 15, as a new contact starts
  // without credit.
  await expect.poll(() => localRows(page, backend.storeId, 'Transactions')).toMatchObject([{ Customer }]);
  await expect.poll(() => localRows(page, backend.storeId, 'InStoreCredits')).toMatchObject([{ Amount: 15 }]);
});

test('balances move only through the ledgers, and not when the editor is left or the points fail', async ({
  page,
  backend,
  signIn,
  till,
  editor,
}) => {
  await signIn();
  await editCustomer(till, 'Ben Carter');
  await editor.field('Total in-store credit').fill('500');
  // A changed balance without a reason cannot be saved, and going back drops the typed 500, so the
  // menu still says $25.00.
  await expect(editor.button('Save contact')).toBeDisabled();
  await editor.button('Back').click();
  await till.cart.customer.click();
  await expect(page.getByRole('menuitem', { name: 'In-store credit: $25.00' })).toBeVisible();
  await page.getByRole('menuitem', { name: 'Edit Ben Carter' }).click();

  await backend.fail({ path: 'Contacts/AdjustLoyaltyPoints', status: 500 });
  await editor.field('Total points').fill('450');
  await editor.field('Total in-store credit').fill('40');
  await editor.choose('Reason for the points change', 'Correction');
  await editor.choose('Reason for the credit change', 'Goodwill');
  await editor.save();

  // Two adjustments with two outcomes: the credit reaches 40, while the points stay at 400
  // although 450 was typed, because their call fails. Neither may drag the other along.
  const balances = { InStoreCredits: 40, TotalPoints: 400 };
  await expect.poll(() => backend.record('Contacts', 'Ben Carter')).toMatchObject(balances);
  expect((await backend.ledgers('Ben Carter')).InStoreCredits.at(-1)).toMatchObject({ Amount: 15, Notes: 'Goodwill' });
  // The contact's own update still carries the old 25; the change travels as the ledger entry of
  // 15. If the update said 40 as well, the entry could lift the balance to 55.
  expect((await backend.calls('Contacts/')).find(({ method }) => method === 'PUT')?.body).toMatchObject({
    InStoreCredits: 25,
  });
  await expect.poll(() => localRows(page, backend.storeId, 'Transactions')).toMatchObject([{ Customer: balances }]);
  await till.cart.customer.click();
  await expect(page.getByRole('menuitem', { name: 'In-store credit: $40.00' })).toBeVisible();
});

test('a save that is out of date shows the newer record with what was typed, and adjusts nothing', async ({
  page,
  backend,
  signIn,
  till,
  editor,
}) => {
  // Once a listener exists, Playwright no longer dismisses dialogs by itself, and an unanswered
  // one would block the page.
  page.on('dialog', (alert) => void alert.accept());
  await signIn();
  await editCustomer(till, 'Ben Carter');
  await editor.field('Total in-store credit').fill('40');
  await editor.choose('Reason for the credit change', 'Goodwill');
  await editor.field('Notes').first().fill('No starch');
  await editor.field('Phone number').fill('0491570111');
  const Phones = (Number: string) => JSON.stringify([{ Name: 'Mobile', Number, EnableTextMessage: true }]);
  // Changed behind the open editor, which makes its save out of date. The middle name differs on
  // the backend's side alone, the phone on both sides, so the outcome shows how either case is
  // merged: what was typed wins, the rest is taken over.
  await backend.patch('Contacts', 'Ben Carter', { MiddleName: 'Elsewhere', Phones: Phones('0491570222') });
  await editor.button('Save contact').click();

  await expect(editor.field('Middle name')).toHaveValue('Elsewhere');
  // The typed 40 gives way to the current 25.00. The second save then has no change of credit to
  // post, which is why the ledger sees no call at the end.
  await expect(editor.field('Total in-store credit')).toHaveValue('25.00');
  await editor.save();
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({
    MiddleName: 'Elsewhere',
    Notes: 'No starch',
    Phones: Phones('0491570111'),
  });
  expect(await backend.calls('InStoreCredits')).toEqual([]);
});

test('a refused deletion leaves the contact; a deleted one is merged into another', async ({
  page,
  backend,
  signIn,
  till,
  editor,
}) => {
  await backend.addOrder({ customer: 'Ben Carter', lines: [{ item: 'Shirt' }], state: 'unpaid' });
  const { ContactId } = await backend.record('Contacts', 'Alice Morgan');
  await signIn();
  await editCustomer(till, 'Ben Carter');
  // The deletion travels as a PUT, and its refusal comes with status 200 and an Error in the body,
  // so the status alone does not tell success. It fails once; the next attempt goes through.
  await backend.fail({ path: 'Contacts/', method: 'PUT', status: 200, body: { Error: 'Refused' }, times: 1 });
  await editor.button('Delete contact').click();
  await answer(page, 'Yes delete');
  await expect(page.getByText('Error saving contact. Please check for data errors.')).toBeVisible();

  await editor.button('Delete contact').click();
  await answer(page, 'Yes delete');
  await answer(page, 'Transfer to another contact');
  await page.getByPlaceholder('Find contact to merge into').fill('Alice');
  await page.getByRole('option', { name: 'Alice Morgan' }).click();

  await expect(till.cart.customer).toContainText('Alice Morgan');
  // Nothing may be lost or doubled: Ben's 25 drops to 0 and appears once in Alice's ledger, his
  // 400 points are hers, and his unpaid order now names her.
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ IsDeleted: true, InStoreCredits: 0 });
  expect(await backend.record('Contacts', 'Alice Morgan')).toMatchObject({ InStoreCredits: 25, TotalPoints: 400 });
  expect((await backend.ledgers('Alice Morgan')).InStoreCredits).toMatchObject([{ ContactId, Amount: 25 }]);
  expect(await backend.sales()).toMatchObject([{ CustomerId: ContactId }]);
});

test.describe('with card processors', () => {
  test.use({ company: { cardMethods: true } });

  test('a saved card is gone only when its processor says so', async ({ page, backend, signIn, till, editor }) => {
    const { ContactId } = await backend.patch('Contacts', 'Alice Morgan', { PaymentTokens: '{"Stripe":"cus_1"}' });
    const card = { Brand: 'visa', Month: 4, Year: 2031 };
    await backend.add('StoredCards', { ...card, Holder: 'cus_1', Last4: '4242' });
    // The two cards hang on different holders, one on the customer's ID at the processor and one
    // on the contact's own ID. The editor has to list both.
    await backend.add('StoredCards', { ...card, Holder: ContactId, Last4: '1111' });
    const deleteCard = async (last4: string) => {
      await editor.root.getByRole('listitem').filter({ hasText: last4 }).getByRole('button').click();
      await answer(page, 'Yes delete');
    };
    await signIn();
    await editCustomer(till, 'Alice Morgan');
    await expect(editor.root.getByText('Saved cards:')).toBeVisible();

    await backend.fail({ path: 'PaymentProcessors/DeleteToken', status: 500, times: 1 });
    await deleteCard('1111');
    await expect(page.getByText('Error deleting card. Please try again later.')).toBeVisible();
    // This second attempt also proves that the card survived the failure, since without its list
    // item there would be nothing to click.
    await deleteCard('1111');
    await expect(editor.root.getByText('1111')).toBeHidden();
    await deleteCard('4242');
    await expect(editor.root.getByText('No payment cards saved.')).toBeVisible();
    expect(await backend.records('StoredCards')).toEqual([]);
  });
});

test('deleting and restoring somebody else leaves the customer on the sale', async ({
  backend,
  signIn,
  shell,
  till,
  contact,
  editor,
}) => {
  await signIn();
  await till.cart.chooseCustomer('Alice Morgan');
  await contact.open('Ben Carter');
  await contact.choose('Edit Customer');
  await editor.button('Delete contact').click();
  // Alice stays on the sale in hand while Ben is deleted and restored from his own page. Neither
  // step may put him on the sale or take her off it.
  await shell.answer('Yes delete');
  await shell.answer('Keep under deleted contact');
  await expect(editor.root).toBeHidden();
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ IsDeleted: true });

  await contact.choose('Edit Customer');
  await editor.button('Restore contact').click();
  await shell.answer('Yes restore');
  await expect(editor.root).toBeHidden();
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ IsDeleted: false });
  await shell.goTo('transact');
  await expect(till.cart.customer).toContainText('Alice Morgan');
});

test.describe('without contacts on the device', () => {
  test.use({ company: { cacheContacts: false } });

  test('a failed look-up does not open the customer of the sale instead', async ({
    backend,
    signIn,
    till,
    contact,
    editor,
  }) => {
    await signIn();
    await till.cart.chooseCustomer('Alice Morgan');
    await contact.open('Ben Carter');
    // The look-up answers with status 200 and null, which is no HTTP error. Alice, who is on the
    // sale, would be the wrong contact to fall back on.
    await backend.fail({ path: 'Contacts', method: 'GET', status: 200, body: null });
    await contact.choose('Edit Customer');
    await expect(editor.root.getByText('Contact not found')).toBeVisible();
    await expect(editor.button('Save contact')).toBeDisabled();
  });
});

test('a card that is scanned in the editor is the searchable ID, and saves nothing', async ({
  page,
  backend,
  signIn,
  till,
  editor,
}) => {
  const { ExtraFieldId } = await backend.add('ExtraFields', { Name: 'Locker', Type: 0, Target: 0 });
  await backend.patch('Registers', 'Front counter', { ExtraFields: JSON.stringify([ExtraFieldId]) });
  await signIn();
  await addNewContact(page, till, 'john smith');
  await expect(editor.field('Phone number')).toBeFocused();
  // Typing stops halfway through the number. The scan must go to the searchable ID without moving
  // focus or leaving characters here, so that 0400 and 111 still join up as 0400111.
  await page.keyboard.type('0400', { delay: 65 });
  await scan(page, 'C7777');
  await expect(editor.field('Searchable ID')).toHaveValue('C7777');
  await page.keyboard.type('111', { delay: 65 });
  await expect(editor.field('Phone number')).toHaveValue('0400111');
  // The first round replaces C7777 from a field that takes no scan itself. The second scans into
  // the ID field, which already holds C8888 and must not end up with it twice.
  for (const place of ['Total points', 'Searchable ID']) {
    await editor.field(place).click();
    await scan(page, 'C8888');
    await expect(editor.field('Searchable ID')).toHaveValue('C8888');
  }
  // An extra field keeps what is scanned into it, so the searchable ID remains C8888.
  await editor.field('Locker').click();
  await scan(page, 'L1234');
  await expect(editor.field('Locker')).toHaveValue('L1234');
  await editor.save();
  const stored = await backend.record<{ Phones: string }>('Contacts', 'John Smith');
  expect(stored).toMatchObject({ SearchableId: 'C8888', ExtraData: expect.stringContaining('L1234') });
  expect(JSON.parse(stored.Phones)).toMatchObject([{ Number: '0400111' }]);
});

test('who has moved is served at the new address, in the sale in hand as in the weeks to come', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  editor,
}) => {
  const town = { CitySuburb: 'Glebe', State: 'NSW', ZipPostCode: '2037', Country: 'Australia' };
  const home = { Street: '12 Wattle Street', ...town, Latitude: -33.8796, Longitude: 151.1849 };
  const { ContactId } = await backend.patch('Contacts', 'Alice Morgan', home);
  const PickupAddress = JSON.stringify({ StreetNumber: home.Street, ...town });
  const DeliveryAddress = JSON.stringify({ StreetNumber: '1 Office Lane', ...town });
  // The addresses are JSON strings inside a JSON string, so reading them back takes two rounds of
  // parsing. Only the pickup is at Alice's home; the delivery goes to an office.
  const TransactionCopy = JSON.stringify({ TransactionId: crypto.randomUUID(), PickupAddress, DeliveryAddress });
  const weekly = { Name: 'Weekly shirts', Days: 7, IsRecurringTransaction: true };
  await backend.add('Subscribers', { ...weekly, ContactId, TransactionCopy });
  await signIn();
  await till.cart.saleMenu('Transaction type', 'Pickup & Delivery');
  await editCustomer(till, 'Alice Morgan');
  await editor.field('Street').fill('5 Ocean Parade');
  const located = page.waitForResponse(/maps\/places/);
  await editor.save();
  await located;
  await expect(page.getByRole('dialog', { name: 'Recurring transactions' })).toContainText(
    'Still going to 12 Wattle Street, Glebe, NSW 2037, Australia: "Weekly shirts".',
  );
  await shell.answer('Change address');

  await till.grid.pick('Shirt');
  await till.cart.pay();
  await till.pay.onAccount();
  await expect(till.summary.title).toBeVisible();
  // On the map this is not where the old house stands.
  const moved = { StreetNumber: '5 Ocean Parade', Latitude: expect.closeTo(-33.8786, 5) };
  const addressIn = (text: unknown) => JSON.parse(String(text)) as Record<string, unknown>;
  const [order] = await backend.sales();
  // Five decimals allow a difference of 0.000005, and the old latitude, -33.8796, is 0.001 away. A
  // new street with the old coordinates would thus fail.
  for (const trip of ['PickupAddress', 'DeliveryAddress']) expect(addressIn(order[trip])).toMatchObject(moved);
  const [schedule] = await backend.records('Subscribers');
  const template = addressIn(schedule['TransactionCopy']);
  expect(addressIn(template['PickupAddress'])).toMatchObject(moved);
  // Compared as a whole string: the office was not the old home, so it must come through
  // untouched.
  expect(template['DeliveryAddress']).toBe(DeliveryAddress);
});

test('who takes the place of the wrong customer is served at their own address', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  // Both homes get the same coordinates, so the street alone tells them apart.
  const livesAt = (name: string, Street: string) =>
    backend.patch('Contacts', name, { Street, Latitude: -33.8796, Longitude: 151.1849 });
  await livesAt('Alice Morgan', '12 Wattle Street');
  await livesAt('Ben Carter', '7 Harbour Road');
  await signIn();
  await till.cart.saleMenu('Transaction type', 'Pickup & Delivery');
  await till.grid.pick('Shirt');
  await till.cart.chooseCustomer('Alice Morgan');
  await till.cart.chooseCustomer('Priya Patel');
  await till.cart.pay();
  // Priya has no address on record, so the field has to open for typing and not keep Alice's
  // street from the customer before.
  await expect(page.getByLabel('Pickup address'), 'hers is not known').toBeEditable();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await till.cart.chooseCustomer('Ben Carter');
  await till.cart.pay();
  await till.pay.onAccount();
  await expect(till.summary.title).toBeVisible();
  const home = expect.stringContaining('7 Harbour Road');
  expect(await backend.sales()).toMatchObject([{ PickupAddress: home, DeliveryAddress: home }]);
});
