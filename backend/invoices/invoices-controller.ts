/*
 * Defines the routes that store, delete, report and mail invoices. Most handlers find the invoice
 * first and leave storage, totals and links to the functions of the invoices module. The bulk
 * routes are made to be called again after a lost reply, so generating looks for an invoice with
 * the same id before it saves. Mailing is a separate call for one invoice and one template.
 */
import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { dayRange, dayRangeParams } from '../lists/day-range';
import { queueEmail, sendDueMessages } from '../messaging/outbox';
import { emailTemplates } from '../settings/settings-records';
import { dateTime } from '../storage/fields';
import { deletePayments } from './delete-payments';
import { invoiceEmail } from './email/invoice-email';
import { billedTransactions, invoices, invoiceTotals, removeInvoice, saveInvoice } from './invoices';

/**
 * Unlisted fields pass through and are stored with the invoice. TransactionIds is JSON text, not
 * an array.
 */
const invoiceSchema = z.looseObject({ ContactId: z.string().min(1), TransactionIds: z.string() });
const invoiceId = z.string();

function existing(context: StoreContext, id: unknown) {
  const invoice = invoices.find(context, id);
  if (!invoice) throw new Refusal('The invoice no longer exists.');
  return invoice;
}

export const invoiceRoutes = [
  route('POST Invoices', { body: invoiceSchema }, (context, { body }) => saveInvoice(context, body)),

  route('PUT Invoices/:id', { body: invoiceSchema }, (context, { body }) => {
    // saveInvoice creates whatever it cannot find, so without this check an update would bring a
    // deleted invoice back.
    existing(context, body['InvoiceId']);
    return saveInvoice(context, body);
  }),

  route('DELETE Invoices/:id', { params: { id: invoiceId } }, (context, { id }) => {
    removeInvoice(context, id);
    return true;
  }),

  route('GET Invoices/DeletePayments', { params: { invoiceId } }, (context, query) => {
    const invoice = existing(context, query.invoiceId);
    for (const transaction of billedTransactions(context, invoice)) deletePayments(context, transaction);
    // The flag is stored apart from the totals, which come from the sales, so deleting payments
    // does not reset it by itself.
    invoices.update(context, invoice, { IsPaid: false });
    return true;
  }),

  route('GET InvoicesReport/InvoicesWithTotals', { params: dayRangeParams }, (context, days) => {
    const [first, last] = dayRange(context, days);
    return invoices
      .list(context)
      .filter(({ InvoiceDate }) => {
        // An invalid or missing date becomes empty text, which sorts before any real start, so the
        // invoice is left out.
        const at = dateTime.safeParse(InvoiceDate).data ?? '';
        return at >= first && at <= last;
      })
      .map((invoice) => ({
        Invoice: { ...invoice, Customer: findContact(context, invoice['ContactId']) ?? null },
        ...invoiceTotals(context, invoice),
      }));
  }),

  route(
    'POST CustomersReport/GenerateBulkInvoices',
    { params: dayRangeParams, body: z.array(invoiceSchema) },
    (context, query) => {
      // Takes only the start of the day, for the end of the period as well: 28/02/2025 is stored
      // as the moment when that day begins. An empty day gives null.
      const startOf = (day: string) => (day ? dayRange(context, { fromDateString: day, toDateString: '' })[0] : null);
      const period = { InvoiceFromDate: startOf(query.fromDateString), InvoiceToDate: startOf(query.toDateString) };
      return query.body.map((sent) => {
        const stored = invoices.find(context, sent['InvoiceId']);
        // After a lost reply, the next try may come with another due date.
        const isRepeat = stored && stored['DueDate'] === sent['DueDate'];
        return isRepeat ? stored : saveInvoice(context, { ...sent, ...period });
      });
    },
  ),

  route(
    'POST CustomersReport/SendBulkInvoiceEmail',
    { params: { invoiceId, templateId: z.string() } },
    (context, query) => {
      const template = emailTemplates.find(context, query.templateId);
      const email = template && invoiceEmail(context, existing(context, query.invoiceId), template);
      // An unknown template, a missing recipient or an empty body queues nothing and answers null,
      // whereas a missing invoice is refused.
      if (!email?.['Recipient'] || !email['Copy']) return null;
      queueEmail(context, email);
      // Its result is not used, so true means that the mail was queued, not that it arrived.
      sendDueMessages(context);
      return true;
    },
  ),
];
