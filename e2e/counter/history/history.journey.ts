/*
 * Tests finding sales again in the transaction history: by date, by lateness, and by the number on
 * a receipt or label. Each test first puts orders into the backend, mostly through `addOrders`,
 * and patches them where it needs a rarer state. It then signs in and works through the `history`
 * and `list` page objects. Orders are numbered as they are added, so the order in which they are
 * created decides the numbers that are expected later.
 */
import dayjs from 'dayjs';
import { readFile } from 'node:fs/promises';
import { expect, test } from '../../fixtures';
import { expectAccessible } from '../../screen-checks';
import { GOODS, ringUp } from '../checkout/sales';
import { SelectNActionPage } from '../../pages/select-n-action';
import { addOrders, storedOrders } from '../transaction-list/orders';

test("today's sales are listed, filtered, sorted, exported and found by another date @abroad @main", async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  const { list } = history;
  await addOrders(backend, ['paid', 'unpaid', 'parked']);
  // The old order has to stay out of today's list, which therefore shows three orders of two
  // shirts at $13.00, or $39.00 together.
  await addOrders(backend, ['unpaid'], { at: '2024-03-05T01:00:00.000Z' });
  await signIn();
  await shell.open('Transaction History');

  await expect(page).toHaveURL(/transactionhistory\/bydate$/);
  const isAbroad = test.info().project.name !== 'here';
  // The note is expected only in projects other than "here". In that one the same line checks that
  // it is not shown.
  await expect(page.getByText("Times are the store's")).toBeVisible({ visible: isAbroad });
  await expect(list.rows).toHaveCount(3);
  await expect(list.totals).toContainText(/Transactions: 3.*Items quantity: 6.*Total price: \$39\.00/);
  expect(await backend.calls('Transactions/GetByInsertDate')).toHaveLength(1);
  await expectAccessible(page, 'transaction-history-page');

  await list.choose('Sort', 'Total due');
  await expect(list.numbers.last()).toHaveText('1');
  // Choosing the same sort again turns it round, so order 1, the paid one, moves from the last
  // place to the first.
  await list.choose('Sort', 'Total due');
  await expect(list.numbers.first()).toHaveText('1');

  // The second click on "Voided" takes that choice back.
  await list.filter('Voided', 'Voided', 'Not paid');
  await expect(list.chips).toContainText(['Not paid']);
  await expect(list.rows).toHaveCount(2);
  // The wait has to begin before the export is chosen, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await list.choose('Export', 'CSV');
  // Trimming keeps a final line break from counting as a row, and the slice drops the heading. Two
  // orders give four rows, of which only two name the shirt.
  const rows = (await readFile(await (await download).path(), 'utf8')).trim().split('\n').slice(1);
  expect(rows.filter((row) => row.includes('Shirt'))).toHaveLength(2);
  expect(rows.filter((row) => row.includes('Alice Morgan')).length).toBeGreaterThanOrEqual(2);
  expect(rows).toHaveLength(4);
  await list.button('Remove filter Not paid').click();
  await expect(list.rows).toHaveCount(3);

  await history.chooseDateKind('By park date');
  await expect(list.numbers).toHaveText(['3']);
  const [call] = await backend.calls('Transactions/GetTransactionsByStatusDate');
  // The date must reach the backend with its slashes unencoded and a four-digit year.
  expect(call.query).toMatch(/^\??status=10&fromDateString=\d\d\/\d\d\/\d{4}&/);
});

test('"Overdue" shows what is late, and "All" goes back to the day before it', async ({
  page,
  backend,
  signIn,
  history,
}) => {
  const { list } = history;
  // A negative number gives a day to come: `daysAgo(-2)` is the day after tomorrow.
  const daysAgo = (days: number) => dayjs().subtract(days, 'days').toISOString();
  // Only these two are late, being due two days ago. The third order is just as far from today but
  // not yet due, and the fourth is today's, which alone is listed before and after "Overdue".
  await addOrders(backend, ['paid', 'unpaid'], { at: daysAgo(9), dueAt: daysAgo(2) });
  await addOrders(backend, ['paid'], { at: daysAgo(3), dueAt: daysAgo(-2) });
  await addOrders(backend, ['paid']);
  await signIn();
  await history.open();
  await expect(list.numbers).toHaveText(['4']);
  await page.getByRole('radio', { name: 'Overdue' }).click();
  await expect(list.rows).toHaveCount(2);
  await expect(page.getByLabel('End date')).toHaveValue(dayjs().format('DD/MM/YYYY'));
  await page.getByRole('radio', { name: 'All' }).click();
  await expect(list.numbers).toHaveText(['4']);
});

test('a sale made offline is found by its printed number', async ({ page, backend, signIn, shell, history, till }) => {
  await backend.patch('Stores', 'Quay Street', { TransactionsPrefix: 'QS-' });
  await signIn();
  // The goods are rung up while the backend still answers; only the payment is made offline.
  await ringUp(till, 'Shop', GOODS);
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible({ timeout: 15_000 });
  await till.pay.cash();
  // The number is read from the summary as the till shows it, since it is made up offline and
  // cannot be known beforehand.
  const number = /QS-\d+\.\w+\.\d+/.exec(await till.summary.title.innerText())?.[0] ?? '';
  await till.summary.finish();
  await backend.comeBack();
  // The search asks for a stored sale, so the test waits until the till has sent it after the
  // connection returns.
  await expect.poll(() => backend.sales(), { timeout: 20_000 }).toHaveLength(1);
  await expect(shell.offlineBanner).toBeHidden();

  await history.open();
  // The second search leads to the address that the first one has already opened, and still has to
  // show the sale again.
  for (const time of ['first', 'again']) {
    await history.search(number);
    await expect(page).toHaveURL(new RegExp(`transactionhistory/search/${number}$`));
    await expect(page.locator('transaction'), time).toContainText('Cedar hanger');
    await page.keyboard.press('Escape');
    await expect(page.getByRole('dialog')).toBeHidden();
  }
  await history.search('QS-999');
  await expect(shell.toast('Transaction not found')).toBeVisible();
});

test('where one number means two orders, a scan asks which', async ({ page, backend, signIn, shell, history }) => {
  const orders = await addOrders(backend, ['unpaid', 'unpaid']);
  // The two orders will share a number, so the customers' names are what tells them apart.
  await backend.patch('Transactions', orders[1].TransactionId, {
    CustomerId: (await backend.record('Contacts', 'Ben Carter'))['ContactId'],
  });
  for (const { TransactionId, TransactionDetails } of orders) {
    // Both orders get a line with the same id and prefix, which together make the number 1.1.35.
    const [line] = TransactionDetails.map((row) => ({ ...row, Id: 35, OfflinePrefix: '1.1' }));
    // One shirt less, as an edit may put it.
    const less = { ...line, TransactionDetailId: crypto.randomUUID(), Quantity: -1 };
    await backend.patch('Transactions', TransactionId, { TransactionDetails: [line, less] });
  }
  await signIn();
  const question = page.getByRole('dialog', { name: 'Which order?' });
  const done = async () => (await storedOrders(backend)).map((order) => order.TransactionDetails[0].Processes.length);

  await history.open();
  // The label carries a suffix after the order number, but the question names the number alone.
  // The panel further down is given the bare number and has to ask as well.
  await history.search('1.1.35-1/0');
  await expect(question).toContainText('2 orders have the number 1.1.35.');
  await question.getByRole('button', { name: 'Ben Carter' }).click();
  await shell.answer('1.1.35');
  await expect(page.locator('transaction')).toContainText('Ben Carter');
  await page.keyboard.press('Escape');

  const panel = new SelectNActionPage(page);
  await panel.begin(/transactions done/);
  await panel.scan('1.1.35');
  await question.getByRole('button', { name: 'Alice Morgan' }).click();
  await expect(shell.toast('Transaction 1.1.35 actioned.')).toBeVisible();
  // Only Alice Morgan's order, the first, has gained processes. Ben Carter's has none, so the
  // action did not spread to the other order of that number.
  expect(await done()).toEqual([2, 0]);
});

test('a label finds what was taken in exchange, though the returned order has the same number', async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  const [returned, exchange] = await addOrders(backend, ['paid', 'paid']);
  // The exchange gets copies of the returned order's line under a new id, so its label bears the
  // same order number.
  const line = { ...returned.TransactionDetails[0], TransactionDetailId: crypto.randomUUID() };
  await backend.patch('Transactions', returned.TransactionId, {
    TransactionStatuses: [...returned.TransactionStatuses, { Status: 200 }],
  });
  await backend.patch('Transactions', exchange.TransactionId, {
    CustomerId: (await backend.record('Contacts', 'Ben Carter'))['ContactId'],
    TransactionStatuses: [{ Status: 200 }, ...exchange.TransactionStatuses],
    TransactionDetails: [{ ...line, Quantity: -2 }, line],
  });
  await signIn();
  await history.open();
  await history.search('1-2/0');
  await expect(shell.toast('1 is returned.')).toBeVisible();
  // The label ending in 0 led to the returned order. This one differs only in its last digit and
  // has to open the exchange, which Ben Carter's name proves.
  await history.search('1-2/1');
  await shell.answer('1');
  await expect(page.locator('transaction')).toContainText('Ben Carter');
});

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test("another store's number opens read-only", async ({ page, backend, signIn, history }) => {
    await backend.patch('Stores', 'Quay Street', { TransactionsPrefix: 'Q' });
    await addOrders(backend, ['unpaid'], { storeId: backend.storeIds[1] });
    await signIn({ at: 'transactionhistory' });

    // The number is typed in lower case, while the list shows it as N1.
    await history.search('n1');
    await expect(page.locator('transaction-view')).toContainText('Shirt');
    await page.keyboard.press('Escape');
    await expect(history.list.numbers).toHaveText(['N1']);
    // Without checkboxes the other store's order cannot be ticked for an action.
    await expect(history.list.rows.getByRole('checkbox')).toHaveCount(0);
  });

  test('outsourced sales are loaded page by page', async ({ page, backend, signIn, shell, history }) => {
    const { list } = history;
    const [, northside] = backend.storeIds;
    for (const order of await addOrders(backend, Array<'unpaid'>(12).fill('unpaid'))) {
      // All twelve orders are handed to the second store, which then signs in to see them: ten on
      // the first page and two on the next.
      await backend.call('PUT', `Transactions/${order.Id}`, { ...order, OutsourcedStoreId: northside });
    }
    await signIn({ storeId: northside, at: 'transactionhistory/outsourced-transactions' });
    await expect(list.rows).toHaveCount(10);
    // `allInnerTexts` reads at once without waiting, so the row count has to be checked before it.
    const firstPage = await list.numbers.allInnerTexts();

    await list.button('Next page').click();
    await expect(list.rows).toHaveCount(2);
    const secondPage = await list.numbers.allInnerTexts();
    // Twelve different numbers show that no order stands on both pages and none is left out.
    expect(new Set([...firstPage, ...secondPage]).size).toBe(12);

    // An action on a later page reloads the first, and the list follows it there.
    await list.act(secondPage[0], 'Mark all done!');
    await shell.answer('Mark done');
    // The order acted on was on the second page, so the first comes back with the same numbers in
    // the same order.
    await expect(list.numbers).toHaveText(firstPage);

    await page.getByRole('combobox', { name: 'From store' }).click();
    // Northside is the store signed in, so choosing it as the sender too is refused, and the list
    // keeps its rows.
    await page.getByRole('option', { name: 'Northside' }).click();
    await expect(shell.toast('"Store 1" and "Store 2" cannot be the same')).toBeVisible();
    await expect(list.rows).toHaveCount(10);
  });
});
