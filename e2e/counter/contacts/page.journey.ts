/*
 * Follows a customer's own page through its sales, credits, recurring transactions, merging,
 * printing and mailing. Orders are seeded in the backend or rung up at the till, and the page must
 * show their sums, keep up with changes made elsewhere, and tell a failure from a success. The
 * till, the editor and the contact page hand over to one another, so a test often leaves the page
 * and comes back to it. Totals build on a shirt at $6.50, the $42.00 of the goods rung up, and Ben
 * Carter's $25.00 of credit.
 */
import { SyncStatus } from '@core/storage/sync-status';
import { mergeTests } from '@playwright/test';
import { test as desktop } from '../../desktop/fixtures';
import { expect } from '../../fixtures';
import { localRows } from '../../local-rows';
import { expectAccessible } from '../../screen-checks';
import { GOODS, ringUp } from '../checkout/sales';
import { ContactPage } from '../../pages/contact-page';
import { Till } from '../../pages/till';
import { orderShirts, test } from './fixtures';

test('a customer’s sales are paged, sorted and summed up by the back-end', async ({
  page,
  backend,
  signIn,
  history,
  contact,
  till,
  shell,
}) => {
  // Triples the time limit, as 25 orders are seeded one after another.
  test.slow();
  for (let count = 0; count < 25; count++) await orderShirts(backend, 'Alice Morgan', count === 3 ? 4 : 1);
  // Reads the latest request's query, so the tests below see what the page asked of the backend
  // and not just what it drew.
  const lastQuery = async () => (await backend.calls('Transactions/GetByCustomerId')).at(-1)?.query;
  await signIn();
  await history.open();
  await history.box.fill('Alice');
  await page.getByRole('option', { name: 'Alice Morgan' }).click();

  // One order has four shirts and 24 have one, which makes 28 items, and 28 times $6.50 is
  // $182.00. Ten rows fit on a page, so these sums cannot come from the visible rows.
  await expect(contact.totals).toHaveText([
    'Transactions Qty: 25',
    'Unpaid transactions: 25',
    'Uncollected items: 28',
    'Total transactions: $182.00',
    'Outstanding balance: $182.00',
  ]);
  await expectAccessible(page, 'contact');
  await contact.button('Next page').click();
  await expect
    .poll(lastQuery)
    .toMatch(
      /&fromDateString=&toDateString=&pageSize=10&skip=10&sortBy=TransactionDateTime&isDecending=true&sameStoreOnly=false$/,
    );
  await contact.list.choose('Sort', 'Total due');
  // A new order of rows starts again at the first page: skip falls from 10 to 0. The four shirts,
  // at $26.00, come out on top.
  await expect.poll(lastQuery).toContain('skip=0&sortBy=TotalDue');
  await expect(contact.list.rows.first()).toContainText('$26.00');

  await contact.list.rows.first().getByRole('button', { name: 'Transaction actions' }).click();
  await page.getByRole('menuitem', { name: /^Pay/ }).first().click();
  await till.settlement.cash();
  await till.settlement.finish();
  // Paying the large order takes $26.00 off the $182.00. Marking one more as paid takes off
  // another $6.50, which leaves $149.50.
  await expect(contact.totals.last()).toHaveText('Outstanding balance: $156.00');
  await contact.list.rows.first().getByRole('checkbox').check();
  await contact.list.batch('Mark paid');
  await shell.answer('Cash');
  await expect(contact.totals.last()).toHaveText('Outstanding balance: $149.50');

  // Moves off the first page beforehand, so that the later skip=0 shows that a new page size or
  // date filter leads back to the start.
  await contact.button('Next page').click();
  await contact.root.getByRole('combobox', { name: /per page/i }).press('Enter');
  await page.getByRole('option', { name: '25', exact: true }).click();
  await contact.root.getByRole('radio', { name: 'Filter by date' }).click();
  await contact.button('Refresh').click();
  await expect.poll(lastQuery).toMatch(/fromDateString=\d.*&pageSize=25&skip=0/);
  await expect(contact.list.rows).toHaveCount(25);

  await contact.choose('Add new transaction');
  await expect(till.cart.customer).toContainText('Alice Morgan');
});

test('an open page follows what is paid on another device, also while its own line is down', async ({
  page,
  context,
  backend,
  signIn,
  contact,
  otherDevice,
}) => {
  for (const quantity of [1, 2]) await orderShirts(backend, 'Alice Morgan', quantity);
  await signIn();
  await contact.open('Alice Morgan');
  // One shirt and two shirts: $6.50 and $13.00. The newest order comes first, so the other device
  // pays the $13.00 and $6.50 remains.
  await expect(contact.totals.last()).toHaveText('Outstanding balance: $19.50');

  await signIn({ on: otherDevice });
  const theirs = new ContactPage(otherDevice);
  const otherTill = new Till(otherDevice);
  await theirs.open('Alice Morgan');
  // Stops with the payment dialog open, so that the second payment can be completed after the
  // first page has lost its line.
  const beginToPay = async () => {
    await theirs.list.rows.first().getByRole('button', { name: 'Transaction actions' }).click();
    await otherDevice.getByRole('menuitem', { name: /^Pay/ }).first().click();
    await expect(otherTill.settlement.root).toBeVisible();
  };
  await beginToPay();
  await otherTill.settlement.cash();
  await otherTill.settlement.finish();
  await expect(contact.totals.last()).toHaveText('Outstanding balance: $6.50');
  await expect(contact.list.rows.first()).toContainText('Paid');

  await theirs.list.choose('Sort', 'Total due');
  await beginToPay();
  // After three seconds without a line the till leads to the cart, so the page only just misses the payment.
  const missed = page.waitForEvent('requestfailed');
  // Cut off at the last moment, with the other till one press away from being paid. The line
  // returns once a request has failed, and the page must then catch up by itself.
  await context.setOffline(true);
  await otherTill.settlement.cash();
  await missed;
  await context.setOffline(false);
  await expect(contact.totals.last()).toHaveText('Outstanding balance: $0.00');
});

test('a credit change is pending until it is applied, and its spending leads to the sale', async ({
  page,
  backend,
  signIn,
  shell,
  contact,
  editor,
  till,
}) => {
  // Held back so that the new entry stays pending long enough to be seen, until the ledgers are
  // released below.
  await backend.holdLedgers();
  await signIn();
  await contact.open('Ben Carter');
  await contact.choose('Edit Customer');
  await editor.field('Total in-store credit').fill('50');
  await editor.root.getByRole('combobox', { name: /reason/i }).press('Enter');
  await page.getByRole('option', { name: 'Goodwill' }).click();
  await editor.save();
  await expect(shell.toast('In-store credit adjusted by $25.00.')).toBeVisible();
  // The contact is saved first, still with its old 25, and the ledger entry for the other 25
  // follows. Order and number are both fixed here: a PUT with 50, or a second entry, would fail.
  expect(
    (await backend.calls()).filter(({ method, path }) => method === 'PUT' || path === 'InStoreCredits'),
  ).toMatchObject([
    { method: 'PUT', body: { InStoreCredits: 25 } },
    { method: 'POST', body: { Amount: 25, Notes: 'Goodwill' } },
  ]);

  // The new entry stands above the older one. While it is pending the page announces +$25.00 apart
  // from the balance, which reads $50.00 once it is applied.
  await contact.tab('In-store credits').click();
  await expect(contact.rows).toContainText(['Pending', 'Applied']);
  await expect(contact.root).toContainText('Pending: +$25.00 (applies within a minute)');
  await backend.releaseLedgers();
  await expect(contact.rows).toContainText(['Applied', 'Applied']);
  await expect(contact.root).toContainText('Balance: $50.00');

  await contact.choose('Add new transaction');
  await ringUp(till, 'Shop', GOODS);
  await till.pay.by('Store credit');
  await till.summary.finish();
  await contact.open('Ben Carter');
  await contact.tab('In-store credits').click();
  // The goods cost $42.00, which the balance of $50.00 covers. The button in that row has to open
  // the very sale that spent the credit.
  await expect(contact.rows.first()).toContainText('-$42.00');
  await contact.rows.first().getByRole('button').click();
  await expect(page.locator('transaction')).toContainText('Cedar hanger');
});

test('credit that is raised offline arrives once', async ({ page, backend, signIn, shell, contact, editor, till }) => {
  // Counts the rows on the device that are still marked for sending. Contacts lie in the company's
  // database and credit entries in the store's, hence the database parameter.
  const waiting = async (database: string, table: string) =>
    (await localRows(page, database, table)).filter((row) => row['SyncStatus'] === SyncStatus.Sync);
  await signIn();
  await till.cart.chooseCustomer('Ben Carter');
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await till.cart.customerMenu('View details');
  await contact.choose('Edit Customer');
  await expect(editor.field('Total points')).toBeDisabled();
  await editor.field('Total in-store credit').fill('35');
  await editor.root.getByRole('combobox', { name: /reason/i }).press('Enter');
  await page.getByRole('option', { name: 'Goodwill' }).click();
  await editor.save();
  await expect.poll(() => waiting(backend.companyId, 'Contacts')).toHaveLength(1);
  await expect.poll(() => waiting(backend.storeId, 'InStoreCredits')).toHaveLength(1);

  await backend.comeBack();
  // Once the entry has left the queue, the balance must be 35, that is 25 plus 10. Counting the
  // raise both in the contact and in the ledger would make it 45.
  await expect.poll(() => waiting(backend.storeId, 'InStoreCredits'), { timeout: 30_000 }).toEqual([]);
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ InStoreCredits: 35 });
});

test('after a merge the page shows the survivor with both sets of sales', async ({
  page,
  backend,
  signIn,
  shell,
  contact,
  editor,
}) => {
  await orderShirts(backend, 'Alice Morgan');
  await orderShirts(backend, 'Ben Carter');
  await backend.setPermissions('Owner', { 386: false, 387: false, 389: false });
  await signIn();
  await contact.open('Ben Carter');
  await contact.choose('Edit Customer');
  await editor.button('Delete contact').click();
  await shell.answer('Yes delete');
  await shell.answer('Transfer to another contact');
  await page.getByPlaceholder('Find contact to merge into').fill('Alice');
  await page.getByRole('option', { name: 'Alice Morgan' }).click();

  await expect(contact.title).toHaveText('Alice Morgan');
  await expect(contact.list.rows).toHaveCount(2);
  // The list is matched whole, so no other total may appear for this role, although both orders
  // are unpaid. Two shirts make $13.00.
  await expect(contact.totals).toHaveText(['Transactions Qty: 2', 'Total transactions: $13.00']);
});

test('a group lists its members’ sales, and a referrer those that they brought', async ({
  backend,
  signIn,
  contact,
}) => {
  await orderShirts(backend, 'Daniel Okafor');
  const { TransactionId } = await orderShirts(backend, 'Alice Morgan');
  const { ContactId } = await backend.patch('Contacts', 'Priya Patel', { ContactType: 20 });
  // Ties Alice's order to Priya as the one who brought it; Priya has no sale of her own here.
  await backend.patch('Transactions', String(TransactionId), { ReferrerContactId: ContactId });
  await signIn();

  await contact.open('Seaview Hotel');
  await expect(contact.list.rows).toContainText(['Daniel Okafor']);
  // One request covers the whole group. The order added next must then show up without the page
  // being opened again.
  expect(await backend.calls('Transactions/GetByCustomerIds')).toHaveLength(1);
  await orderShirts(backend, 'Daniel Okafor');
  await expect(contact.list.rows).toHaveCount(2);
  await contact.tab('Group transactions').click();
  await expect(contact.totals).toHaveCount(0);
  await contact.tab('Transactions').click();
  await contact
    .button(/^Daniel Okafor/)
    .first()
    .click();
  // Pressing a member's name turns the page to that member, who is no group: the group tab goes,
  // and the totals count both of Daniel's orders.
  await expect(contact.title).toHaveText('Daniel Okafor');
  await expect(contact.tab('Group transactions')).toBeHidden();
  await expect(contact.totals.first()).toHaveText('Transactions Qty: 2');

  await contact.find('Priya Patel');
  await contact.tab('Referred transactions').click();
  await contact.button(/^Alice Morgan/).click();
  await expect(contact.title).toHaveText('Alice Morgan');
  // From the referrer's list the page must land on Alice's own sales, not stay on the tab where
  // the name was pressed.
  await expect(contact.tab('Transactions')).toHaveAttribute('aria-selected', 'true');
  await expect(contact.list.rows).toHaveCount(1);
});

test('a recurring transaction is edited and deleted, unless it has been billed', async ({
  page,
  backend,
  signIn,
  shell,
  contact,
  till,
}) => {
  test.slow();
  const schedule = async (name: string) => {
    await ringUp(till, 'Shop', GOODS, 'Alice Morgan');
    await till.cart.saleMenu('Create recurring transaction');
    await page.getByRole('textbox', { name: / name/ }).fill(name);
    await page.getByLabel('Interval days').fill('7');
    await shell.answer('Done');
    // An empty cart shows that the sale has become a template, and lets the next one be rung up
    // from nothing.
    await expect(till.cart.total).toHaveText('$0.00');
  };
  const row = (name: string) => contact.root.getByRole('listitem').filter({ hasText: name });
  const press = (name: string, button: string) => row(name).getByRole('button', { name: button, exact: true }).click();
  const openTab = async () => {
    await till.cart.chooseCustomer('Alice Morgan');
    await till.cart.customerMenu('View details');
    await contact.tab('Recurring transactions').click();
  };
  const remove = async (name: string) => {
    await press(name, 'Delete');
    await page.getByRole('button', { name: 'Delete permanently' }).click();
  };
  await signIn();
  await schedule('Billed');
  // Takes 'Billed' past its interval of 7 days before 'Fresh' exists, so that one schedule has
  // sales behind it and the other has none. That difference decides below which of them may be
  // deleted.
  await backend.advance(8);
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 42 }, { Calc_TotalDue: 42 }]);
  await schedule('Fresh');
  await openTab();

  // The failure comes as status 200 with null, so the page has to look at the body. It must keep
  // the old 7 days in the list and the typed 14 in the dialog, so that a second Done is enough.
  await backend.fail({ path: 'Subscribers/1', method: 'PUT', status: 200, body: null, times: 1 });
  await press('Fresh', 'Edit');
  await page.getByLabel('Interval days').fill('14');
  await shell.answer('Done');
  await expect(shell.toast('Could not save the subscription')).toBeVisible();
  await expect(row('Fresh')).toContainText('$42.00 - Every 7 days | Alice Morgan');
  await expect(page.getByLabel('Interval days')).toHaveValue('14');
  await shell.answer('Done');
  await expect(row('Fresh')).toContainText('Every 14 days');

  await press('Fresh', 'Edit');
  await expect(page.getByLabel('Interval days')).toHaveValue('14');
  await shell.answer('Edit');
  await till.grid.showLayout('Shop');
  await till.grid.pick('Cedar hanger');
  await page.getByRole('button', { name: 'Save Subscription' }).click();
  await expect(shell.toast('Subscription saved successfully.')).toBeVisible();
  await expect(till.cart.total).toHaveText('$0.00');
  await openTab();
  // Any price that does not start with 42 will do: the added hanger must have changed the total,
  // while the interval of 14 days survives the trip through the till.
  await expect(row('Fresh')).toContainText(/\$(?!42)[\d.]+ - Every 14 days/);

  // Refused because its sales exist. 'Fresh' meets a failure of the backend instead, stays listed,
  // and goes on the second try.
  await remove('Billed');
  await expect(shell.toast('cannot be deleted. Delete the transactions first.')).toBeVisible();
  await backend.fail({ path: 'Subscribers', method: 'DELETE', status: 200, body: null, times: 1 });
  await remove('Fresh');
  await expect(shell.toast('Could not delete the subscription')).toBeVisible();
  await remove('Fresh');
  await expect(row('Fresh')).toBeHidden();
  expect(await backend.records('Subscribers')).toMatchObject([{ Name: 'Billed' }]);
});

test('the recurring orders of a deleted customer are paused, and whoever deletes them is told', async ({
  page,
  backend,
  signIn,
  shell,
  contact,
  editor,
}) => {
  const { ContactId } = await backend.record('Contacts', 'Ben Carter');
  // One recurring order and one plain subscription: deleting the customer has to pause both kinds.
  for (const [Name, IsRecurringTransaction] of [
    ['Weekly shirts', true],
    ['Club', false],
  ]) {
    const schedule = { Days: 7, IsActive: true, NextDueDateTime: new Date().toISOString() };
    const TransactionCopy = '{"TransactionId":"template"}';
    await backend.add('Subscribers', { Name, ContactId, IsRecurringTransaction, TransactionCopy, ...schedule });
  }
  await signIn();
  await contact.open('Ben Carter');
  await contact.choose('Edit Customer');
  await editor.button('Delete contact').click();
  await shell.answer('Yes delete');
  await shell.answer('Keep under deleted contact');
  await expect(page.getByRole('dialog', { name: 'Recurring transactions' })).toContainText(
    'Paused, since Ben Carter was deleted: "Weekly shirts", "Club".',
  );
  await shell.answer('OK');
  // Both were due at once and every 7 days, so had either stayed active, 30 days would have left
  // sales behind.
  await backend.advance(30);
  expect(await backend.sales()).toEqual([]);
  expect(await backend.records('Subscribers')).toMatchObject([{ IsActive: false }, { IsActive: false }]);
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('another store’s subscription can be read but not saved', async ({ page, backend, signIn, shell, contact }) => {
    const { ContactId } = await backend.record('Contacts', 'Alice Morgan');
    const subscription = { ContactId, Name: 'Shirts', Months: 1, TransactionCopy: '{}' };
    // Belongs to the second store, while the till is signed in at the first.
    await backend.add('Subscribers', subscription, backend.storeIds[1]);
    await signIn();
    await contact.open('Alice Morgan');
    await contact.tab('Subscriptions').click();
    await contact.button('Edit').click();
    await expect(page.getByLabel('Interval days')).toBeDisabled();
    await shell.answer('Done');
    await expect(shell.toast('This subscription belongs to ')).toBeVisible();
    // The refusal happens on the page itself: no request for this subscription reaches the
    // backend.
    expect(await backend.calls('Subscribers/1')).toEqual([]);
  });
});

// Merging gives one test both the contact page and the printer fixture, which come from separate
// sets.
mergeTests(test, desktop)(
  'a customer is printed and mailed through a template',
  async ({ backend, printer, signIn, shell, contact }) => {
    await backend.patch('PrintTemplates', 'Customer card', { PrinterInterface: 2, PrinterName: printer.address });
    await backend.patch('Contacts', 'Ben Carter', { Email: '' });
    await signIn();
    await contact.open('Alice Morgan');
    await contact.choose('Print using...', 'Customer card');
    // The printer records its jobs as hexadecimal text, so the expected part is written that way
    // too. The array allows a single job.
    await expect.poll(printer.hexJobs).toEqual([expect.stringContaining('41 6C 69 63 65')]);
    await contact.choose('Email using...', 'Welcome');
    await expect(shell.toast('Email sent to alice.morgan@example.com')).toBeVisible();

    await contact.find('Ben Carter');
    await contact.choose('Email using...', 'Welcome');
    await expect(shell.toast('Customer has no email address.')).toBeVisible();
    // Ben's attempt must leave nothing in the outbox: the email to Alice is the sole entry.
    expect((await backend.outbox()).emails).toMatchObject([{ Copy: expect.stringContaining('Hi Alice') }]);
  },
);

test('a failed change of a balance has the last word, and a lost reply is not called unchanged', async ({
  page,
  backend,
  signIn,
  shell,
  contact,
  editor,
}) => {
  await signIn();
  await contact.open('Ben Carter');
  await contact.choose('Edit Customer');
  await editor.field('Total in-store credit').fill('50');
  await editor.root.getByLabel(/^Total.* points/i).fill('500');
  // Wait for both reason boxes first, as all() takes what is there at that moment and would
  // otherwise miss a box that appears late.
  await expect(editor.root.getByRole('combobox', { name: /reason/i })).toHaveCount(2);
  for (const reason of await editor.root.getByRole('combobox', { name: /reason/i }).all()) {
    await reason.press('Enter');
    await page.getByRole('option').first().click();
    // The list has to close before the next box is opened, or the next option might be picked from
    // the old list.
    await expect(page.getByRole('listbox')).toBeHidden();
  }
  // Two kinds of failure in one save. The credit is plainly refused in the body, while the points
  // get no reply and may have been changed. One message has to report both, the first as failed
  // and the second as unknown.
  await backend.fail({ path: 'InStoreCredits', status: 200, body: { Error: 'No' } });
  await backend.dropReply({ path: 'Contacts/AdjustLoyaltyPoints' });
  await editor.save();
  await expect(shell.toast(/Unable to adjust the in-store credit.*unknown whether the loyalty points/)).toBeVisible();
});

test('a role that may not edit customers is refused on their page too', async ({
  backend,
  signIn,
  shell,
  contact,
  editor,
}) => {
  // Taken away before sign-in. The menu still offers the entry, so the refusal must come on
  // pressing it, with a message and without the editor opening.
  await backend.setPermissions('Manager', { 312: false });
  await signIn({ as: 'manager' });
  await contact.open('Ben Carter');
  await contact.choose('Edit Customer');
  await expect(shell.toast('You do not have permission to edit the customer.')).toBeVisible();
  await expect(editor.root).toBeHidden();
});
