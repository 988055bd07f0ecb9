/*
 * Takes invoices that bundle several orders through payment, editing, mailing and deletion, both
 * from the report row and from the invoice's dialog. Tests mostly create orders and an invoice
 * through the backend, sign in, act on screen and then check the page against the backend's own
 * records of charges, payments and mails. Several change the data behind an open page or question,
 * to prove that the amount is worked out again at the moment of payment. The sums rest on the
 * three orders in ORDERS: 31.50 in total, of which 19.50 is owing.
 */
import type { Row, TestCompany } from '@backend/testing/controls-client';
import type { OrderRequest } from '@backend/testing/controls-types';
import { TemplateType } from '@core/configuration/template-type';
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { CloseRegisterPage } from '../../pages/close-register';
import { PaymentsListDialog, ReportPage } from '../../pages/reports';
import { TransactionsList } from '../../pages/transactions-list';
import { expectAccessible } from '../../screen-checks';

/**
 * A reply with status 200 whose body reports an error, so the status alone does not reveal the
 * failure. It covers one request, which is why the test that uses it arms it again before the
 * second load.
 */
const LOAD = { path: 'Transactions/GetByTransactionIds', status: 200, body: { Error: 'No' }, times: 1 };

/** Trousers for 12.00, paid; then a shirt for 6.50 and two for 13.00, owing. */
const ORDERS: OrderRequest[] = [
  { lines: [{ item: 'Trousers' }], state: 'paid' },
  { lines: [{ item: 'Shirt' }] },
  { lines: [{ item: 'Shirt', quantity: 2 }] },
];

async function billAlice(backend: TestCompany): Promise<Row[]> {
  const sales: Row[] = [];
  // Orders are added one after another, so they are numbered in the order of ORDERS. Callers rely
  // on that when they pick a sale by its position in the result.
  for (const order of ORDERS) sales.push(await backend.addOrder({ ...order, customer: 'Alice Morgan' }));
  await backend.call('POST', 'Invoices', {
    ContactId: sales[0]['CustomerId'],
    Email: 'alice@example.com',
    InvoiceDate: new Date(),
    DueDate: new Date(),
    TransactionIds: JSON.stringify(sales.map((sale) => sale['TransactionId'])),
  });
  return sales;
}

/**
 * The list is bound to the dialog's root and act() opens the dialog's own menu, so neither touches
 * the controls of the report behind it. Further entries given to act() lead into submenus, as with
 * 'Email using...' and then 'Invoice'.
 */
function screens(page: Page) {
  const dialog = new ReportPage(page, 'bulkinvoice-transactions');
  return {
    report: new ReportPage(page),
    dialog,
    list: new TransactionsList(dialog.root),
    act: (...entries: string[]) => dialog.choose(dialog.button('Invoice menu'), ...entries),
  };
}

// An inner test.use replaces this value as a whole and does not merge with it, so the group over
// two stores does not inherit cardMethods.
test.use({ company: { cardMethods: true } });

test('an invoice is charged what is owing now, and its payments can be deleted @main', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const { report, dialog, list, act } = screens(page);
  const [, { TransactionId }] = await billAlice(backend);
  await signIn({ at: 'reports/invoices/list' });
  await report.button('Invoice 1').click();
  await expect(dialog.root).toContainText('Invoice# 1 | Total due: $19.50');
  await expectAccessible(page, 'bulkinvoice-transactions');

  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
  // Pays the 6.50 shirt while the dialog still shows 19.50. The question that follows must ask for
  // 13.00, and the terminal must charge just that.
  await backend.call('POST', 'batch/MarkPaid', { Payments: [{ TransactionId, PaymentMethodId, Amount: 6.5 }] });
  await act('Mark paid');
  await expect(page.getByRole('dialog').last()).toContainText('Total due: $13.00');
  await shell.answer('Pay terminal');
  await expect(shell.toast('Invoice paid successfully!')).toBeVisible();
  await expect(dialog.root).toContainText('Total due: $0.00');
  await expect(list.rows).toHaveCount(3);
  expect(await backend.charges()).toMatchObject([{ amount: 13 }]);
  expect(await backend.records('Invoices')).toMatchObject([{ IsPaid: true }]);
  await dialog.button('Back').click();
  await expect(report.column('IsPaid')).toHaveText('Paid');

  await report.button('Invoice 1').click();
  await act('Delete payments');
  await expect(page.getByRole('dialog').last()).toContainText('Referenced transactions found');
  await shell.answer("Delete payments, I won't refund");
  // Deleting payments also undoes the 12.00 that was paid before the invoice existed, so the full
  // 31.50 is owing again.
  await expect(dialog.root).toContainText('Total due: $31.50');
  await dialog.button('Back').click();
  await expect(report.column('IsPaid')).toHaveText('Unpaid');
  await shell.visit('reports/customers/ar');
  await expect(report.footer('Outstanding')).toHaveText('$31.50');
  // Still the one charge from before: deleting the payments has sent nothing new to the terminal.
  expect(await backend.charges()).toHaveLength(1);
});

test('nothing is paid or changed on a failed load, and the change is of what is owing now', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const { report, dialog, list } = screens(page);
  const [, voided] = await billAlice(backend);
  await signIn({ at: 'reports/invoices/list' });

  await backend.fail(LOAD);
  await report.button('Mark paid').click();
  await expect(shell.toast('Error loading the invoice transactions')).toBeVisible();

  await backend.fail(LOAD);
  await report.button('Invoice 1').click();
  await expect(list.button('Try again')).toBeVisible();
  await dialog.button('Invoice menu').click();
  // With the orders unknown, deletion is the one entry left enabled, since the others depend on
  // what is on the invoice.
  await expect(page.getByRole('menuitem', { disabled: false })).toHaveText(['Delete invoice']);
  await page.keyboard.press('Escape');
  await dialog.button('Back').click();

  // Takes the 6.50 shirt out of what is owing after the row has been loaded. Change from 20 is
  // therefore 7.00 on the fresh 13.00, where the stale 19.50 would give 0.50.
  await backend.patch('Transactions', String(voided['TransactionId']), { TransactionStatuses: [{ Status: 100 }] });
  await report.button('Mark paid').click();
  await page.getByRole('button', { name: 'Calculate change' }).click();
  await page.getByLabel('Amount received').fill('20');
  await shell.answer('Cash');
  await expect(page.getByRole('dialog')).toContainText('Total change due: $7.00');
  await shell.answer('OK');
  await expect(report.button('Fully paid')).toBeDisabled();
});

test('an invoice that stands open is paid for what is still on it', async ({ page, backend, signIn, shell }) => {
  const { report } = screens(page);
  const ids = (await billAlice(backend)).map((sale) => sale['TransactionId']);
  // Plays the other device. The stored invoice is read first and sent back with a new list of
  // orders, so its other fields keep their values.
  const billElsewhere = async (TransactionIds: unknown[]) => {
    const [invoice] = await backend.records('Invoices');
    await backend.call('PUT', 'Invoices/1', { ...invoice, TransactionIds: JSON.stringify(TransactionIds) });
  };
  await signIn({ at: 'reports/invoices/list' });
  await expect(report.column('TotalDue')).toHaveText(['$19.50']);

  // Leaves the paid trousers and the 6.50 shirt, so 6.50 is due although the row was loaded with
  // 19.50.
  await billElsewhere(ids.slice(0, 2));
  await report.button('Mark paid').click();
  await expect(page.getByRole('dialog')).toContainText('Total due: $6.50');
  // The third order returns while the question for 6.50 stands open. Answering must then be
  // refused, and the empty list of calls below proves that no payment was sent.
  await billElsewhere(ids);
  await shell.answer('Cash');
  await expect(shell.toast('The invoice was changed on another device, so nothing was charged.')).toBeVisible();
  await expect(report.column('TotalDue')).toHaveText(['$19.50']);
  expect(await backend.calls('batch/MarkPaid')).toEqual([]);
});

test('an invoice that was deleted on another device says so, and leaves the report', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const { report, dialog, act } = screens(page);
  await billAlice(backend);
  await signIn({ at: 'reports/invoices/list' });
  await report.button('Invoice 1').click();
  await expect(dialog.root).toContainText('Total due: $19.50');
  const [{ InvoiceId }] = await backend.records('Invoices');
  // The dialog is already open and loaded at this point, so it learns of the deletion when the
  // next action looks the invoice up.
  await backend.call('DELETE', `Invoices/${String(InvoiceId)}`);
  await act('Mark paid');
  await expect(shell.toast('This invoice was deleted on another device.')).toBeVisible();
  await expect(dialog.root).toBeHidden();
  await expect(report.root).toContainText('No invoices found');
});

test.describe('over two stores', () => {
  test.use({ company: { stores: 2 } });

  test("an invoice pays each order by its own store's method, and an unknown method has a name", async ({
    page,
    backend,
    signIn,
    shell,
  }) => {
    const { report } = screens(page);
    const order = { customer: 'Alice Morgan', lines: [{ item: 'Trousers' }] };
    const sales = [
      await backend.addOrder({ ...order, storeId: backend.storeIds[1] }),
      await backend.addOrder(order),
      await backend.addOrder({ ...order, lines: [{ item: 'Shirt' }] }),
    ];
    const { RegisterId } = await backend.record('Registers', 'Front counter');
    // Pays the third order by a method id that has no record. This order stays off the invoice and
    // serves the check that such payments appear as 'Unknown'.
    const lost = { TransactionId: sales[2]['TransactionId'], RegisterId, PaymentMethodId: 'lost', Amount: 6.5 };
    await backend.call('POST', 'batch/MarkPaid', { Payments: [lost] });
    const billed = sales.slice(0, 2).map((sale) => sale['TransactionId']);
    await backend.call('POST', 'Invoices', {
      ContactId: sales[0]['CustomerId'],
      InvoiceDate: new Date(),
      DueDate: new Date(),
      TransactionIds: JSON.stringify(billed),
    });

    await signIn({ at: 'reports/invoices/list' });
    await report.button('Mark paid').click();
    await shell.answer('Cash');
    await expect(report.column('IsPaid')).toHaveText('Paid');
    const cashOf = async (storeId: string) =>
      (await backend.record('PaymentMethods', 'Cash', storeId))['PaymentMethodId'];
    const paidBy = async (index: number) =>
      (await backend.record<{ Payments: Row[] }>('Transactions', String(billed[index]))).Payments;
    // The ids come back in the order of storeIds, home store first. The first billed order belongs
    // to the second store, so its payment must carry that store's id for cash.
    const [home, other] = await Promise.all(backend.storeIds.map(cashOf));
    expect([await paidBy(0), await paidBy(1)]).toMatchObject([
      [{ PaymentMethodId: other, Amount: 12 }],
      [{ PaymentMethodId: home, Amount: 12 }],
    ]);

    await shell.visit('reports/payments');
    const columns = report.root.getByRole('columnheader').filter({ hasText: /Cash|Unknown/ });
    await expect(columns).toHaveText(['Cash', 'Unknown']);
    await report.button('View payments').click();
    const payments = new PaymentsListDialog(page);
    await payments.button('Filter').click();
    // The methods start out ticked, so this click removes 'Unknown' and the same click further
    // down brings it back.
    await page.getByRole('option', { name: 'Unknown' }).click();
    await shell.answer('Apply');
    await expect(payments.lines).toHaveText([/\$12\.00 \| Cash/, /\$12\.00 \| Cash/]);
    await payments.button('Filter').click();
    await page.getByRole('option', { name: 'Unknown' }).click();
    await shell.answer('Apply');
    // Given a list, toContainText accepts further lines between or after the matches, whereas
    // toHaveText above demands exactly the two. That is why two patterns are enough here for three
    // payments.
    await expect(payments.lines).toContainText([/\$6\.50 \| Unknown/, /\$12\.00 \| Cash/]);
    expect(String(await payments.export('CSV'))).toContain('Unknown');
    await payments.button('Back').click();
    // The money for the other store's order lies in this till too.
    await shell.visit('tools/closeregister');
    const count = new CloseRegisterPage(page);
    await expect(count.row('Cash')).toContainText(/Cash:\s*\$24.00/);
    await expect(count.row('Unknown')).toContainText(/Unknown:\s*\$6.50/);
  });
});

test('an invoice is edited, mailed and deleted @abroad', async ({ page, backend, signIn, shell }) => {
  const { report, dialog, list, act } = screens(page);
  const [{ TransactionId }] = await billAlice(backend);
  // The reply carries a warning while the order is on an invoice. It is compared before and after
  // the deletion at the end.
  const lookUp = () => backend.call('GET', `Transactions/GetByTransactionId?transactionId=${String(TransactionId)}`);
  await signIn({ at: 'reports/invoices/list' });

  await report.button('Invoice 1').click();
  await act('Edit invoice');
  const remove = page.getByRole('button', { name: 'Remove from invoice' });
  // Waiting for the new count after each removal keeps the next click from hitting a button that
  // is about to vanish.
  for (const left of [2, 1, 0]) {
    await remove.first().click();
    await shell.answer('Yes');
    await expect(remove).toHaveCount(left);
  }
  await expect(page.getByText('An invoice needs at least one order')).toBeVisible();
  await expect(page.getByRole('dialog').last().getByRole('button', { name: 'Save' })).toBeDisabled();
  await shell.answer('Back');

  await act('Edit invoice');
  // Leaving with 'Back' has discarded the removals, so three orders are here again. Taking out the
  // second leaves 12.00 + 13.00 = 25.00, of which the 12.00 is already paid.
  await remove.nth(1).click();
  await shell.answer('Yes');
  await expect(remove).toHaveCount(2);
  await expect(page.getByText('Invoice total: $25.00')).toBeVisible();
  await shell.answer('Save');
  await expect(dialog.root).toContainText('Total due: $13.00');
  await expect(list.numbers).toHaveText([/3$/, /1$/]);
  await act('Email using...', 'Invoice');
  await expect(shell.toast('Email sent to alice@example.com')).toBeVisible();
  await dialog.button('Back').click();
  await expect(report.column('TotalIncTax')).toHaveText('$25.00');

  await backend.fail({ path: 'CustomersReport/SendBulkInvoiceEmail', times: 1 });
  await report.choose(report.button('Email using template'), 'Invoice');
  await expect(shell.toast('The email could not be sent')).toBeVisible();
  // Holds the request open so that the state during sending can be seen: the invoice must not be
  // deletable until its mail has gone.
  await backend.hold({ path: 'CustomersReport/SendBulkInvoiceEmail' });
  await report.choose(report.button('Email using template'), 'Invoice');
  await expect(report.button('Delete invoice')).toBeDisabled();
  await backend.release();
  const mail = (rows: RegExp) => ({
    Recipient: 'alice@example.com',
    Subject: 'Invoice 1',
    Copy: expect.stringMatching(rows),
  });
  // Exactly two mails, as the failed attempt leaves none. The dialog's mail lists the orders as
  // its list does, newest first, while the one from the row keeps the order stored on the invoice.
  await expect
    .poll(async () => (await backend.outbox()).emails)
    .toMatchObject([mail(/3<\/td>.*1<\/td>.*To pay \$13\.00/s), mail(/1<\/td>.*3<\/td>.*To pay \$13\.00/s)]);

  expect(await lookUp()).toHaveProperty('warning');
  await report.button('Delete invoice').click();
  await shell.answer('Yes delete');
  await expect(report.root).toContainText('No invoices found for the selected range.');
  expect(await lookUp()).not.toHaveProperty('warning');
  // Deleting the invoice leaves its three orders in place.
  expect(await backend.sales()).toHaveLength(3);
});

test('a deleted sale is not charged, and a payment made under the question is not deleted', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const { report } = screens(page);
  const [, deleted, { TransactionId }] = await billAlice(backend);
  await backend.patch('Transactions', String(deleted['TransactionId']), { TransactionStatuses: [{ Status: 110 }] });
  await signIn({ at: 'reports/invoices/list' });

  await report.button('Delete payments').click();
  await expect(page.getByRole('dialog')).toContainText('Delete invoice payments?');
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Pay online');
  // Pays 3.00 of the 13.00 order while the question is open. Confirming must not wipe out a
  // payment that the question did not cover, so 10.00 remains due. The 6.50 of the deleted sale is
  // no longer part of it.
  await backend.call('POST', 'batch/MarkPaid', { Payments: [{ TransactionId, PaymentMethodId, Amount: 3 }] });
  await shell.answer('Yes delete all payments');
  await expect(shell.toast('A new payment has just been made')).toBeVisible();
  await expect(report.column('TotalDue')).toHaveText('$10.00');

  await report.button('Mark paid').click();
  await shell.answer('Pay terminal');
  await expect(report.column('IsPaid')).toHaveText('Paid');
  expect(await backend.charges()).toMatchObject([{ amount: 10 }]);
});

test('the mail from the row is the mail from the dialog', async ({ page, backend, signIn }) => {
  const { report, act } = screens(page);
  // Two customers, discounts on the order and on a line, a part payment and a note with markup
  // give the two ways of mailing plenty of places to differ.
  const orders: OrderRequest[] = [
    { customer: 'Daniel Okafor', lines: [{ item: 'Lint roller' }] },
    { customer: 'Seaview Hotel', lines: [{ item: 'Suit 2 piece Dry clean' }] },
    {
      customer: 'Daniel Okafor',
      state: 'partPaid',
      discount: 'Seniors 10%',
      lines: [
        { item: 'Jacket', addOns: ['Stain removal'], notes: '<b>Torn</b>' },
        { item: 'Shirt', quantity: 3, discount: 'Staff 25%' },
        { item: 'Wash and fold', amount: 2.35 },
      ],
    },
  ];
  const ids: unknown[] = [];
  // unshift stores the newest order first, which is also how the dialog lists them. Otherwise the
  // two mails would differ in sequence alone. It also makes ids[0] the part-paid order.
  for (const order of orders) ids.unshift((await backend.addOrder(order))['TransactionId']);
  const ExtraData = (Key: string, Value: string) => ({ ExtraData: JSON.stringify([{ Key, Value }]) });
  await backend.patch('Transactions', String(ids[0]), ExtraData('Rail', 'B7'));
  const { ContactId } = await backend.patch('Contacts', 'Seaview Hotel', ExtraData('Starch', 'Heavy'));
  const dates = { InvoiceDate: new Date(), DueDate: new Date() };
  await backend.call('POST', 'Invoices', {
    ContactId,
    Email: 'a@b.example',
    ...dates,
    TransactionIds: JSON.stringify(ids),
  });

  const Template =
    '{DisplayName} {Ext-Starch} {TotalDue} {PaymentPageUrl} {TransactionsSummary} {Transactions} {Taxes}';
  const Attributes = JSON.stringify((await backend.records('Attributes')).map(({ AttributeId }) => AttributeId));
  const { CategoryId } = await backend.record('Categories', 'Dry cleaning');
  const attached = await backend.add('PageTemplates', {
    Name: 'Plain',
    Type: TemplateType.BulkInvoice,
    Template,
    Attributes,
  });
  // The body and the attachment share one template text, but the category filter is set on the
  // mail alone. The lint roller must therefore be missing from the body and present in the
  // attachment.
  await backend.patch('EmailTemplates', 'Invoice', {
    Template: `<p>${Template}</p>`,
    Customer: true,
    Attributes,
    Categories: JSON.stringify([CategoryId]),
    ConfigJson: JSON.stringify({ GroupBy: 'Customer', ShowStoreName: true }),
    AttachmentTemplateId: attached['PageTemplateId'],
  });
  await signIn({ at: 'reports/invoices/list' });

  await report.choose(report.button('Email using template'), 'Invoice');
  // The first mail must be in the outbox before the second is sent, because they are told apart by
  // position below.
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
  await report.button('Invoice 1').click();
  await act('Email using...', 'Invoice');
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(2);

  // The back-end knows itself by another name than the browser does.
  const mails = JSON.stringify((await backend.outbox()).emails).replaceAll('127.0.0.1', 'localhost');
  const [fromRow, { Subject, Copy, AttachmentCopy }] = JSON.parse(mails) as Row[];
  expect(fromRow).toMatchObject({ Subject, Copy, AttachmentCopy });
  // Checks that both extra fields are filled in, that totals are grouped by customer, and that the
  // markup in the note arrives escaped and not as live tags.
  expect(Copy).toMatch(/Heavy.*B7.*Totals \(Daniel Okafor\).*Totals \(Seaview Hotel\).*&lt;b&gt;Torn/s);
  expect([Copy, AttachmentCopy].map((text) => String(text).includes('Lint roller'))).toEqual([false, true]);
});

test('a role without the rights is offered neither edit nor delete', async ({ page, backend, signIn }) => {
  const { report, dialog } = screens(page);
  await billAlice(backend);
  await backend.setPermissions('Manager', { 334: false, 335: false });
  await signIn({ as: 'manager', at: 'reports/invoices/list' });
  // The list must match exactly, so an extra button for editing or deleting would fail here. The
  // words are the text of the buttons' icons.
  await expect(report.column('Actions').getByRole('button')).toHaveText(['payment', 'email']);

  // At this width the row offers its actions through a menu, which has to respect the same rights
  // as the buttons and as the dialog's menu.
  await page.setViewportSize({ width: 375, height: 740 });
  await report.button('Invoice menu').click();
  await expect(page.getByRole('menuitem')).toHaveText(['Mark paid', 'Email using...', 'View details']);
  await page.getByRole('menuitem', { name: 'View details' }).click();
  await dialog.button('Invoice menu').click();
  await expect(page.getByRole('menuitem')).toHaveText(['Mark paid', 'Email using...']);
});
