/*
 * Journeys through the customer reports, all on the same few orders. Two customers bought 60 days
 * ago; today a newly added contact buys twice, and two older contacts once each. Every order is
 * for 12, so counts and totals can be worked out by hand. The tests change dates, definitions and
 * filters one at a time and read the result after each.
 */
import dayjs from 'dayjs';
import { expect, test } from '../../fixtures';
import { ReportPage } from '../../pages/reports';

const lines = [{ item: 'Trousers' }];
const daysAgo = (days: number) => dayjs().subtract(days, 'days').toISOString();

// Nora Quinn is added before the orders that name her, and so joins today. Of the six orders, two
// are 60 days old and four are from today.
test.beforeEach(async ({ backend }) => {
  await backend.add('Contacts', { DisplayName: 'Nora Quinn', Phones: '[]' });
  await backend.addOrder({ lines, customer: 'Alice Morgan', at: daysAgo(60) });
  await backend.addOrder({ lines, customer: 'Priya Patel', at: daysAgo(60) });
  for (const customer of ['Nora Quinn', 'Nora Quinn', 'Alice Morgan', 'Ben Carter'])
    await backend.addOrder({ lines, customer });
});

test('a customer who joined today is new, and an old one returns', async ({ page, backend, signIn }) => {
  const report = new ReportPage(page);
  await signIn({ at: 'reports' });
  await page.getByRole('button', { name: /^Customers/ }).click();
  await page.getByRole('button', { name: /^New customers/ }).click();
  await expect(report.root).toContainText('Average customers per day: 1');
  // The file starts with a byte order mark and ends each line with a comma. Only Nora joined
  // today, so there is one row with a quantity of 1.
  expect(String(await report.export('CSV'))).toBe(`\uFEFFDate,Quantity,\n${dayjs().format('DD/MM/YYYY')},1,\n`);

  // Watching starts before the chart is shown, so that no text drawn into it is missed.
  const written = await report.watchCharts();
  await report.show('Chart');
  await page.getByRole('tab', { name: 'New vs returning customers' }).click();
  await expect.poll(written).toContain('Returning');
  await report.show('Table');
  // By first purchase, Nora's two visits and Ben's one are new, which makes 3 of 4. Alice bought
  // before.
  await expect(report.footer('newCustomers')).toHaveText('3 (75%)');
  await report.button('Report settings').click();
  await page.getByRole('radio', { name: 'Define New by Join Date' }).click();
  // By join date only Nora is new, and her two visits make 2 of 4.
  await expect(report.footer('newCustomers')).toHaveText('2 (50%)');
  await page.getByRole('checkbox', { name: 'Count all daily visits as one' }).check();
  // Her two visits on one day now count as one, leaving 1 of 3.
  await expect(report.footer('newCustomers')).toHaveText('1 (33.33%)');
  await page.keyboard.press('Escape');

  // The error comes with status 200, so it can only be told from the body. It is given once, and
  // trying again brings the four sales of today, $48.00.
  await backend.fail({ path: 'CustomersReport', status: 200, body: { Error: 'No' }, times: 1 });
  await report.button('Refresh').click();
  await report.button('Try again').click();
  await expect(report.footer('total')).toHaveText('$48.00');
});

test('the customers list searches, filters and opens the contact page', async ({ page, backend, signIn, shell }) => {
  const report = new ReportPage(page);
  const names = report.column('DisplayName');
  await signIn({ at: 'reports/customers/list' });
  await expect(names).toHaveText(['Nora Quinn']);

  await report.startOn(dayjs().subtract(25, 'months').subtract(3, 'days'));
  await expect(shell.toast('must be within 24 months')).toBeVisible();
  // Still one call, the one made on opening: a range of more than 24 months is refused before
  // anything is requested.
  expect(await backend.calls('CustomersReport/GetCustomersList')).toHaveLength(1);

  // The range from 90 to 30 days ago holds the old orders but no new contact, so the list is empty
  // until the search goes by transactions.
  await page.getByLabel('End date').fill(dayjs().subtract(30, 'days').format('DD/MM/YYYY'));
  await report.startOn(dayjs().subtract(90, 'days'));
  await expect(report.root).toContainText('No customers found');
  await report.select('Search by', 'Last transaction date');
  // Alice also bought today, so her last transaction is outside the range. Searching by any
  // transaction brings her back.
  await expect(names).toHaveText(['Priya Patel']);
  await report.select('Search by', 'Any transaction date');
  await expect(names).toHaveText(['Alice Morgan', 'Priya Patel']);
  await report.select('Search by', 'All Customers');
  await expect(names).toHaveCount(6);

  // Capitals and a leading space must not prevent a match, and the text is found outside the name
  // column.
  await page.getByLabel('Filter').fill(' FOLDED');
  await expect(names).toHaveText(['Ben Carter']);
  // The filter narrows only the rows on the page. The footer and the export still cover all six
  // customers: six orders of 12 make $72.00.
  await expect(report.footer('TotalIncludingTax')).toHaveText('$72.00');
  const [header, ...rows] = await report.exported('customers_export');
  expect(header.slice(-3)).toEqual(['Total due', 'Notes', 'Starch']);
  const cellsOf = (name: string) => rows.map((row) => row[header.indexOf(name)]);
  expect(cellsOf('Contact group')).toEqual(['', '', '', '', 'Seaview Hotel', '']);
  // Only whether there is a date matters here: four customers have bought something, two have not.
  expect(cellsOf('Last transaction').map(Boolean)).toEqual([true, true, true, false, false, true]);

  await report.button('Ben Carter').click();
  await expect(page.getByRole('dialog')).toContainText('Outstanding balance: $12.00');
});

test('subscriptions and recurring transactions each list their own kind', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const { RegisterId } = await backend.record('Registers', 'Front counter');
  // The payment method is made available online before signing in, so that the till starts with
  // it.
  await backend.patch('PaymentMethods', 'Bank transfer', { EcommerceRegisterId: RegisterId });
  await signIn({ at: 'reports/subscriptions' });
  await expect(page.getByRole('heading', { name: 'How to create subscriptions?' })).toBeVisible();

  await shell.visit('transact/cart');
  await till.cart.chooseCustomer('Ben Carter');
  await till.grid.pick('Trousers');
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
  await till.cart.saleMenu('Create subscription');
  // Found by label at each use, so the same locator serves the dialog that creates the
  // subscription and the one that edits it.
  const name = page.getByRole('textbox', { name: 'Subscription name' });
  await name.fill('Monthly trousers');
  await page.getByLabel('Interval months').fill('1');
  await shell.answer('Done');
  await expect(shell.toast('Subscription created successfully')).toBeVisible();
  // The six orders made before each test and the sale of this one. It is polled because the toast
  // does not prove that the sale is stored.
  await expect.poll(() => backend.sales()).toHaveLength(7);

  await shell.visit('reports/recurring');
  // The recurring list still shows its instructions, so the subscription has not been listed there
  // as well.
  await expect(page.getByRole('heading', { name: 'How to create recurring transactions?' })).toBeVisible();
  await shell.visit('reports/subscriptions');
  await page.getByRole('button', { name: /Monthly trousers.*Ben Carter/ }).click();
  await name.fill('Trouser plan');
  await shell.answer('Done');
  await expect(page.getByRole('listitem').filter({ hasText: 'Trouser plan' })).toBeVisible();
  // One record with the new name: editing has changed the subscription and not added a second.
  expect(await backend.records('Subscribers')).toMatchObject([{ Name: 'Trouser plan' }]);
});
