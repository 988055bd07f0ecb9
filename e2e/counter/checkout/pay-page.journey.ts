/*
 * Takes sales through the pay page while the line drops, saves fail, fields are missing or money
 * goes back, and compares what the page shows with what the back-end holds. Records are patched or
 * faults set on the test back-end, ringUp fills the cart and opens the page, and till.pay takes
 * the money. What was stored is then read through books, sales and charges, often by polling,
 * since a save or a marking can arrive after the page has moved on.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { books, GOODS, ringUp } from './sales';

test.use({ company: { cardMethods: true } });

test('offline, the terminal is refused and a cash sale reaches the back-end once @main', async ({
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Shop', GOODS);
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible({ timeout: 15_000 });
  await till.pay.by('Countertop terminal');
  await expect(shell.toast('Cannot use this payment method when offline.')).toBeVisible();

  await till.pay.cash();
  // A sale that is kept while the back-end is out of reach carries a number in three dotted parts.
  await expect(till.summary.title).toHaveText(/Summary of \d+\.\w+\.\d+/);
  await till.summary.finish();
  await backend.comeBack();
  // The sale is sent some time after the line is back, hence the poll. toEqual accepts one sale
  // and no more, so a sale sent twice would fail here. The goods make 2 × 12 + 2 × 9 = 42.
  await expect
    .poll(() => books(backend), { timeout: 20_000 })
    .toEqual([{ paid: [42], statuses: ['PAID', 'COMPLETED'] }]);
  expect(await backend.charges()).toEqual([]);
});

// The first fault takes the whole back-end away; the second aborts only the proxied calls while
// the back-end stays up.
for (const [fault, goDown] of Object.entries({
  'the line drops': (_: Page, backend: TestCompany) => backend.goDown(),
  'only its calls fail': (page: Page) => page.route('**/proxy/route', (route) => route.abort()),
})) {
  test(`a sale that is being saved when ${fault} is kept without a second press`, async ({
    page,
    backend,
    signIn,
    till,
  }) => {
    const messages: string[] = [];
    // Without a listener Playwright dismisses dialogs by itself, and the test would not notice
    // them. Each one is noted and accepted, so the page cannot hang on it, and the list must still
    // be empty after the sale.
    page.on('dialog', (dialog) => {
      messages.push(dialog.message());
      void dialog.accept();
    });
    await signIn();
    await ringUp(till, 'Shop', GOODS);
    await goDown(page, backend);
    await till.pay.cash();
    await expect(till.summary.title).toHaveText(/Summary of \d+\.\w+\.\d+/);
    expect(messages).toEqual([]);

    // Both faults are undone, whichever was set: this call ends the aborted requests, the next one
    // the dropped line.
    await page.unrouteAll();
    await backend.comeBack();
    await expect.poll(() => books(backend), { timeout: 45_000 }).toMatchObject([{ paid: [42] }]);
  });
}

test('after a failed save the sale is saved with nothing added twice, also by way of the cart', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  // Read before the sale, since the check at the end counts down from it.
  const { Stock } = await backend.record<{ Stock: number }>('Items', 'Cedar hanger');
  await signIn();
  await ringUp(till, 'Shop', GOODS, 'Ben Carter');
  // Of the $42.00, $20.00 comes off the credit and 22.00 is left to pay. The button then shows
  // $5.00, so the customer began with $25.00, and the page counts the credit down before the sale
  // is saved.
  await till.pay.by('Store credit', 20);
  await expect(shell.toast('Payment added. Click another payment method')).toBeVisible();
  await expect(till.pay.amount).toHaveValue('22.00');
  await expect(till.pay.method('Store credit')).toContainText('$5.00');

  // The failure comes as an Error in the body of a 200 reply, so a check of the status alone would
  // miss it. With times: 1 the next save goes through.
  await backend.fail({ path: 'Transactions', method: 'POST', status: 200, body: { Error: 'Try later' }, times: 1 });
  await till.pay.by('Pay terminal');
  await expect(page.getByRole('dialog', { name: 'Error placing transaction' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(till.pay.root).toContainText('Paid in full, but not saved yet.');
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await till.cart.pay();
  // The sale is already paid in full, so this press may only save it. A second charge would make
  // the list of charges two long, and toMatchObject does compare the length of arrays.
  await till.pay.by('Pay terminal');

  await expect(till.summary.title).toBeVisible();
  expect(await books(backend)).toEqual([{ paid: [20, 22], statuses: ['PAID', 'COMPLETED'] }]);
  expect(await backend.charges()).toMatchObject([{ amount: 22 }]);
  // GOODS holds two hangers; goods taken off twice would leave Stock - 4.
  expect(await backend.record('Items', 'Cedar hanger')).toMatchObject({ Stock: Stock - 2 });
  expect(await backend.record('Contacts', 'Ben Carter')).toMatchObject({ InStoreCredits: 5 });
});

test('whatever is pressed while a sale is being saved, it stays as it was paid', async ({
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Shirt'], 'Alice Morgan');
  // Keeps the save open: the sale can be seen in the back-end while the page still waits for the
  // reply, and the presses below fall into that gap.
  await backend.hold({ path: 'Transactions', method: 'POST' });
  await till.pay.cash();
  await expect.poll(() => backend.sales()).toHaveLength(1);
  // force skips Playwright's wait for an element that can take a click, so the press is made even
  // if something covers the entry.
  await shell.menuEntry('Transact').click({ force: true });
  await shell.toolbar.getByRole('button', { name: 'Switch user' }).click({ force: true });
  await expect(till.pay.root).toBeVisible();
  await backend.release();
  await expect(till.summary.title).toBeVisible();
  expect(await backend.sales()).toMatchObject([{ Calc_TotalDue: 0, TransactionDetails: [{ Quantity: 1 }] }]);
});

test('a pickup and delivery is refused for each thing it lacks, in order, before any charge', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const { ExtraFieldId } = await backend.patch('ExtraFields', 'Rail', { IsRequired: true });
  // The register asks for everything at once. Its default users name nobody, so "Pickup by" and
  // "Delivery by" still count as not selected.
  await backend.patch('Registers', 'Front counter', {
    ExtraFields: JSON.stringify([ExtraFieldId]),
    EnforceCustomerEntry: true,
    EnforcePickupAllocation: true,
    EnforceDeliveryAllocation: true,
    PickupDefaultUser: 'who has left',
    DeliveryDefaultUser: 'who has left',
  });
  // Each call tries to pay by terminal and expects one reason. The test mends a single lack
  // between two calls, which pins the order of the checks.
  const refused = async (reason: string) => {
    await till.pay.by('Pay terminal');
    await expect(shell.toast(reason)).toBeVisible();
  };
  // An address is searched for by typing, a member of staff is picked from the opened list.
  // first() settles it when a pattern fits several options.
  const choose = async (field: string, option: string | RegExp, text?: string) => {
    const box = page.getByRole('combobox', { name: field });
    await (text ? box.fill(text) : box.click());
    await page.getByRole('option', { name: option }).first().click();
  };
  await signIn();
  await till.cart.saleMenu('Transaction type', 'Pickup & Delivery');
  await ringUp(till, 'Dry cleaning', ['Shirt']);

  await refused('Enter all required fields.');
  await page.getByRole('textbox', { name: 'Rail' }).fill('B4');
  await refused('No customer added. Please add a customer');
  await page.getByRole('dialog').getByRole('combobox').fill('Ben Carter');
  await page.getByRole('option', { name: 'Ben Carter' }).click();
  await refused('"Pickup by" not selected.');
  await choose('Pickup by', 'Marco Silva');
  await refused('"Pickup address" not selected.');
  await choose('Pickup address', /Wattle/, '12 Wattle');
  await refused('"Delivery by" not selected.');
  await choose('Delivery by', 'Chloe Nguyen');
  // The delivery already shows a Wattle address, though the test chose none for it. Editing it
  // empties the choice, which is how the last refusal is reached.
  await page
    .getByRole('region', { name: 'Delivery details:' })
    .getByRole('button', { name: /Wattle/ })
    .click();
  await page.getByRole('menuitem', { name: 'Edit delivery address' }).click();
  await refused('"Delivery address" not selected.');
  // Every refusal above came from a press on the terminal, so a charge made too early would show
  // up here.
  expect(await backend.charges()).toEqual([]);

  // Number 14 differs from the pickup's 12, so the stored delivery address cannot be the pickup's
  // by mistake.
  await choose('Delivery address', /Wattle/, '14 Wattle');
  await till.pay.onAccount();
  await expect(till.summary.title).toBeVisible();
  expect(await books(backend)).toEqual([{ paid: [], statuses: ['BOOKED', 'ONACCOUNT'] }]);
  expect(await backend.sales()).toMatchObject([
    {
      PickupBy: backend.users.manager.userId,
      DeliveryAddress: expect.stringContaining('14'),
      ExtraData: expect.stringContaining('B4'),
    },
  ]);
});

test('a phone shows the required field for which a sale was refused', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await page.setViewportSize({ width: 375, height: 740 });
  const { ExtraFieldId } = await backend.patch('ExtraFields', 'Rail', { IsRequired: true });
  await backend.patch('Registers', 'Front counter', { ExtraFields: JSON.stringify([ExtraFieldId]) });
  await signIn();
  await till.grid.showLayout('Dry cleaning');
  await till.grid.pick('Shirt');
  await page.getByRole('button', { name: 'View cart' }).click();
  await till.cart.pay();
  const rail = page.getByRole('textbox', { name: 'Rail' });
  // The second round scrolls to the amount first, so the refusal itself has to bring the field
  // back into view.
  for (const isOpen of [false, true]) {
    if (isOpen) await till.pay.amount.scrollIntoViewIfNeeded();
    await till.pay.by('Cash');
    await expect(shell.toast('Enter all required fields.')).toBeVisible();
    await expect(rail).toBeInViewport({ ratio: 1 });
  }
  await rail.fill('B4');
  await till.pay.by('Cash');
  await expect(till.summary.title).toBeVisible();
});

test("an invoice's due date opens the day's workload, unless that cannot be told", async ({
  page,
  backend,
  signIn,
  till,
}) => {
  // The first Monday of next month.
  const monday = new Date(new Date().getFullYear(), new Date().getMonth() + 1, 1, 12);
  // getDay() counts from Sunday as 0. If the 1st is a Wednesday, (8 - 3) % 7 = 5 gives the 6th; if
  // it is a Monday, 7 % 7 = 0 keeps the 1st.
  monday.setDate(1 + ((8 - monday.getDay()) % 7));
  await backend.patch('Registers', 'Front counter', { DueDateSummaryOnSelection: true, DueDateTimeDelay: '{}' });
  // 47 at 30 minutes each make 23h 30min, which leaves 30 minutes of the 24 hours. The 45 minutes
  // of the sale below do not fit, hence "Do not book".
  await backend.addOrder({ lines: [{ item: 'Take in waist', quantity: 47 }], dueAt: monday.toISOString() });
  await signIn();
  await ringUp(till, 'Alterations', ['Shorten sleeves']);
  await expect(till.pay.workload).toContainText('Total to do: 0min');
  await till.pay.workload.getByRole('button', { name: 'Close' }).click();

  await page.getByRole('button', { name: 'Next month' }).click();
  // exact keeps a date such as 6 from matching 16 and 26 as well.
  const day = page.locator('mat-calendar').getByText(String(monday.getDate()), { exact: true });
  await day.click();
  await expect(till.pay.workload).toContainText(/Total working: 24h\s*Total to do: 23h 30min/);
  await expect(till.pay.workload).toContainText(/This transaction: 45min\s*Remaining: 30min\s*Status: Do not book/);

  // A reply without a summary must close the panel rather than leave the figures of the last click
  // standing.
  await backend.fail({ path: 'TransactionsReport/DaySummary', status: 200, body: null });
  await day.click();
  await expect(till.pay.workload).toBeHidden();
});

test('a marking that stands behind a question is saved, however the summary is left', async ({
  backend,
  signIn,
  shell,
  till,
}) => {
  const add = (Name: string, Type: number, Confirmation: boolean) =>
    backend.add('Actions', { Name, Type, Confirmation, TriggerAction: TriggerAction.ADD_NEW_TRANSACTION });
  // "Open drawer" comes first and is the only one that asks, so its question stands in the way of
  // the two markings after it.
  const actions = [
    await add('Open drawer', 0, true),
    await add('Mark done', 4, false),
    await add('Hand over', 5, false),
  ];
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify(actions.map((row) => row['ActionId'])) });
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Shirt']);
  await till.pay.cash();
  await till.summary.action('Hand over').click();
  // Three actions less the one that was just pressed by hand.
  await expect(till.summary.actions).toContainText('Automated actions: 2');

  // Leaves without "Finish". The "No" may turn down the question alone: DONE must still be stored.
  await shell.goTo('settings');
  await shell.answer('No', { isUnasked: true });
  await expect.poll(() => books(backend)).toEqual([{ paid: [6.5], statuses: ['COLLECTEDBYSTORE', 'PAID', 'DONE'] }]);
});

test('a return is paid out in two ways, and its original is marked as returned', async ({
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await ringUp(till, 'Shop', ['Cedar hanger']);
  await till.pay.cash();
  await till.summary.choose('Refund/Return');
  await expect(till.cart.lines).toHaveCount(1);
  await till.cart.pay();
  // Money given back is entered as a negative amount: of -12.00, -5.00 goes to the card and -7.00
  // is left.
  await till.pay.by('Card', -5);
  await expect(till.pay.amount).toHaveValue('-7.00');
  await till.pay.cash();

  await expect(till.summary.totals).toContainText(/Give back:\s*\$12.00/);
  await expect(till.cart.lines).toHaveText(/-1 Cedar hanger\s*-\$12.00/);
  await expect(shell.menu.getByRole('button', { name: 'Cancel' })).toBeHidden();
  // Two sales are stored: the original, with RETURNED added to its statuses, and the return with
  // its two negative payments.
  await expect
    .poll(() => books(backend))
    .toEqual([
      { paid: [12], statuses: ['PAID', 'COMPLETED', 'RETURNED'] },
      { paid: [-5, -7], statuses: expect.arrayContaining(['RETURNED']) },
    ]);
});

test('an even exchange is finished for a customer whom nobody knows', async ({ backend, signIn, till }) => {
  await signIn();
  await ringUp(till, 'Shop', ['Cedar hanger']);
  await till.pay.cash();
  await till.summary.choose('Refund/Return');
  await expect(till.cart.total).toContainText('-$12.00');
  // Trousers cost $12.00 like the hanger, so the total is nil. No payment method is needed, "Save"
  // ends the sale and its list of payments stays empty.
  await till.grid.pick('Trousers');
  await expect(till.cart.lines).toHaveCount(2);
  await till.cart.pay();
  await till.pay.button('Save').click();

  await expect(till.summary.title).toBeVisible();
  await expect
    .poll(() => books(backend))
    .toEqual([
      { paid: [12], statuses: ['PAID', 'COMPLETED', 'RETURNED'] },
      { paid: [], statuses: expect.arrayContaining(['RETURNED']) },
    ]);
});

test("an item that the pay page's finder finds is added in the cart", async ({ page, signIn, till }) => {
  // Opens the finder from the pay page's own toolbar. Taking an item leads to the cart, which is
  // why the test has to go back to the pay page before it searches again.
  const search = async (text: string) => {
    await page.locator('pay-toolbar').getByRole('button', { name: 'Search' }).click();
    await page.locator('finder').getByRole('combobox').fill(text);
  };
  await signIn();
  await ringUp(till, 'Shop', ['Garment bag']);
  await search('9300000000033');
  await page.keyboard.press('Enter');
  await expect(till.cart.lines).toHaveCount(2);

  await till.cart.pay();
  await search('Lint');
  await page.getByRole('option', { name: /Lint/ }).click();
  await expect(till.cart.lines).toHaveCount(3);
});
