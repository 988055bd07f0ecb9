/*
 * Brings stored orders back into the cart, by converting, editing, duplicating, repeating or
 * returning them, and checks which parts of the old sale carry over and which do not. An order
 * usually starts in the backend, is opened in the transaction dialog, and goes from there to the
 * cart and the pay page. The list of sales in the backend then tells whether the old one was
 * changed in place or a new one was stored after it.
 */
import dayjs from 'dayjs';
import { addOrder, ALICE, expect, STATUS, statuses, test } from './fixtures';

test('an expired quote becomes an invoice after the question', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  const { TransactionId } = await addOrder(backend, { state: 'quote' });
  // A date long past is what makes the till ask before it converts.
  await backend.patch('Transactions', TransactionId, { ExpirationDateTime: '2020-01-01T00:00:00.000Z' });
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Convert to invoice');
  await expect(page.getByRole('dialog', { name: 'Quote expired' })).toBeVisible();
  await shell.answer('Yes');

  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  // There is one sale, with the id of the quote, so the quote itself became the invoice.
  expect(await backend.sales()).toMatchObject([{ TransactionId, TransactionType: 0, Calc_TotalDue: 0 }]);
  expect(await statuses(backend)).toEqual([expect.arrayContaining([STATUS.CONVERTED, STATUS.PAID])]);
});

// Three shirts at $19.50 and trousers at $12.00 make the new total of $31.50, while the version
// under the edit history still shows $19.50.
test('an edited invoice keeps its earlier state @main', async ({ page, backend, signIn, till, dialog }) => {
  await addOrder(backend, { state: 'paid' });
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Edit');
  await expect(till.cart.line('Shirt')).toBeVisible();
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  expect(await statuses(backend)).toEqual([expect.arrayContaining([STATUS.EDITED])]);

  await dialog.open(ALICE);
  await expect(dialog.totals).toContainText('Total: $31.50');
  await dialog.root.getByRole('button', { name: 'Edit history' }).click();
  await page.getByRole('menuitem', { name: 'Olivia Hart' }).click();
  await expect(page.locator('transaction-view transaction-totals')).toContainText('Total: $19.50');
});

test('a duplicate leaves out the first-visit discount and the card fee', async ({ backend, signIn, till, dialog }) => {
  const { ItemId } = await backend.record('Items', 'Collar stays');
  // Lists the collar stays as an item that paying by card adds by itself. The duplicate must
  // therefore drop that line, although the order was stored with it.
  await backend.patch('PaymentMethods', 'Card', { AutoAddItemSettingsJson: JSON.stringify({ ItemIds: [ItemId] }) });
  await backend.patch('SurchargeDiscountLabels', 'Seniors 10%', { Rules: '{"Enabled":true,"NewCustomersOnly":true}' });
  const lines = [{ item: 'Shirt', quantity: 3 }, { item: 'Collar stays' }];
  await addOrder(backend, { state: 'paid', discount: 'Seniors 10%', lines });
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Duplicate');

  await expect(till.cart.lines).toHaveText([/Shirt/]);
  await expect(till.cart.total).toContainText('$19.50');
  await till.cart.pay();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  const [first, second] = await backend.sales<{ TransactionDetails: { Id: number }[] }>();
  // The numbering goes on by one from the first line of the original, even though the original has
  // two lines. A missing line fails here, because Number(undefined) is NaN.
  expect(second?.TransactionDetails[0]?.Id).toBe(Number(first?.TransactionDetails[0]?.Id) + 1);
});

test('a late order that is made weekly costs the usual price, and leaves the same days for the work each time', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  // One minute ago, so the order is already late when it is opened.
  const due = dayjs().subtract(1, 'minute');
  // Nothing is due on a Sunday.
  const days = due.add(3, 'days').day() ? 3 : 4;
  const order = { lines: [{ item: 'Coat' }], discount: 'Staff 25%', at: due.subtract(days, 'days').toISOString() };
  const { TransactionId } = await addOrder(backend, order);
  await backend.patch('Transactions', TransactionId, { DueDateTime: due.toISOString() });
  // The order has used the label's one turn for this customer. It still costs $21.00, which is 75%
  // of $28.00, but the repeats must cost the full $28.00.
  await backend.patch('SurchargeDiscountLabels', 'Staff 25%', { Rules: '{"Enabled":true,"MaxUsesPerCustomer":1}' });
  await signIn();
  await dialog.open(ALICE, 'byduedate');
  await expect(dialog.totals).toContainText('Total due: $21.00');
  await dialog.choose('Edit');
  await till.cart.pay();
  await till.cart.saleMenu('Create recurring transaction');
  await page.getByRole('textbox', { name: / name/ }).fill('Weekly coat');
  await page.getByLabel('Interval days').fill('7');
  await shell.answer('Done');
  await expect(shell.toast('Recurring transaction created successfully')).toBeVisible();

  // Fifteen days cover the bills of days 0, 7 and 14, hence three repeats after the original.
  await backend.advance(15);
  const [, ...weekly] = await backend.sales<Record<string, string>>();
  const terms = weekly.map(({ Calc_TotalDue, TransactionDateTime, DueDateTime }) => [
    Number(Calc_TotalDue),
    dayjs(DueDateTime).diff(TransactionDateTime, 'days', true),
  ]);
  // The precision of 1 allows a difference of less than 0.05 days, about 72 minutes.
  expect(terms).toEqual(Array(3).fill([28, expect.closeTo(days, 1)]));
});

test('a voided order that is edited stays voided, and nobody works on it or pays for it', async ({
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  await addOrder(backend);
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Void');
  await shell.answer('Yes, void');
  await expect(shell.toast('Transaction voided')).toBeVisible();

  // Leaves the dialog open on the order, which the next choice of Edit relies on. It runs before
  // and after the edit, so both times the same things must hold.
  const isOver = async () => {
    await dialog.open('Total: $19.50');
    await expect(dialog.status.first()).toHaveText('Voided');
    await expect(dialog.totals).toContainText('Total due: $0.00');
    await expect(dialog.root.getByRole('button', { name: /^(Process|Collect) Shirt$/ })).toHaveCount(0);
  };
  await isOver();
  await dialog.choose('Edit');
  await till.cart.pay();
  // Nothing is due on a voided order, so the edit is saved and not paid.
  await till.pay.save();
  await expect(shell.toast(/stays voided/)).toBeVisible();
  await isOver();
});

// The manager did the pickup and the cashier the delivery. Once the manager is inactive, the copy
// has no one for the pickup but keeps the cashier.
test('a repeated order does not go to a driver who has left', async ({ page, backend, signIn, till, dialog }) => {
  const trip = { at: new Date().toISOString(), by: backend.users.manager.userId, address: '5 Wattle' };
  await addOrder(backend, { type: 3, pickup: trip, delivery: { ...trip, by: backend.users.cashier.userId } });
  await backend.patch('Users', 'Marco Silva', { IsActive: false });
  await signIn();
  await dialog.open('Alice Morgan');
  await dialog.choose('Duplicate');
  await till.cart.pay();
  await expect(page.getByRole('combobox', { name: 'Delivery by' })).toHaveText('Chloe Nguyen');
  await till.pay.onAccount();
  await expect(till.summary.title).toBeVisible();
  const [, repeated] = await backend.sales();
  expect([repeated['PickupBy'], repeated['DeliveryBy']]).toEqual([undefined, backend.users.cashier.userId]);
});

test('a sale is returned straight from its summary', async ({ backend, signIn, till }) => {
  await signIn();
  await till.grid.showLayout('Shop');
  await till.grid.pick('Cedar hanger');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.choose('Refund/Return');

  await expect(till.cart.total).toContainText('-$12.00');
  await till.cart.pay();
  await till.pay.cash();
  // Both the sale and its return get the status. The poll is needed because the original is marked
  // in a request of its own, after the return is stored.
  await expect.poll(() => statuses(backend)).toEqual(Array(2).fill(expect.arrayContaining([STATUS.RETURNED])));
});

test('an order that arrives late does not replace the sale that was begun meanwhile', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  dialog,
}) => {
  await addOrder(backend);
  await signIn();
  await dialog.open(ALICE);
  // Holds the order that Edit asks for, which leaves time to begin another sale before it arrives.
  await backend.hold({ path: 'Transactions/GetByTransactionId' });
  await dialog.choose('Edit');
  await shell.open('Transact');
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await expect(till.pay.amount).toHaveValue('12.00');

  // The wait is set up before the release so that the reply cannot slip by. The call is recognised
  // by its name in the posted body.
  const reply = page.waitForResponse((response) => !!response.request().postData()?.includes('GetByTransactionId'));
  await backend.release();
  await reply;
  await till.pay.cash();
  await expect(till.summary.title).toHaveText('Summary of 2');
  // The first sale is still unpaid and the $12.00 belongs to the second, so the late order has not
  // touched the cart.
  expect(await backend.sales()).toMatchObject([{ Payments: [] }, { Payments: [{ Amount: 12 }] }]);
});
