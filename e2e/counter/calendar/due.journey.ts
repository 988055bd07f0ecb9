/*
 * Drives the calendar of due work in a browser whose date is moved to a Wednesday morning:
 * choosing due times while paying, dragging cards, returning and exchanging work, and outsourcing
 * to a second store. Each test arranges its orders or register settings through the backend before
 * it signs in, then acts on the pages and reads the cards or the stored sale. Days are counted
 * from that Wednesday, so day 1 is Thursday and day 2 Friday. Asking for the calendar fixture is
 * what moves the date.
 */
import { TriggerAction } from '@model/templates/trigger-action';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { addOrder, at, expect, type Sale, test } from './fixtures';

test('the pay page sets the due date against the week’s workload, and allocates the lines @abroad @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  const { ExtraFieldId } = await backend.record('ExtraFields', 'Rail');
  await backend.patch('Registers', 'Front counter', {
    AllocationOnPayPage: true,
    ShowSetDueOnCalendar: true,
    ExtraFields: JSON.stringify([ExtraFieldId]),
  });
  // Friday's load comes from this order alone: 80 pieces take 26h 40min and cost $1,760.00, thus
  // 20 minutes and $22.00 apiece.
  await addOrder(backend, { lines: [{ item: 'Hem trousers', quantity: 80 }], dueAt: at(9, 2) });
  await signIn();
  await till.cart.chooseCustomer('Ben Carter');
  await till.grid.showLayout('Alterations');
  await till.grid.pick('Hem trousers');
  await till.grid.pick('Take in waist');
  await till.cart.pay();

  await page.getByRole('textbox', { name: 'Rail' }).fill('B4');
  await page.getByRole('button', { name: 'Set due date/time on calendar' }).click();
  await expect(calendar.footer('Thu')).toContainText('Normal');
  await expect(calendar.footer('Sun')).toContainText('Do not book');
  await expect(calendar.cards.filter({ hasText: 'New Invoice' })).toHaveCount(1);
  await calendar.footer('Fri').getByRole('button', { name: 'Overbooked' }).click();
  // Three people at 8 hours give 24h, and taking off 26h 40min leaves -2h 40min. The invoice still
  // being paid has no share in this.
  await expect(calendar.footer('Fri')).toContainText(
    /Working staff: 3 @ 24h\s*Remaining: -2h 40min\s*26h 40min \/ \$1,760.00/,
  );
  await calendar.footer('Fri').getByRole('button', { name: 'Working staff' }).hover();
  await expect(page.getByText('Marco Silva: 8h')).toBeVisible();
  await calendar.footer('Fri').getByRole('button', { name: '26h 40min' }).focus();
  await page.keyboard.press('Enter');
  await expect(page.getByText('Alterations: 26h 40min / $1,760.00')).toBeVisible();
  await calendar.slot('Thu', '11:00 AM').click();
  await expect(calendar.root).toBeHidden();

  await page.getByRole('button', { name: 'Allocate', exact: true }).click();
  // The slot names a person and an hour, not a day. Day 1 in the stored bookings below shows that
  // it was Thursday, the due date just chosen.
  await calendar.slot('Chloe', '09:00 AM').click();
  await expect(page.getByText('Would you like to allocate the transaction to this time slot?')).toBeVisible();
  await shell.answer('Yes');
  await expect(calendar.root).toBeHidden();
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();

  // The first sale is the order that filled Friday, so it is skipped.
  const [, sale] = await backend.sales<Sale>();
  const BookingWith = backend.users.cashier.userId;
  expect(sale['DueDateTime']).toBe(at(11, 1));
  expect(sale['ExtraData']).toContain('B4');
  // The lines are booked one after the other. Hem trousers take 20 minutes from 09:00, so the
  // second line starts at 09:20, written as 9 + 20 / 60 hours.
  expect(sale.TransactionDetails).toMatchObject([
    { BookingWith, BookingDateTime: at(9, 1) },
    { BookingWith, BookingDateTime: at(9 + 20 / 60, 1) },
  ]);
});

test('a second press while the calendar still loads does not undo what is chosen there', async ({
  page,
  backend,
  signIn,
  till,
  calendar,
}) => {
  await backend.patch('Registers', 'Front counter', { ShowSetDueOnCalendar: true });
  await signIn();
  await till.grid.pick('Coat');
  await till.cart.pay();
  const button = page.getByRole('button', { name: 'Set due date/time on calendar' });
  // Scripts asked for from here on wait for this promise, which keeps the calendar loading during
  // both presses. The route is set once the pay page is up, or that page itself would be held
  // back.
  const pressed = Promise.withResolvers<void>();
  await page.route('**/*.js', async (route) => {
    await pressed.promise;
    await route.continue();
  });
  await button.click();
  await button.click();
  // Held and later scripts now pass at once. Without this the slot would never appear.
  pressed.resolve();
  await calendar.slot('Thu', '11:00 AM').click();
  await expect(calendar.root).toBeHidden();
  await expect(page.getByRole('region', { name: 'Due date time' })).toContainText('11:00 AM');
});

test('thirty orders for one hour all show their numbers, in the week and on a phone', async ({
  page,
  backend,
  signIn,
  calendar,
}) => {
  // All thirty fall due at 16:00 today, so they must share the width of one hour in one column.
  for (let order = 1; order <= 30; order++) await addOrder(backend, { dueAt: at(16) });
  await signIn();
  await calendar.open('Transactions due');
  // Lists the text of the cards whose bold number is missing or ends beyond the card's right edge.
  // An empty list is the pass, and a failure names the cards. It reads the page once without
  // waiting, so the count of cards has to be checked first.
  const cutNumbers = () =>
    calendar.cards.evaluateAll((cards) =>
      cards.flatMap((card) => {
        const number = card.querySelector('b');
        const isWhole = number && number.getBoundingClientRect().right <= card.getBoundingClientRect().right;
        return isWhole ? [] : [card.textContent];
      }),
    );
  await expect(calendar.cardsOf('Wed')).toHaveCount(30);
  expect(await cutNumbers()).toEqual([]);
  // The crowded Wednesday may grow wide, but an empty day must not grow with it.
  expect((await calendar.column('Thu').boundingBox())?.width, 'a day with nothing due').toBeLessThan(300);
  await calendar.choose('Day');
  await page.setViewportSize({ width: 375, height: 740 });
  await expect(calendar.cards).toHaveCount(30);
  expect(await cutNumbers()).toEqual([]);
});

// Three are sold and one comes back. Two pieces are then collected, but the weighed line reads 1
// collected, not the 2 that are left by weight.
for (const [item, sold, field, units] of [
  ['Hem trousers', { quantity: 3 }, 'Quantity', 2],
  ['Wash and fold', { amount: 3 }, 'Weight', 1],
] as const) {
  test(`when a part of ${item} comes back, the rest is still due, and can be done and collected`, async ({
    page,
    backend,
    signIn,
    shell,
    till,
    calendar,
  }) => {
    await addOrder(backend, {
      lines: [{ item, ...sold }],
      state: 'paid',
      at: at(7),
      dueAt: at(10, 1),
    });
    await signIn();
    const dialog = new TransactionDialog(page);
    await dialog.open('Alice');
    await dialog.choose('Refund / Return');
    // A return starts with the whole line at -3, so it has to be cut to the 1 that comes back.
    await page.getByRole('button', { name: `Quantity of ${item}: -3` }).click();
    await page.getByLabel(field, { exact: true }).fill('1');
    await shell.answer('Set');
    await till.cart.pay();
    await till.pay.cash();
    await till.summary.title.waitFor();

    await calendar.open('Transactions due');
    await calendar.cardsOf('Thu').click();
    await shell.answer('View transaction');
    await dialog.choose('Mark all done!');
    await shell.answer('Mark done');
    await expect(dialog.line(item)).toContainText('100% processed');
    await dialog.choose('Mark all collected!');
    await shell.answer('Mark collected');
    await expect(dialog.line(item)).toContainText(`(${units} collected)`);
  });
}

test('work that is taken in exchange is due anew, and can be done and collected', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  // The old work was due on Tuesday and has been collected, so nothing of it is open. The card
  // found on Saturday belongs to the item taken in exchange.
  await addOrder(backend, { lines: [{ item: 'Hem trousers' }], state: 'collected', at: at(7), dueAt: at(9, -1) });
  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice');
  await dialog.choose('Refund / Return');
  await till.grid.showLayout('Alterations');
  await till.grid.pick('Take in waist');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.title.waitFor();

  await calendar.open('Transactions due');
  await calendar.cardsOf('Sat').click();
  await shell.answer('View transaction');
  await dialog.choose('Mark all done!');
  await shell.answer('Mark done');
  await expect(dialog.line('Take in waist')).toContainText('100% processed');
  await dialog.choose('Mark all collected!');
  await shell.answer('Mark collected');
  await expect(dialog.line('Take in waist')).toContainText('(1 collected)');
});

test('a dragged due card is saved with its history and runs the action, or goes back when it cannot be loaded', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
}) => {
  await addOrder(backend, { dueAt: at(10) });
  // The register keeps its action ids as JSON text, so the action is changed first and its id then
  // written there.
  const action = await backend.patch('Actions', 'Email receipt', {
    TriggerAction: TriggerAction.EDIT_CONTINUE_TRANSACTION,
  });
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify([action['ActionId']]) });
  await signIn();
  await calendar.open('Transactions due');

  // A reply of 200 with an empty body stands for a sale that cannot be loaded. It comes once, so
  // the same drag succeeds the second time.
  await backend.fail({ path: 'Transactions/GetByTransactionId', status: 200, body: null, times: 1 });
  await calendar.drag(calendar.cardsOf('Wed'), calendar.slot('Fri', '12:00 PM'));
  await expect(shell.toast('Unable to load the transaction')).toBeVisible();
  await expect(page.locator('due-transaction-detail')).toBeHidden();
  // The card must be back at its old time, not left where it was dropped.
  await expect(calendar.cardsOf('Wed')).toHaveText([/Due: 10:00 AM/]);

  await calendar.drag(calendar.cardsOf('Wed'), calendar.slot('Fri', '12:00 PM'));
  await shell.answer('Update due date / time');
  await expect(calendar.cardsOf('Fri')).toHaveText([/Due: 12:00 PM/]);
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
  const [sale] = await backend.sales<Sale>();
  expect(sale['DueDateTime']).toBe(at(12, 2));
  // The history keeps the time before the move, 10:00 on Wednesday, while the sale itself now has
  // 12:00 on Friday.
  expect(JSON.parse(String(sale['EditHistory']))).toMatchObject([{ Object: { DueDateTime: at(10) } }]);

  // With no report to go by, the cards go and the footer must not pass judgement on the day. The
  // refresh uses the failure up, so trying again brings the card back.
  await backend.fail({ path: 'TransactionsReport', status: 200, body: null, times: 1 });
  await calendar.button('Refresh').click();
  await expect(calendar.cards).toHaveCount(0);
  await expect(calendar.footer('Thu')).not.toContainText('Do not book');
  await calendar.button('Try again').click();
  await expect(calendar.cards).toHaveCount(1);
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('work is outsourced on the other store’s calendar, if that is a destination', async ({
    page,
    backend,
    signIn,
    shell,
    till,
    calendar,
  }) => {
    const [, northside] = backend.storeIds;
    // The name carries an HTML tag that must appear as typed. Were it rendered as markup, the
    // texts matched below would not be found.
    await backend.patch('Stores', 'Northside', { Name: 'North<i>side' });
    // The list of destinations belongs to this register. Fitting room is given none here, and the
    // last step at that register is refused.
    await backend.patch('Registers', 'Front counter', {
      OutsourcingSettingsJson: JSON.stringify({ StoreIds: [northside] }),
    });
    // Alice's order is the first sale, due at 10:00 at home. The next one is due at 14:00 at
    // Northside, and being the one card shown it proves whose calendar has opened.
    await addOrder(backend, { at: at(7), dueAt: at(10) });
    await addOrder(backend, { dueAt: at(14), storeId: northside, customer: 'Ben Carter' });
    await signIn();
    const dialog = new TransactionDialog(page);
    await dialog.open('Alice');
    await dialog.choose('Outsource to ...', 'North<i>side');

    await expect(calendar.cardsOf('Wed')).toHaveText([/N.*Due: 02:00 PM/]);
    await calendar.choose('Day');
    await expect(calendar.cardsOf('Transactions by due date')).toHaveText([/Due: 02:00 PM/]);
    await calendar.slot('Transactions', '04:00 PM').click();
    await expect(page.getByText(/Would you like to outsource .* to North<i>side\?/)).toBeVisible();
    await shell.answer('Yes, outsource');
    await expect(shell.toast('outsourced to North<i>side')).toBeVisible();
    // The chosen slot sets the due time too, so 10:00 becomes 16:00.
    expect((await backend.sales())[0]).toMatchObject({ OutsourcedStoreId: northside, DueDateTime: at(16) });
    await dialog.close();

    await shell.choose('Switch register', 'Fitting room');
    await shell.goTo('transact/cart');
    await till.grid.showLayout('Alterations');
    await till.grid.pick('Hem trousers');
    await calendar.open('Transactions due');
    await calendar.button('Quay Street').click();
    await page.getByRole('menuitem', { name: 'North<i>side' }).click();
    // Of Northside's two orders, Alice's alone came from elsewhere.
    await expect(calendar.cards.getByRole('img', { name: 'Outsourced transaction' })).toHaveCount(1);
    await calendar.slot('Thu', '10:00 AM').click();
    await expect(shell.toast('Store "North<i>side" is not selected as outsourcing destination')).toBeVisible();
  });
});
