import { z } from 'zod';
import { Refusal } from '../frame/errors';
import { route } from '../frame/route';
import { invoices, saveInvoice } from './invoices';

const invoiceSchema = z.looseObject({ ContactId: z.string().min(1), TransactionIds: z.string() });

export const invoiceRoutes = [
  route('POST Invoices', { body: invoiceSchema }, (context, { body }) => saveInvoice(context, body)),

  route('PUT Invoices/:id', { body: invoiceSchema }, (context, { body }) => {
    if (!invoices.find(context, body['InvoiceId'])) throw new Refusal('The invoice no longer exists.');
    return saveInvoice(context, body);
  }),
];
