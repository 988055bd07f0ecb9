/*
 * Tests invoices through the backend's own routes, from bulk generation to deleted payments, a
 * merged customer and a sent mail. billBen sets up the same case for each test: one customer,
 * three sales in different states and one invoice for them. Each test then calls the routes that
 * it is about and compares the stored records, the report or the outbox with exact values.
 */
import { TransactionStatusCode } from '@model/transaction/status-code';
import { expect, it } from 'vitest';
import type { Row } from '../testing/controls-client';
import { useBackend } from '../testing/test-backend';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { stateOf } from '../transactions/transaction-state';

const { open } = useBackend();
/**
 * The whole of February 2025, with the day before the month. It serves both as the billing period
 * and as the report's range.
 */
const DAYS = 'fromDateString=01/02/2025&toDateString=28/02/2025';
const lines = [{ item: 'Trousers' }];

async function billBen() {
  const { company, client } = await open();
  // Sydney is eleven hours ahead of UTC in February, so the invoice's 13:00 on the 9th is midnight
  // at the start of the 10th there. A date taken in UTC would show the wrong day.
  await company.patch('Stores', company.storeId, { TimeZoneId: 'Australia/Sydney' });
  const customer = 'Ben Carter';
  // One sale for each case: paid at once, paid later through a batch, and voided, which the
  // invoice must not count.
  const sales = [
    await company.addOrder<StoredTransaction>({ lines, customer, state: 'paid', paidBy: 'Member card' }),
    await company.addOrder<StoredTransaction>({ lines, customer, state: 'parked' }),
    await company.addOrder<StoredTransaction>({ lines, customer, state: 'voided' }),
  ];
  const [{ TransactionId, CustomerId: ContactId }, parked] = sales;
  const { PaymentMethodId } = await company.record('PaymentMethods', 'Store credit');
  const of = { TransactionId: parked.TransactionId };
  // Pays the parked sale as a till does: the payment of 12, the new status and the store credit of
  // -12 travel in one batch.
  await client.post('batch/MarkPaid', {
    Payments: [{ ...of, PaymentMethodId, Amount: 12 }],
    Statuses: [{ ...of, Status: TransactionStatusCode.PAID }],
    InStoreCredits: [{ ...of, ContactId, Amount: -12 }],
  });
  // The first sale is listed twice on purpose. With duplicates and the voided sale left out, two
  // sales of 12 remain and the total is 24.
  const invoice = {
    InvoiceId: crypto.randomUUID(),
    ContactId,
    Email: 'ben@example.com',
    InvoiceDate: '2025-02-09T13:00:00.000Z',
    TransactionIds: JSON.stringify([TransactionId, ...sales.map((sale) => sale.TransactionId)]),
  };
  const generate = (changes = {}) =>
    client.post<Row[]>(`CustomersReport/GenerateBulkInvoices?${DAYS}`, [{ ...invoice, ...changes }]);
  // Sending the same invoice again must give the same answer, not a second invoice.
  expect(await generate()).toEqual(await generate());
  return { company, client, generate, invoiceId: invoice.InvoiceId };
}

it('deletes an invoice’s payments once, with the credit and points that they moved', async () => {
  const { company, client, invoiceId } = await billBen();
  const report = () => client.get(`InvoicesReport/InvoicesWithTotals?${DAYS}`);
  // The batch took 12 from a store credit of 25, which leaves 13. Deleting the payments must
  // restore the 25 and lower the points from 412 to 400.
  expect(await company.record('Contacts', 'Ben Carter')).toMatchObject({ InStoreCredits: 13, TotalPoints: 412 });
  expect(await report()).toMatchObject([{ Invoice: { Id: 1 }, TotalIncTax: 24, TotalDue: 0, HasPayments: true }]);

  // The second round finds nothing left to delete, so the balances checked below would differ if
  // it were booked again.
  for (let sent = 0; sent < 2; sent++) await client.get(`invoices/DeletePayments?invoiceId=${invoiceId}`);

  expect(await company.record('Contacts', 'Ben Carter')).toMatchObject({ InStoreCredits: 25, TotalPoints: 400 });
  expect(await report()).toMatchObject([{ Invoice: { IsPaid: false }, TotalDue: 24, HasPayments: false }]);
  // The voided sale's payment and its refund still cancel out.
  expect((await company.sales<StoredTransaction>()).map((sale) => `${stateOf(sale)} ${sale.Payments.length}`)).toEqual([
    'sale 0',
    'sale 0',
    'voided 1',
    'voided 1',
  ]);
});

it('keeps one invoice, with the due date of the last try, and hands it on when its customer is merged', async () => {
  const { company, client, generate } = await billBen();
  const DueDate = '2025-03-09T13:00:00.000Z';
  // The third try for the same invoice id. Its due date differs, so it is saved over the stored
  // invoice, which keeps number 1.
  await generate({ DueDate });
  const [alice, ben] = await Promise.all(
    ['Alice Morgan', 'Ben Carter'].map((name) => company.record<{ ContactId: string }>('Contacts', name)),
  );
  await client.get(`Contacts/Merge?primaryContactId=${alice.ContactId}&secondaryContactId=${ben.ContactId}`);

  expect(await company.records('Invoices')).toMatchObject([{ Id: 1, DueDate, ContactId: alice.ContactId }]);
});

// The columns are the culture, the invoice date, the start of the period and a date kept in an
// extra field. All three dates must follow the culture.
it.each([
  ['en-AU', '10/02/2025', '01/02/2025', '04/03/2026'],
  ['en-CA', '2025-02-10', '2025-02-01', '2026-03-04'],
])('mails an invoice in the dates of a store in %s, with its values escaped', async (Culture, date, from, field) => {
  const { company, client, invoiceId } = await billBen();
  await company.patch('Stores', company.storeId, { Culture });
  const ExtraData = '[{"Key":"Starch","Value":"2026-03-04"}]';
  // The name holds both markup and a tag. The markup must arrive escaped, and {TotalDue} must stay
  // as it is, because values that were filled in are not searched for tags again.
  await company.patch('Contacts', 'Ben Carter', { DisplayName: '<b>Ben</b> {TotalDue}', ExtraData });
  const Template =
    '<p>{DisplayName}: {InvoiceDate}, from {InvoiceFromDate}, {TotalIncTax} of {TransactionsCount}, {Ext-Starch}</p>';
  const { EmailTemplateId } = await company.patch('EmailTemplates', 'Invoice', { Template });

  await client.post(
    `CustomersReport/SendBulkInvoiceEmail?templateId=${String(EmailTemplateId)}&invoiceId=${invoiceId}`,
  );

  expect((await company.outbox()).emails).toMatchObject([
    {
      Recipient: 'ben@example.com',
      Subject: 'Invoice 1',
      Copy: `<p>&lt;b&gt;Ben&lt;/b&gt; {TotalDue}: ${date}, from ${from}, $24.00 of 2, ${field}</p>`,
    },
  ]);
});
