/*
 * Follows a bulk invoice from its creation in the transaction list to its payment by a customer,
 * once for each way of paying online. Orders are added and partly paid through the back-end, the
 * staff's page creates the invoice, and a visitor without a session opens the two addresses found
 * in the mail. The charge, the payments on the orders and the invoice record are then compared. A
 * second test, in a company with two stores, covers how the invoice page groups its totals.
 */
import { TemplateType } from '@core/configuration/template-type';
import { books } from '../../counter/checkout/sales';
import { sendOn } from '../../counter/transaction-list/orders';
import { expect } from '../../fixtures';
import { TransactionsList } from '../../pages/transactions-list';
import { expectPresentable } from '../../screen-checks';
import { addOrder, METHODS, payAtTill, takeOnlinePaymentsBy, test } from './fixtures';

const NEW_BULK_INVOICE = 12;

for (const method of METHODS) {
  test(`a mailed bulk invoice is paid in one charge with ${method}`, async ({
    page,
    backend,
    signIn,
    shell,
    history,
    visitor,
  }) => {
    test.slow();
    await takeOnlinePaymentsBy(backend, method);
    const orders = [await addOrder(backend), await addOrder(backend), await addOrder(backend)];
    // Each order comes to $13, so 10, 5.50 and nothing are still open, which makes the $15.50 that
    // the invoice asks for.
    for (const [index, paid] of [3, 7.5, 13].entries()) await payAtTill(backend, orders[index], paid);
    // The body is nothing but the two addresses, with the view first. The match further down
    // relies on that order.
    await sendOn(backend, NEW_BULK_INVOICE, 'email', {
      Type: TemplateType.BulkInvoice,
      Template: '{PublicPageUrl} {PaymentPageUrl}',
    });
    await signIn({ at: 'transactionhistory' });
    await history.list.row('1').getByRole('button', { name: 'Alice Morgan' }).click();
    const list = new TransactionsList(page.getByRole('dialog'));
    await list.tick('1', '2', '3');
    await list.batch('Create bulk invoice');
    await shell.answer('Save');
    await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
    // Takes the paths without their host, so that they open under the visitor's own base address.
    const [view, pay] = String((await backend.outbox()).emails[0]['Copy']).match(/\/invoice\/[\w/-]+/g) ?? [];

    const link = await visitor();
    await link.page.goto(view ?? '');
    await expect(link.sheet).toContainText('Invoice 1, to pay $15.50');
    await expect(link.sheet.getByRole('region', { name: 'Orders' }).getByRole('row')).toHaveCount(4);
    await link.page.goto(pay);
    await link.cardNumber.waitFor();
    await expectPresentable(link.page, 'invoice payment page');
    await link.card.payWith();
    await expect(link.page).toHaveURL('/invoice/receipt');
    await expect(link.sheet).toContainText(/Invoice 1 is paid.*Still to pay\s*\$0\.00/s);

    expect(await backend.charges()).toMatchObject([{ amount: 15.5 }]);
    // The single charge is divided by what each order still lacked: 10 goes to the first and 5.5
    // to the second. The third was paid in full and gets no further entry.
    expect((await books(backend)).map(({ paid }) => paid)).toEqual([[3, 10], [7.5, 5.5], [13]]);
    expect(await backend.records('Invoices')).toMatchObject([{ IsPaid: true }]);

    // A later change at the till, 20 against an order of 13, must not reopen the invoice. Its
    // payment address goes straight to the receipt instead of offering a second charge.
    await payAtTill(backend, orders[2], 20);
    await link.page.goto(pay);
    await expect(link.page).toHaveURL('/invoice/receipt');
    await expect(link.sheet).toContainText('Invoice 1 is paid');
  });
}

test.describe('with two stores', () => {
  test.use({ company: { stores: 2 } });

  test('the summary groups by store or by customer, as its template says', async ({ page, backend, link }) => {
    const orders = [
      await addOrder(backend),
      await addOrder(backend, { customer: 'Ben Carter', storeId: backend.storeIds[1] }),
      await addOrder(backend),
    ];
    // The invoice is made out to a contact who has none of the orders, so the customers named in
    // the totals must come from the orders themselves.
    const { ContactId } = await backend.record('Contacts', 'Seaview Hotel');
    const TransactionIds = JSON.stringify(orders.map(({ TransactionId }) => TransactionId));
    const { InvoiceId } = await backend.call<{ InvoiceId: string }>('POST', 'Invoices', { ContactId, TransactionIds });
    const stores = await backend.records<{ Name: string }>('Stores');

    for (const [GroupBy, names] of [
      ['Store', stores.map(({ Name }) => Name)],
      ['Customer', ['Alice Morgan', 'Ben Carter']],
    ] as const) {
      // Without the automatic currency sign the sum reads 39.00, which is three orders of 13.
      await backend.patch('PageTemplates', 'Invoice page', {
        ConfigJson: JSON.stringify({ GroupBy }),
        AutoAddCurrency: false,
      });
      await page.goto(`/invoice/${InvoiceId}`);
      // Given a list, toHaveText asks for exactly as many cells, in the same order, so an extra or
      // a missing group fails.
      await expect(link.sheet.getByRole('cell', { name: /^Totals/ })).toHaveText(
        names.map((name) => `Totals (${name})`),
      );
      await expect(link.sheet).toContainText('to pay 39.00');
    }
  });
});
