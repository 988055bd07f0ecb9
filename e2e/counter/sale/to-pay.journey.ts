/*
 * Takes sales at the counter from the cart to the pay page, and checks what becomes of them when a
 * discount, a payment, the customer or a schedule changes on the way. The steps are done on the
 * page through the till and shell fixtures. The backend fixture prepares labels and settings,
 * holds or drops replies, moves the time on, and tells afterwards what was stored. After a part
 * payment the tests wait for the new amount due before they go on, because the till works it out
 * anew.
 */
import { TriggerAction } from '@model/templates/trigger-action';
import { expect, test } from '../../fixtures';
import { ringUp } from '../checkout/sales';
import { sendOn } from '../transaction-list/orders';
import { CEDAR_HANGER, makeAutomatic } from './shop';

// Both labels fit the first sale, so the till asks which to use. The hanger costs $12.00, and 25%
// off makes it $9.00. That was the customer's one use of the Staff label, so the second sale gets
// the 10% without a question and costs $10.80.
test('automatic discounts are chosen between, and a one-time label is given once', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await makeAutomatic(backend, 'Seniors 10%');
  await makeAutomatic(backend, 'Staff 25%', { MaxUsesPerCustomer: 1 });
  await signIn();
  const sellHanger = async () => {
    await till.cart.chooseCustomer('Ben Carter');
    await till.cart.scan(CEDAR_HANGER);
    await till.cart.pay();
  };

  await sellHanger();
  await page.getByRole('dialog', { name: 'Automatic discounts' }).getByRole('radio', { name: 'Staff 25%' }).check();
  await shell.answer('Continue');
  await till.pay.cash();
  await till.summary.finish();

  await sellHanger();
  // Being on the pay page already shows that no choice of discounts stood in between.
  await expect(page).toHaveURL(/\/app\/transact\/pay$/);
  await till.pay.cash();
  await till.summary.finish();
  expect(await backend.sales()).toMatchObject([{ Payments: [{ Amount: 9 }] }, { Payments: [{ Amount: 10.8 }] }]);
});

// The coat costs $28.00 and the customer has $25.00 of credit, so 26 is refused, while 20 goes
// through and leaves $8.00. While that payment stands the customer cannot be removed; once it is
// deleted, the full $28.00 is due again and the removal works.
test('a payment by credit is capped, and holds the customer until it is deleted @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Coat'], 'Ben Carter');
  await till.pay.by('Store credit', 26);
  await expect(shell.toast('Maximum amount can be paid by in-store credit is:$25.00')).toBeVisible();
  // Holding the contact requests keeps the payment under way for long enough to see the amount
  // field locked.
  await backend.hold({ path: 'Contacts' });
  await till.pay.by('Store credit', 20);
  // What is typed now would make way for the new amount due.
  await expect(till.pay.amount).toBeDisabled();
  await backend.release();
  await expect(till.pay.amount).toHaveValue(/^8/);
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(till.cart.payButton).toContainText('$8.00');

  await till.cart.customerMenu('Remove Ben Carter');
  await expect(
    shell.toast('Cannot remove the customer. Remove the payment(s) made via "In-Store Credit"'),
  ).toBeVisible();
  await page.getByRole('button', { name: 'Payments' }).click();
  await page.getByRole('button', { name: 'Delete the Store credit payment' }).click();
  await expect(till.cart.payButton).toContainText('$28.00');
  await till.cart.customerMenu('Remove Ben Carter');
  await expect(till.cart.customer).toBeHidden();
});

// Of $28.00, credit takes 3 and cash 10, which leaves 25 and then 15. Only the cash is named as
// money to hand back, and no sale is stored.
test('a sale that is cancelled after a part was paid names what to hand back', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Coat'], 'Ben Carter');
  await till.pay.by('Store credit', 3);
  await expect(till.pay.amount).toHaveValue(/^25/);
  await till.pay.cash(10);
  await expect(till.pay.amount).toHaveValue(/^15/);
  await till.cart.saleMenu('Cancel');
  await expect(page.getByRole('dialog')).toContainText('$10.00 by Cash was not recorded, and must be given back.');
  await expect(page.getByRole('dialog')).not.toContainText('Store credit');
  await shell.answer('OK');
  await expect(till.cart.lines).toHaveCount(0);
  expect(await backend.sales()).toEqual([]);
});

// The first payment is made while another customer is on the sale, yet that customer ends with no
// points, and the one chosen before the last payment has them.
test('points go to the customer for whom the sale ends up', async ({ page, backend, signIn, till }) => {
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Coat'], 'Alice Morgan');
  await till.pay.by('Member card', 5);
  await expect(till.pay.amount).toHaveValue(/^23/);
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await till.cart.chooseCustomer('Ben Carter');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  expect(await backend.record('Contacts', 'Alice Morgan')).toMatchObject({ TotalPoints: 0 });
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ TotalPoints: 405 });
});

test('a sale becomes a recurring transaction, and another a subscription', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const { RegisterId } = await backend.record('Registers', 'Front counter');
  await backend.patch('PaymentMethods', 'Bank transfer', { EcommerceRegisterId: RegisterId });
  await sendOn(backend, TriggerAction.SUBSCRIPTION_ADDED, 'email', { Type: 0, Template: 'Welcome' });
  await signIn();
  const schedule = async (entry: string, name: string, months = 1) => {
    await till.cart.saleMenu(entry);
    // The pattern fits the name field of both dialogs, whatever word comes before "name".
    await page.getByRole('textbox', { name: / name/ }).fill(name);
    await page.getByLabel('Interval months').fill(String(months));
    await shell.answer('Done');
  };

  await till.grid.pick('Shirt');
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
  // Without a customer on the sale, this entry leads to the contact search first. Once a contact
  // is picked, schedule chooses the entry again to reach the form.
  await till.cart.saleMenu('Create recurring transaction');
  await page.getByRole('combobox', { name: 'Search / Add new contact' }).fill('Alice');
  await page.getByRole('option', { name: 'Alice Morgan' }).click();
  // The replies get lost and not the requests, so the till reports an error about something that
  // the backend has stored.
  await backend.dropReply({ path: 'Subscribers', method: 'POST', times: 11 });
  await schedule('Create recurring transaction', 'Yearly shirt', 12);
  await expect(shell.toast('Error saving the transaction.')).toBeVisible({ timeout: 60_000 });
  // It was stored, and has billed its first period.
  await backend.advance(0);
  // The second try has another name and interval. The list of subscribers further down holds only
  // this one, so it took the place of the yearly one and did not join it.
  await schedule('Create recurring transaction', 'Monthly shirt');
  await expect(shell.toast('Recurring transaction created successfully')).toBeVisible();
  await expect(till.cart.total).toHaveText('$0.00');
  // No month is as short as 27 days, so there is still just the first bill, and the failed try has
  // not added one of its own.
  await backend.advance(27);
  expect(await backend.sales()).toHaveLength(1);
  await backend.advance(32);
  expect(await backend.sales()).toHaveLength(2);

  await till.cart.chooseCustomer('Ben Carter');
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
  await backend.dropReply({ path: 'Transactions', method: 'POST', times: 11 });
  await schedule('Create subscription', 'Yearly trousers', 12);
  await expect(shell.toast('Error saving the transaction.')).toBeVisible({ timeout: 60_000 });
  await schedule('Create subscription', 'Monthly trousers');
  await expect(shell.toast('Subscription created successfully')).toBeVisible();
  // The list must match in length too, so the recurring transaction made before has sent no such
  // email.
  await expect
    .poll(async () => (await backend.outbox()).emails)
    .toMatchObject([{ Recipient: 'ben.carter@example.com', Copy: 'Welcome' }]);

  const subscribers = await backend.records('Subscribers');
  expect(subscribers).toMatchObject([
    {
      Name: 'Monthly shirt',
      Months: 1,
      IsRecurringTransaction: true,
      TransactionCopy: expect.stringContaining('Shirt'),
    },
    { Name: 'Monthly trousers', Months: 1, TransactionCopy: expect.stringContaining('Trousers') },
  ]);
  // The first two sales are the billed periods of the shirt, which leaves exactly one for the
  // subscription despite its failed first try.
  expect((await backend.sales()).slice(2)).toMatchObject([
    {
      SubscriberId: subscribers[1]['SubscriberId'],
      TransactionStatuses: expect.arrayContaining([expect.objectContaining({ Status: 50 })]),
    },
  ]);
});

test('goods of the next customer are not lost with a sale that is becoming a recurring transaction', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await till.cart.chooseCustomer('Ben Carter');
  await till.grid.pick('Shirt');
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
  await till.cart.saleMenu('Create recurring transaction');
  await page.getByRole('textbox', { name: / name/ }).fill('Monthly shirt');
  await page.getByLabel('Interval months').fill('1');
  await backend.hold({ path: 'Subscribers', method: 'POST' });
  await shell.answer('Done');
  // The request must have reached the backend before the click on Transact, or the test would not
  // catch the sale halfway.
  await expect.poll(() => backend.calls('Subscribers')).toHaveLength(1);
  // With force, Playwright skips its checks that the entry can be clicked. The till is expected to
  // stay on the pay page until the reply is in, so that the trousers go into an emptied cart and
  // come to $12.00 on their own.
  await shell.menuEntry('Transact').click({ force: true });
  await expect(till.pay.root).toBeVisible();
  await backend.release();
  await expect(till.cart.lines).toHaveCount(0);
  await till.grid.pick('Trousers');
  await expect(till.cart.total).toHaveText('$12.00');
});
