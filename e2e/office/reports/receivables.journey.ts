/*
 * Checks what counts as owing in the accounts receivable report, and which orders end up on an
 * invoice when accounts are billed in bulk. The tests add orders through `backend`, open the
 * report, tick accounts and press the billing button, then compare the page with the stored
 * invoices. Several change data behind the open page, or hold, drop or fail a reply, because
 * billing must not rest on stale rows or bill an order twice. Orders are mainly one pair of
 * trousers at $12.00, so totals can be worked out by counting.
 */
import type { Page } from '@playwright/test';
import dayjs from 'dayjs';
import { expect, test } from '../../fixtures';
import { ReportPage } from '../../pages/reports';
import { TransactionsList } from '../../pages/transactions-list';

const lines = [{ item: 'Trousers' }];
/**
 * Shared by the tests that fail or drop the billing call and the one that checks it was never
 * made.
 */
const GENERATE = { path: 'CustomersReport/GenerateBulkInvoices' };

const tick = (page: Page, name: string) => page.getByRole('checkbox', { name: `Select ${name}` }).check();

test('an account opens what is owing, and the history stays unfiltered', async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  const report = new ReportPage(page);
  const list = new TransactionsList(page.locator('trpopup'));
  await backend.addOrder({ lines, customer: 'Daniel Okafor', state: 'paid' });
  await backend.addOrder({ lines, customer: 'Daniel Okafor', state: 'partPaid' });
  await backend.addOrder({ lines, customer: 'Seaview Hotel' });
  // Who leaves a group leaves it the orders that it was sold.
  await backend.patch('Contacts', 'Daniel Okafor', { ContactGroupId: null });
  await signIn({ at: 'reports/customers/ar' });

  await report.button('Daniel Okafor | daniel.okafor@example.com').click();
  // Of the two orders, only the second still has something owing; the first is paid in full.
  await expect(list.numbers).toHaveText([/2$/]);
  await shell.answer('Close');

  await report.select('Contact type', 'Group');
  // $12.00 from Seaview Hotel and the $6.00 still open on the part-paid order, which stays with
  // the group although its customer has left.
  await expect(report.column('Outstanding')).toHaveText(['$18.00']);
  await report.choose(report.button('Menu of Seaview Hotel'), 'View transactions');
  await expect(list.rows).toHaveText([/Seaview Hotel/, /Daniel Okafor/]);
  await shell.answer('Close');
  await expect(page.locator('trpopup')).toBeHidden();

  await history.open();
  await expect(history.list.rows).toHaveCount(3);
  // The list above was limited to one account. No filter chip may carry over from it into the
  // general history.
  await expect(history.list.chips).toHaveCount(0);
});

test('ticked accounts are billed once, in the order of ticking @abroad @main', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const report = new ReportPage(page);
  for (const customer of ['Alice Morgan', 'Ben Carter', 'Ben Carter']) await backend.addOrder({ lines, customer });
  await signIn({ at: 'reports/customers/ar' });
  // Ticked in the reverse of the order in which the customers first bought, so the invoices show
  // which of the two orders is followed.
  await tick(page, 'Ben Carter');
  await tick(page, 'Alice Morgan');

  await backend.fail({ ...GENERATE, status: 200, body: { Error: 'Billing is closed.' }, times: 1 });
  await report.button('Create bulk invoice').click();
  await expect(shell.toast('Billing is closed.')).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  // Every reply is lost, so the manager tries again; then only the first one is.
  await backend.dropReply(GENERATE);
  await report.button('Create bulk invoice').click();
  // The wait is lengthened to 30 seconds for this message.
  await expect(shell.toast('The invoices could not be created')).toBeVisible({ timeout: 30_000 });
  await backend.comeBack();
  await backend.dropReply({ ...GENERATE, times: 1 });
  await report.button('Create bulk invoice').click();
  await shell.answer('View invoices');

  await expect(report.column('Customer')).toHaveText([/Ben Carter/, /Alice Morgan/]);
  await expect(report.column('TotalDue')).toHaveText(['$24.00', '$12.00']);
  // A date the given number of days from today, in the format of the export. The expected rows run
  // from a week ago to a week ahead.
  const day = (days: number) => dayjs().add(days, 'days').format('DD/MM/YYYY');
  // The heading row is dropped, and String joins the cells of a row with commas. Two orders make
  // 24.00 for Ben Carter, split into 21.82 and 2.18 tax.
  expect((await report.exported('bulk_invoices_export')).slice(1).map(String)).toEqual([
    `1,Ben Carter,${day(0)},${day(-7)},${day(0)},${day(7)},21.82,2.18,24.00,24.00,Unpaid`,
    `2,Alice Morgan,${day(0)},${day(-7)},${day(0)},${day(7)},10.91,1.09,12.00,12.00,Unpaid`,
    'Totals,,,,,,32.73,3.27,36.00,36.00,',
  ]);
  // One invoice for each customer, although the button was pressed again after replies had been
  // lost.
  expect(await backend.records('Invoices')).toHaveLength(2);
});

test('only what is owing by now is an account and is billed', async ({ page, backend, signIn, shell }) => {
  const report = new ReportPage(page);
  const list = new TransactionsList(page.locator('trpopup'));
  const order = { lines, customer: 'Alice Morgan' };
  // The orders are added one after another, so their numbers follow this list. Only the second and
  // third are needed by name later.
  const [, paidElsewhere, owing] = [
    await backend.addOrder(order),
    await backend.addOrder(order),
    await backend.addOrder(order),
    await backend.addOrder({ ...order, state: 'quote' }),
    await backend.addOrder({ ...order, state: 'parked' }),
    await backend.addOrder({ ...order, type: 2, confirmed: false }),
  ];
  await signIn({ at: 'reports/customers/ar' });
  await report.select('Transaction type', 'All transactions');
  // Three plain orders at $12.00. The quote, the parked order and the unconfirmed one add nothing,
  // even with all transactions selected.
  await expect(report.column('Outstanding')).toHaveText(['$36.00']);

  await report.choose(report.button('Menu of Alice Morgan'), 'View transactions');
  await expect(list.rows).toHaveCount(3);
  await list.tick('1');
  await list.batch('Mark paid');
  await shell.answer('Cash');
  await expect(list.row('1')).toContainText('Paid');
  await list.batch('Cancel');
  await expect(list.rows).toHaveCount(2);
  await shell.answer('Close');
  await expect(report.column('Outstanding')).toHaveText(['$24.00']);

  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
  const payment = { TransactionId: paidElsewhere['TransactionId'], PaymentMethodId, Amount: 12 };
  // Pays the second order directly at the backend, so the open page still counts it as owing.
  await backend.call('POST', 'batch/MarkPaid', { Payments: [payment] });
  await tick(page, 'Alice Morgan');
  await report.button('Create bulk invoice').click();
  // This order arrives between pressing the button and confirming. It raises what is owing but
  // must not slip into the invoice being confirmed.
  const later = await backend.addOrder(order);
  await shell.answer('Continue');
  await expect(report.column('Outstanding')).toHaveText(['$24.00']);
  // Only the third order is billed: the first two are paid, and the later one came after the
  // button was pressed.
  expect(await backend.records('Invoices')).toMatchObject([
    { TransactionIds: JSON.stringify([owing['TransactionId']]) },
  ]);

  // What is still owing would be on two bills.
  await tick(page, 'Alice Morgan');
  await report.button('Create bulk invoice').click();
  await expect(page.getByRole('dialog', { name: 'Billed already' })).toContainText('not paid yet: 3 on invoice 1.');
  await shell.answer('Leave out');
  await shell.answer('Continue');
  // The second invoice holds the later order alone, because the third is already on an unpaid
  // invoice and was left out.
  expect((await backend.records('Invoices')).at(1)).toMatchObject({
    TransactionIds: JSON.stringify([later['TransactionId']]),
  });

  // A menu that opens over the invoices would bill them while the quotes are shown.
  await backend.hold({ path: 'CustomersReport' });
  await report.select('Transaction type', 'Quotes');
  // While the reply is held, the rows still belong to the former choice, so their menu must not
  // open.
  await expect(report.button('Menu of Alice Morgan')).toBeDisabled();
  await backend.release();
  await report.choose(report.button('Menu of Alice Morgan'), 'Create bulk invoice');
  await expect(shell.toast('A quote is billed once it has been converted.')).toBeVisible();
  expect(await backend.records('Invoices')).toHaveLength(2);
});

test('a credit on an unpaid invoice is not given on the next one too', async ({ page, backend, signIn, shell }) => {
  const order = { lines, customer: 'Alice Morgan' };
  const billed = [
    await backend.addOrder(order),
    await backend.addOrder({ ...order, lines: [{ item: 'Shirt', quantity: -1 }] }),
  ];
  const TransactionIds = JSON.stringify(billed.map(({ TransactionId }) => TransactionId));
  await backend.call('POST', 'Invoices', {
    ContactId: billed[0]['CustomerId'],
    InvoiceDate: new Date(),
    TransactionIds,
  });
  const later = await backend.addOrder(order);
  await signIn({ at: 'reports/customers/ar' });
  const report = new ReportPage(page);
  // $12.00 - $6.50 + $12.00 = $17.50.
  await expect(report.column('Outstanding')).toHaveText(['$17.50']);
  await tick(page, 'Alice Morgan');
  await report.button('Create bulk invoice').click();
  await shell.answer('Leave out');
  await shell.answer('View invoices');
  // The first invoice comes to $5.50 and the second to $12.00. Taking the credit again would bring
  // the second down to $5.50 and the sum to $11.00.
  await expect(report.footer('TotalDue')).toHaveText('$17.50');
  expect((await backend.records('Invoices')).at(1)).toMatchObject({
    TransactionIds: JSON.stringify([later['TransactionId']]),
  });
});

test.describe(() => {
  test.use({ company: { stores: 2 } });

  test('debtors of all stores count, held by the device or not, but only ten are billed at a time', async ({
    page,
    backend,
    signIn,
    shell,
  }) => {
    const report = new ReportPage(page);
    await backend.addOrder({ lines, customer: 'Alice Morgan' });
    await signIn({ at: 'reports/customers/ar' });
    await expect(report.rows).toHaveCount(1);
    // Ten debtors with Alice Morgan make eleven accounts, just one over the limit for a single
    // billing.
    for (let count = 0; count < 10; count++) {
      await backend.add('Contacts', { DisplayName: `Debtor ${count}` });
      await backend.addOrder({ lines, customer: `Debtor ${count}`, storeId: backend.storeIds[1] });
    }
    // Empties the contacts kept in the browser's database, which is named after the company, so
    // the report can't depend on them for the debtors. The name is passed as an argument because
    // the function runs in the page and can't see the test's variables.
    await page.evaluate(
      (name) =>
        new Promise((resolve) => {
          indexedDB.open(name).onsuccess = ({ target }) => {
            const database = (target as IDBOpenDBRequest).result;
            database.transaction('Contacts', 'readwrite').objectStore('Contacts').clear().onsuccess = () =>
              resolve(database.close());
          };
        }),
      backend.companyId,
    );

    await page.getByRole('combobox', { name: 'Select store(s)' }).click();
    await page.getByRole('option', { name: 'All stores' }).click();
    await page.keyboard.press('Escape');
    // Eleven accounts at $12.00 each.
    await expect(report.footer('Outstanding')).toHaveText('$132.00');
    expect((await backend.calls('CustomersReport/Query')).at(-1)?.body).toMatchObject({ StoreIds: backend.storeIds });

    await tick(page, 'all');
    await report.button('Create bulk invoice').click();
    await expect(shell.toast('You can only send up to 10 invoices at the same time.')).toBeVisible();
    expect(await backend.calls(GENERATE.path)).toEqual([]);
  });

  test('an order that the head office has billed is not billed again unasked by its own store', async ({
    page,
    backend,
    signIn,
    shell,
  }) => {
    const report = new ReportPage(page);
    const storeId = backend.storeIds[1];
    const { TransactionId, CustomerId: ContactId } = await backend.addOrder({
      lines,
      customer: 'Alice Morgan',
      storeId,
    });
    const dates = { InvoiceDate: new Date(), DueDate: new Date() };
    await backend.call('POST', 'Invoices', { ContactId, ...dates, TransactionIds: JSON.stringify([TransactionId]) });
    // Ten more orders make eleven to look up, enough to tell a lookup that stops early from one
    // that reads them all.
    for (let more = 0; more < 10; more++) await backend.addOrder({ lines, customer: 'Alice Morgan', storeId });
    await signIn({ storeId, at: 'reports/customers/ar' });
    await tick(page, 'Alice Morgan');
    await report.button('Create bulk invoice').click();
    await expect(page.getByRole('dialog', { name: 'Billed already' })).toContainText('N1 on invoice 1.');
    await shell.answer('Cancel');

    // Where one order cannot be read, nobody waits for all the others.
    const look = { path: 'Transactions/GetByTransactionId', method: 'GET' } as const;
    // Counts only the GET calls to this path; the number is taken before and after the failure is
    // set up.
    const looks = async () => (await backend.calls(look.path)).filter(({ method }) => method === look.method).length;
    const before = await looks();
    await backend.fail({ ...look, status: 200, body: null });
    await report.button('Create bulk invoice').click();
    await expect(shell.toast('The earlier invoices could not be read.')).toBeVisible();
    // The second attempt must make fewer lookups than were made up to then, so it gives up after a
    // failure instead of asking for each order.
    expect((await looks()) - before).toBeLessThan(before);
    await expect(report.button('Create bulk invoice')).toBeEnabled();
    // The earlier invoice was not made in this store, so an empty list means that neither attempt
    // billed anything here.
    expect(await backend.records('Invoices', storeId)).toEqual([]);
  });
});

test('the reply to an older query is dropped', async ({ page, backend, signIn }) => {
  const report = new ReportPage(page);
  await backend.addOrder({ lines, customer: 'Alice Morgan', state: 'paid' });
  await backend.addOrder({ lines, customer: 'Ben Carter' });
  await signIn({ at: 'reports/customers/ar' });
  // Paid accounts are excluded at first, which leaves Ben Carter alone.
  await expect(report.rows).toHaveCount(1);

  await backend.hold({ path: 'CustomersReport/Query', times: 1 });
  await report.button('Refresh').click();
  // Opening the page made the first query and Refresh the second. The held one must have been sent
  // before the filter changes, or it would not be the older of the two.
  await expect.poll(() => backend.calls('CustomersReport/Query')).toHaveLength(2);
  await page.getByRole('checkbox', { name: 'Exclude paid' }).uncheck();
  await expect(report.rows).toHaveCount(2);
  await backend.release();
  await expect(report.button('Export')).toBeEnabled();
  // The released reply was asked for without paid accounts. If it were still used, the table would
  // fall back to one row.
  await expect(report.rows).toHaveCount(2);
});
