/*
 * Drives the sales reports in a browser against a test backend: orders are added first, then a
 * user signs in straight at a report and the table, dialog, export and charts are compared with
 * sums worked out from those orders. ReportPage serves both the report and the dialog that it
 * opens, told apart by the root it is given. Expected figures depend on the exact orders of a
 * test, so a change to a price or a count there means recalculating the assertions below it.
 */
import dayjs from 'dayjs';
import { expect, test } from '../../fixtures';
import { ReportPage } from '../../pages/reports';
import { TransactionsList } from '../../pages/transactions-list';
import { expectAccessible } from '../../screen-checks';

const SHIRT = [{ item: 'Shirt' }];

test('a period of the transactions report opens its transactions, page by page @abroad @main', async ({
  page,
  backend,
  signIn,
}) => {
  const [report, dialog] = [new ReportPage(page), new ReportPage(page, 'store-transactions')];
  const at = dayjs().subtract(1, 'day').toISOString();
  // The orders differ in number but share one item and customer, so 23 shirts fill three pages of
  // ten once the quote joins them.
  for (let count = 0; count < 23; count++) await backend.addOrder({ at, lines: SHIRT, customer: 'Alice Morgan' });
  // The quote is left out of the default view and counted under All, which is how 23 becomes 24.
  await backend.addOrder({ at, lines: [{ item: 'Hem trousers' }], state: 'quote' });
  await signIn({ at: 'reports/transactions' });
  await expect(report.column('quantity')).toHaveText(['23']);

  await report.select('Transaction type', 'All');
  await expect(report.column('quantity')).toHaveText(['24']);
  expect((await backend.calls('TransactionsReport/GetDaily')).at(-1)?.query).toMatch(/&transactionType=null$/);

  await report.button('View transactions').click();
  const pager = dialog.root.locator('mat-paginator');
  await expect(pager).toContainText('1 – 10 of 24');
  await dialog.button('Next page').click();
  // Numbers run downwards from 24, so the first page holds 24 to 15 and the second starts at 14.
  await expect(dialog.rows.first().locator('td').first()).toHaveText('14');
  await expectAccessible(page, 'store-transactions');
  // The export covers the whole period and not the ten rows on screen: 24 transactions and a
  // header make 25.
  expect(await dialog.exported('transactions_export', { button: 'Export transactions' })).toHaveLength(25);

  await pager.locator('.mat-mdc-paginator-touch-target').click();
  await page.getByRole('option', { name: '100', exact: true }).click();
  await expect(dialog.rows).toHaveCount(24);
  const file = await dialog.exported('transactions_export', { button: 'Export transactions' });
  // A row exported twice would shrink the set; 24 distinct numbers and the header cell give 25.
  expect(new Set(file.map(([number]) => number)).size).toBe(25);
  // Index 0 is the header and 1 the quote, which was added last, so 2 is the newest shirt order.
  // Its amounts agree: 5.91 + 0.59 = 6.50.
  expect(file[2].slice(7)).toEqual([
    'Alice Morgan',
    '0491570006',
    'alice.morgan@example.com',
    '5.91',
    '0.59',
    '6.50',
    '1',
    '1',
    '0.00',
    '6.50',
    '0%',
    '0',
    'Dry cleaning',
  ]);
  await dialog.button('Back').click();

  // Watching starts before the chart is shown, so that text drawn at once is caught. The shirts
  // total 23 × 6.50 = $149.50.
  const written = await report.watchCharts();
  await report.show('Chart');
  await expect.poll(written).toEqual(expect.arrayContaining(['Dry cleaning', 'Alterations', '$149.50']));
});

test('the items report lists variants and deleted items, as a table, bars and a pie', async ({
  page,
  backend,
  signIn,
}) => {
  const report = new ReportPage(page);
  const lines = [
    { item: 'Shirt', quantity: 5 },
    { item: 'Dress Silk', quantity: 3 },
    { item: 'Dress Cotton', quantity: 2 },
    { item: 'Hat' },
  ];
  const sale = await backend.addOrder<{ TransactionId: string; TransactionDetails: object[] }>({ lines });
  // A random ItemId matches no stored item, which turns the fourth line into a deleted one.
  const gone = { ...sale.TransactionDetails[3], ItemId: crypto.randomUUID() };
  await backend.patch('Transactions', sale.TransactionId, {
    TransactionDetails: sale.TransactionDetails.with(3, gone),
  });
  await signIn({ at: 'reports/items' });

  await expect(report.column('name')).toHaveText(['Shirt', 'Dress - Silk', 'Dress - Cotton', 'Item deleted']);
  await report.sortBy('Item / Variant');
  await expect(report.column('name')).toHaveText(['Dress - Cotton', 'Dress - Silk', 'Item deleted', 'Shirt']);
  // The export keeps its own order: Shirt comes first although the table is now sorted by name.
  expect((await report.exported('items_report'))[1][0]).toBe('Shirt');

  const written = await report.watchCharts();
  await report.show('Bars');
  // Five shirts at 6.50 give $32.50. The bar label has two spaces, so it can't pass for the pie's
  // "Shirt: 5" below.
  await expect.poll(written).toEqual(expect.arrayContaining(['Shirt:  5', '$32.50']));
  await report.show('Pie');
  await expect.poll(written).toContain('Shirt: $32.50');
  await report.button('Amount').click();
  await expect.poll(written).toContain('Shirt: 5');
});

test('each surcharge or discount opens exactly its transactions', async ({ page, backend, signIn }) => {
  const report = new ReportPage(page);
  const list = new TransactionsList(page.locator('trpopup'));
  await backend.addOrder({ lines: SHIRT, discount: 'Seniors 10%', customer: 'Alice Morgan' });
  await backend.addOrder({ lines: [{ item: 'Trousers', discount: 'Seniors 10%' }], customer: 'Ben Carter' });
  await backend.addOrder({ lines: SHIRT, discount: 'Express 20%', customer: 'Priya Patel' });
  await signIn({ at: 'reports/surchargediscount' });
  // Express adds 20% of 6.50 = 1.30. Seniors has two rows, one for the whole order (10% of 6.50)
  // and one for a single line (10% of 12.00).
  await expect(report.column('surcDisc')).toHaveText(['$1.30', '-$0.65', '-$1.20']);

  // The refusal comes with status 200 and is given once, so the first popup needs Try again and
  // the second does not.
  await backend.fail({ path: 'SurchargeDiscounts/GetTransactions', status: 200, body: { Error: 'No' }, times: 1 });
  for (const [index, customer] of ['Alice Morgan', 'Ben Carter'].entries()) {
    await report.row('Seniors 10%').nth(index).getByRole('button').click();
    if (index === 0) await list.button('Try again').click();
    await expect(list.rows).toHaveText([new RegExp(customer)]);
    await page.locator('trpopup').getByRole('button', { name: 'Close' }).click();
  }
});

test('a range that runs backwards while it is typed says so, and counts once it is right', async ({
  page,
  backend,
  signIn,
}) => {
  const report = new ReportPage(page);
  // Starting tomorrow puts the start after the end that is already filled in; setting the end to
  // the same day makes a valid range of one day.
  const day = dayjs().add(1, 'day');
  await signIn({ at: 'reports/transactions' });
  await report.startOn(day);
  await expect(report.root.getByText('The end is before the start')).toBeVisible();
  await report.root.getByLabel('End date').fill(day.format('DD/MM/YYYY'));
  await report.root.getByLabel('End date').blur();
  await expect(report.root.getByText('The end is before the start')).toBeHidden();
  await expect
    .poll(async () => (await backend.calls('TransactionsReport/GetDaily')).at(-1)?.query)
    .toContain(`toDateString=${day.format('DD/MM/YYYY')}`);
});
