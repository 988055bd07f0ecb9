/*
 * Drives the transaction history in a browser and checks what leaves it: emails, texts and an
 * exported workbook. Orders go into the backend before the sign-in, the list is then worked
 * through its page object, and the result is read from the backend's outbox or the downloaded
 * file. Rows are addressed by number, counted from 1 in the order the orders were added.
 */
import { TemplateType } from '@core/configuration/template-type';
import readWorkbook from 'read-excel-file/node';
import { expect, test } from '../../fixtures';
import { TransactionsList } from '../../pages/transactions-list';
import { addOrders } from './orders';

test("a row's menu mails and texts its customer, and a selection goes to the template's recipient", async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  // Gives the text 'null' while no mail has that index, so a poll can keep asking instead of
  // tripping over undefined.
  const mail = async (index: number) => JSON.stringify((await backend.outbox()).emails[index] ?? null);
  const statement = {
    Type: TemplateType.CustomerTransactionsList,
    Subject: 'Statement',
    Template: '{DisplayName}: {TotalDue} of {OutstandingBalance}',
  };
  await backend.add('EmailTemplates', { ...statement, Name: 'To nobody' });
  await backend.add('EmailTemplates', {
    ...statement,
    Name: 'To accounts',
    RecipientType: 1,
    Recipient: 'accounts@shop.example',
  });
  await addOrders(backend, ['unpaid', 'unpaid', 'unpaid']);
  await signIn({ at: 'transactionhistory' });

  await history.list.act('2', 'Email using...', 'Receipt');
  await expect.poll(() => mail(0)).toContain('Invoice for order 2');
  await history.list.act('2', 'Text message using...', 'Ready to collect');
  await expect.poll(async () => (await backend.outbox()).texts[0]?.['Copy']).toMatch(/^Hi Alice, order 2 .*\$13\.00/);

  await history.list.row('1').getByRole('button', { name: 'Alice Morgan' }).click();
  const own = new TransactionsList(page.getByRole('dialog'));
  await own.tick('1', '3');
  // Both templates have the same text. Had this one been sent, it would take index 1 and the
  // recipient check at the end would fail.
  await own.choose('Email using template', 'To nobody');
  await expect(page.getByRole('dialog', { name: 'No recipient' })).toBeVisible();
  await shell.answer('Ok');
  await own.choose('Email using template', 'To accounts');
  // At $13.00 an order, the two ticked rows come to $26.00, while the balance covers all three,
  // $39.00.
  await expect.poll(() => mail(1)).toContain('Alice Morgan: $26.00 of $39.00');
  expect(await mail(1)).toContain('accounts@shop.example');
});

for (const { path, entries, told, sent } of [
  { path: 'queuedemails', entries: ['Email using...', 'Receipt'], told: 'Sending email', sent: 'emails' },
  {
    path: 'queuedtextmessages',
    entries: ['Text message using...', 'Ready to collect'],
    told: 'Sending text',
    sent: 'texts',
  },
] as const) {
  test(`${told} shows at once, and a second press does not send it again`, async ({
    backend,
    signIn,
    shell,
    history,
  }) => {
    await addOrders(backend, ['unpaid']);
    await signIn({ at: 'transactionhistory' });
    // Holding the request keeps the first message unanswered, so the second press is sure to come
    // while it is still under way.
    await backend.hold({ path, method: 'POST' });
    await history.list.act('1', ...entries);
    await expect(shell.toast(told)).toBeVisible();
    await history.list.act('1', ...entries);
    await backend.release();
    // The outbox is counted only after this toast, since before it the released message may not
    // have arrived.
    await expect(shell.toast(/sent to|queued to send/)).toBeVisible();
    expect((await backend.outbox())[sent]).toHaveLength(1);
  });
}

test("the sheet's selects narrow the list, which is exported as a workbook", async ({
  page,
  backend,
  signIn,
  history,
}) => {
  const { list } = history;
  await addOrders(backend, ['paid', 'quote', 'paid']);
  await signIn({ at: 'transactionhistory' });

  await list.button('Filters').click();
  await page.getByRole('combobox', { name: 'Transaction types' }).click();
  await page.getByRole('checkbox', { name: 'All transaction types' }).click();
  await page.getByRole('option', { name: 'Quote' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(list.numbers).toHaveText(['2']);

  // The wait starts before the click and is not awaited here, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await list.choose('Export', 'Excel');
  expect((await download).suggestedFilename()).toBe('transactions_export.xlsx');
  const [{ data }] = await readWorkbook(await (await download).path());
  // Cells become strings so that a numeric 2 also matches. Orders 1 and 3 are absent because the
  // export follows the filter.
  expect(data.map((row) => row.slice(0, 2).map(String))).toEqual([
    ['Data type', 'Transaction No.'],
    ['Transaction/Customer', '2'],
    ['Transaction line item', '2'],
  ]);
});
