/*
 * Checks what reaches the printer from the transaction list and from a customer's page, and how
 * the codes on printed labels lead back to a garment. All templates used are first pointed at a
 * test printer, which keeps its jobs in order of arrival, so a test can read a job by index as
 * text or as hex. Printing runs apart from the click that starts it, so the first look at a job
 * polls.
 */
import { readFile } from 'node:fs/promises';
import { expect, test } from '../../desktop/fixtures';
import { ContactPage } from '../../pages/contact-page';
import { TransactionsList } from '../../pages/transactions-list';
import { addOrders, storedOrders } from './orders';

test.beforeEach(async ({ backend, printer }) => {
  // Has to be done for each template that a test prints, or its job would not arrive at the test
  // printer.
  for (const name of ['Receipt', 'Garment labels', 'Order list', 'Statement']) {
    await backend.patch('PrintTemplates', name, { PrinterInterface: 2, PrinterName: printer.address });
  }
});

test('a printed item label processes one unit, and the last unit goes through the settlement @main', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  history,
  till,
}) => {
  await addOrders(backend, ['unpaid']);
  await signIn({ at: 'transactionhistory' });
  await history.list.act('1', 'Print using...', 'Garment labels');
  // Waits for the label of the second shirt. In 1-2/0 the 1 is the order and the 2 is the unit, as
  // the dialog title below confirms.
  await expect.poll(() => printer.textJobs().join()).toContain('1-2/0');
  // A code can occur more than once in the output. The set drops repeats and keeps the order, so
  // unit 1 comes first.
  const [first, second] = new Set(
    printer
      .textJobs()
      .join()
      .match(/1-\d\/0/g),
  );
  // Reads the order anew on each call, so every check sees what is stored at that moment.
  const line = async () => (await storedOrders(backend))[0].TransactionDetails[0];

  await history.search(second);
  await expect(page.getByRole('dialog', { name: '1- Shirt #2 of 1' })).toBeVisible();
  await shell.answer('Process');
  await shell.answer('Mark done');
  await expect(shell.toast('Item marked done successfully!')).toBeVisible();
  expect((await line()).Processes).toMatchObject([{ Id: 2, PercentageProcessed: 100 }]);

  await history.search(second);
  await shell.answer('Collection');
  await shell.answer('Mark collected');
  await expect(shell.toast('Marked collected successfully!')).toBeVisible();
  expect((await line()).Collections).toMatchObject([{ Id: 2 }]);

  // Unit 2 could be collected while the order was unpaid, but collecting the last unit asks for
  // the $13.00 first. Until that is settled, only one collection is stored.
  await history.search(first);
  await shell.answer('Collection');
  await expect(till.settlement.due).toContainText('$13.00');
  expect((await line()).Collections).toHaveLength(1);
});

test('a label finds its own garment after another was taken off, and says when its own was', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  history,
  till,
}) => {
  await backend.addOrder({ customer: 'Alice Morgan', lines: ['Shirt', 'Trousers', 'Skirt'].map((item) => ({ item })) });
  await signIn({ at: 'transactionhistory' });
  await history.list.act('1', 'Print using...', 'Garment labels');
  await expect.poll(() => printer.jobs).toHaveLength(1);
  // Takes the whole code, including any capitals after the line's digit. The matches come in the
  // order of the garments, and the empty defaults cover a missing match.
  const [shirt = '', trousers = ''] = printer.textJobs()[0].match(/1-1\/\d[A-Z]*/g) ?? [];

  await history.list.act('1', 'Edit');
  // Taking off the first line moves the others up, so a label that relied on position alone would
  // now find the wrong garment.
  await page.getByRole('button', { name: 'Delete Shirt' }).click();
  await till.cart.pay();
  await till.pay.onAccount();
  await till.summary.finish();
  await history.open();
  await history.search(trousers);
  await expect(page.getByRole('dialog', { name: '1- Trousers #1 of 1' })).toBeVisible();
  await page.keyboard.press('Escape');
  await history.search(shirt);
  await expect(shell.toast("This label's item is no longer part of 1.")).toBeVisible();
});

test('a receipt and a text tell what another till has been paid meanwhile', async ({
  backend,
  printer,
  signIn,
  shell,
  history,
}) => {
  const [order] = await addOrders(backend, ['unpaid']);
  await signIn({ at: 'transactionhistory' });
  await expect(history.list.row('1')).toContainText('Due: $13.00');
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
  // Pays the order while the list still shows it as due, so the receipt and the text have to use
  // fresh data.
  await backend.call('PUT', 'Transactions/1', { ...order, Payments: [{ PaymentMethodId, Amount: 13 }] });

  await history.list.act('1', 'Print using...', 'Receipt');
  await expect.poll(() => printer.textJobs().join()).toMatch(/Paid \$13\.00.*Balance \$0\.00/s);
  await history.list.act('1', 'Text message using...', 'Ready to collect');
  await expect(shell.toast(/queued to send/)).toBeVisible();
  expect((await backend.outbox()).texts).toMatchObject([{ Copy: expect.stringContaining('To pay: $0.00') }]);
});

test('a receipt after labels is not in their type, and a prefix in small letters has a barcode', async ({
  backend,
  printer,
  signIn,
  history,
}) => {
  const { list } = history;
  await backend.patch('Categories', 'Dry cleaning', { Prefix: 'dc', SeparateSequence: true });
  await addOrders(backend, ['unpaid']);
  await signIn({ at: 'transactionhistory' });

  await list.act('dc1', 'Print using...', 'Garment labels');
  // Code 39 has no small letters, so the prefix "dc" must reach the barcode as capitals.
  const code39 = '1D 6B 04';
  const capitals = '44 43 31 2D 31 2F 30 00'; // DC1-1/0
  await expect.poll(() => printer.hexJobs().join()).toContain(`${code39} ${capitals}`);
  // The number of jobs so far is the index of the next one, the receipt.
  const labels = printer.jobs.length;

  await list.act('dc1', 'Print using...', 'Receipt');
  // The receipt must open with the reset, or it would inherit the type set for the labels.
  const reset = '1B 40';
  await expect.poll(() => printer.hexJobs()[labels]).toMatch(new RegExp(`^${reset} `));
  expect(printer.textJobs()[labels]).toContain('Alice Morgan');
});

test('a row, the filtered list and a selection are printed', async ({ page, backend, printer, signIn, history }) => {
  const { list } = history;
  const job = (index: number) => expect.poll(() => printer.textJobs()[index]);
  await addOrders(backend, ['paid', 'unpaid', 'unpaid']);
  await signIn({ at: 'transactionhistory' });

  await list.act('2', 'Print using...', 'Receipt');
  await job(0).toMatch(/Order 2.*Alice Morgan.*Shirt.*Balance \$13\.00/s);
  // The filter leaves orders 2 and 3, so the printed list adds up to 26.00. Once order 3 is
  // ticked, the next print covers that one alone: 13.00.
  await list.filter('Not paid');
  await list.choose('Print list', 'Order list');
  await job(1).toMatch(/Total,.* 26\.00.*Owing 26\.00/s);
  await list.tick('3');
  await list.choose('Print using template', 'Order list');
  await job(2).toMatch(/Total,.* 13\.00.*Owing 13\.00/s);

  await list.row('2').getByRole('button', { name: 'Alice Morgan' }).click();
  const own = new TransactionsList(page.getByRole('dialog'));
  await own.tick('2', '3');
  await own.choose('Print using template', 'Statement');
  await job(3).toMatch(/Statement for Alice Morgan.*Owing 26\.00/s);
});

test('a statement, a list and a file hold all 27 orders of a customer, of whom ten are on show', async ({
  page,
  backend,
  printer,
  signIn,
}) => {
  const orders = await addOrders(backend, Array<'unpaid'>(27).fill('unpaid'));
  // 27 orders at 13 each give "351.00".
  const owed = (orders.length * 13).toFixed(2);
  await signIn({ at: 'contact' });
  const contact = new ContactPage(page);
  await contact.find('Alice Morgan');
  await expect(contact.totals.filter({ hasText: 'Outstanding balance' })).toContainText(owed);
  const { list } = contact;

  // The wait is set up before the export is chosen, so a quick download is not missed.
  const file = page.waitForEvent('download');
  await list.choose('Export', 'CSV');
  const text = await readFile(await (await file).path(), 'utf8');
  expect(text.match(/Transaction\/Customer,\d+,/g)).toHaveLength(27);

  // Moving to another customer and back opens Alice's list afresh, before everything is selected.
  await contact.find('Ben Carter');
  await contact.find('Alice Morgan');
  await list.tick('27');
  await page.getByRole('checkbox', { name: 'Select all / none' }).click();
  await expect(page.getByText('27 selected')).toBeVisible();
  await list.choose('Print using template', 'Statement');
  await expect.poll(() => printer.textJobs().join()).toContain(`Owing ${owed}`);

  // Only ten of them are loaded at first, and half a statement could be printed again.
  await contact.find('Ben Carter');
  await contact.find('Alice Morgan');
  await expect(list.row('27').getByRole('checkbox')).not.toBeChecked();
});
