/*
 * Undoes stored sales by voiding, returning or deleting them, and checks that money, stock, credit
 * and points go back once and no further. A void or a return stores a second sale with negative
 * amounts and also marks the original, so the tests look at both. Several of them break the
 * process off first, by a declined card, a cancelled cart or a failing service, and then see what
 * was left behind. The company of every test here has card methods.
 */
import { addOrder, ALICE, expect, STATUS, statuses, type StoredSale, test } from './fixtures';

const { PAID, VOIDED, COMPLETED, RETURNED } = STATUS;

test.use({ company: { cardMethods: true } });

test('a void refunds the card once, gives back stock, credit and points, and is deleted with its sale @main', async ({
  backend,
  signIn,
  shell,
  history,
  till,
  dialog,
}) => {
  // Credit, points and stock, in this order. The sale takes them from 25, 400 and 40 to 22, 360
  // and 39, and the void has to bring them back.
  const balances = async () => {
    const { InStoreCredits, TotalPoints } = await backend.record('Contacts', 'Ben Carter');
    return [InStoreCredits, TotalPoints, (await backend.record('Items', 'Cedar hanger'))['Stock']];
  };
  await signIn();
  await till.cart.chooseCustomer('Ben Carter');
  await till.grid.showLayout('Shop');
  await till.grid.pick('Cedar hanger');
  await till.cart.pay();
  await till.pay.by('Store credit', 3);
  await expect(till.pay.amount).toHaveValue('9.00');
  await till.pay.by('Loyalty points', 2);
  await expect(till.pay.amount).toHaveValue('7.00');
  // Without an amount the terminal takes the rest: $12.00 less 3 of credit and 2 of points is
  // $7.00.
  await till.pay.by('Pay terminal');
  await till.summary.finish();
  expect(await balances()).toEqual([22, 360, 39]);

  // The refund fails first. Status and balances must then be as before the try, so that the void
  // can be repeated.
  await backend.scriptTerminal({ outcome: 'decline' });
  await dialog.open('Ben Carter');
  await dialog.choose('Void');
  await shell.answer('Refund $7.00 and void');
  await expect(shell.toast('The card refund was not successful.')).toBeVisible();
  expect([await statuses(backend), await balances()]).toEqual([[[PAID, COMPLETED]], [22, 360, 39]]);

  await dialog.open('Ben Carter');
  await dialog.choose('Void');
  await shell.answer('Refund $7.00 and void');
  await expect(shell.toast('Transaction voided')).toBeVisible();
  await expect(history.list.rows.filter({ hasText: 'Voided' })).toHaveCount(2);

  const charges = await backend.charges();
  // One charge and one refund: the declined try has left no entry of its own.
  expect(charges.map(({ amount }) => amount)).toEqual([7, -7]);
  expect([await statuses(backend), await balances()]).toEqual([
    [[PAID, COMPLETED, VOIDED], [VOIDED]],
    [25, 400, 40],
  ]);
  expect((await backend.sales()).at(1)).toMatchObject({
    TransactionDetails: [{ Quantity: -1 }],
    Payments: [{ Amount: -3 }, { Amount: -2 }, { Amount: -7, ProcessorRef: charges[1]?.processorRef }],
  });

  // The sale that reverses the first shows negative amounts, so this filter leaves just the
  // original. Playwright would refuse to click if two buttons matched.
  await history.list.rows
    .filter({ hasNotText: '-$' })
    .getByRole('button', { name: /^Open / })
    .click();
  await dialog.choose('Permanently delete');
  await shell.answer('Yes, delete permanently');
  await expect(history.list.rows).toHaveCount(0);
  // Deleting the original removes its reversal too, and the balances stay put, since the void has
  // already given everything back.
  expect([await backend.sales(), await balances()]).toEqual([[], [25, 400, 40]]);
});

test('a return is saved only when it is paid out @main', async ({ page, backend, signIn, shell, till, dialog }) => {
  await backend.patch('Items', 'Wash and fold', { ProgressTracking: false, CollectionTracking: false });
  const lines = [
    { item: 'Cedar hanger', quantity: 2 },
    { item: 'Wash and fold', amount: 2 },
  ];
  await addOrder(backend, { state: 'paid', lines });
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Refund / Return');
  await expect(page).toHaveURL(/\/app\/transact\/cart/);
  await expect(till.cart.total).toContainText('-$33.60');
  await till.cart.saleMenu('Cancel');
  await expect(till.cart.lines).toHaveCount(0);
  expect(await statuses(backend)).toEqual([[PAID, COMPLETED]]);

  await dialog.open(ALICE);
  await dialog.choose('Refund / Return');
  await page.getByRole('button', { name: 'Quantity of Cedar hanger: -2' }).click();
  // Only two were sold, so 20 is cut down to 2 and the total stays at -$33.60. A positive number
  // is typed, and the till keeps it as a return.
  await page.getByLabel('Quantity', { exact: true }).fill('20');
  await shell.answer('Set');
  await expect(till.cart.total).toContainText('-$33.60');
  // Of another sale.
  await till.grid.pick('Shirt');
  // The shirt was not part of the order, so returning it as well would pay out more than the order
  // brought in. The till turns that down when the sale is put on account.
  await page.getByRole('button', { name: 'Quantity of Shirt: 1' }).click();
  await page.getByLabel('Quantity', { exact: true }).fill('-1');
  await shell.answer('Set');
  await till.cart.pay();
  await expect(till.pay.button('Layby')).toBeDisabled();
  await till.pay.onAccount();
  await expect(shell.toast('A return cannot give back more than was paid.')).toBeVisible();
  await shell.goTo('transact/cart');
  await page.getByRole('button', { name: 'Delete Shirt' }).click();
  await page.getByRole('button', { name: 'Quantity of Cedar hanger: -2' }).click();
  await page.getByLabel('Quantity', { exact: true }).fill('1');
  await shell.answer('Set');
  await page.getByRole('button', { name: 'Quantity of Wash and fold: -2kg' }).click();
  await page.getByLabel('Weight', { exact: true }).fill('1');
  await shell.answer('Set');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();

  await expect.poll(() => statuses(backend)).toEqual([[PAID, COMPLETED, RETURNED], expect.arrayContaining([RETURNED])]);
  // One hanger at $12.00 and one of the two kilograms at $4.80 make the $16.80 paid out.
  expect((await backend.sales<StoredSale>())[1]).toMatchObject({
    TransactionDetails: [{ Quantity: -1 }, { Amount: -1 }],
    Payments: [{ Amount: -16.8 }],
  });
});

test('a return marks its original also when the service fails between the two saves', async ({
  backend,
  startReturn,
  shell,
  till,
}) => {
  await startReturn();
  // Only the reply is held: the return is already stored, as the poll for two sales shows, while
  // the till still waits to go on.
  await backend.hold({ path: 'Transactions', method: 'POST' });
  await till.pay.cash();
  await expect.poll(() => backend.sales()).toHaveLength(2);
  // Must be in place before the release, because the till marks the original with a PUT as soon as
  // it has the reply to the POST.
  await backend.fail({ path: 'Transactions', method: 'PUT', status: 503 });
  await backend.release();
  await expect(shell.offlineBanner).toBeVisible();

  await backend.comeBack();
  const returned = expect.arrayContaining([RETURNED]);
  // The till catches up on the missing save by itself once the service is back, which may take a
  // while.
  await expect.poll(() => statuses(backend), { timeout: 60_000 }).toEqual([returned, returned]);
});

// Four hangers cost $48.00, less 20 is $28.00, so each one comes back for $7.00. The hanger taken
// in exchange costs its full $12.00, which leaves $5.00 to pay.
test('goods of a discounted sale come back for their share, and what is taken in exchange has its own price', async ({
  page,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await till.grid.showLayout('Shop');
  for (let count = 1; count <= 4; count++) await till.grid.pick('Cedar hanger');
  await page.getByRole('button', { name: 'Surcharge / Discount' }).click();
  await page.getByRole('radio', { name: 'Amount' }).click();
  await page.getByLabel('Amount', { exact: true }).fill('-20');
  await shell.answer('Apply');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.choose('Refund/Return');
  await expect(till.cart.total).toContainText('-$28.00');

  await page.getByRole('button', { name: 'Quantity of Cedar hanger: -4' }).click();
  await page.getByLabel('Quantity', { exact: true }).fill('1');
  await shell.answer('Set');
  await expect(till.cart.total).toContainText('-$7.00');
  await till.grid.showLayout('Shop');
  await till.grid.pick('Cedar hanger');
  await expect(till.cart.total).toContainText('$5.00');
});

test('a transaction on a bulk invoice is deleted only after the question, by a role that may', async ({
  page,
  backend,
  signIn,
  shell,
  dialog,
}) => {
  const { TransactionId, CustomerId } = await addOrder(backend);
  await backend.call('POST', 'Invoices', { ContactId: CustomerId, TransactionIds: JSON.stringify([TransactionId]) });
  await backend.setPermissions('Manager', { 330: true, 333: false });
  await signIn({ as: 'manager' });
  await dialog.open(ALICE);
  await dialog.choose('Permanently delete');
  await expect(shell.toast(/Changes are denied. Transaction is used in bulk invoice #\d+ \./)).toBeVisible();

  // Signs in as the owner, who is asked about the invoice first and about the deletion second,
  // where the manager was simply refused.
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Permanently delete');
  await expect(page.getByRole('dialog', { name: 'Transaction included in bulk invoice' })).toBeVisible();
  await shell.answer('Yes, edit');
  await shell.answer('Yes, delete permanently');
  await expect(shell.toast('Transaction permanently deleted')).toBeVisible();
  expect(await backend.sales()).toEqual([]);
});

// The three items cost exactly as much as the points can pay, so the balance drops to 0. Choosing
// the return changes nothing yet; only paying it out brings back the 400.
test("a customer's last points go back to them with what they had paid for", async ({ backend, signIn, till }) => {
  const pointsOfBen = async () => (await backend.record('Contacts', 'Ben Carter'))['TotalPoints'];
  await signIn();
  await till.cart.chooseCustomer('Ben Carter');
  await till.grid.pick('Jumper');
  await till.grid.showLayout('Laundry');
  for (const item of ['Ironing', 'Ironing']) await till.grid.pick(item);
  await till.cart.pay();
  await till.pay.by('Loyalty points');
  await till.summary.choose('Refund/Return');
  expect(await pointsOfBen()).toBe(0);
  await till.cart.pay();
  await till.pay.by('Loyalty points');
  await expect(till.summary.title).toBeVisible();
  await expect.poll(pointsOfBen).toBe(400);
});
