import dayjs from 'dayjs';
import { findContact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { saveInvoice } from '../invoices/invoices';
import { openCounter } from './counter';
import { placeOrder } from './place-order';

/** A fixed id, so that the README can link to it. */
export const DEMO_INVOICE_ID = '3d1f6c52-8a47-4e09-b6d3-51c2e7a90f14';

/** Bills three orders that the customer has left on account, and has not paid. */
export function addBulkInvoice(context: StoreContext, customerId: string, InvoiceId: string): void {
  const counter = openCounter(context);
  const orders = [
    [{ item: 'Shirt', quantity: 5 }],
    [{ item: 'Suit 2 piece Dry clean' }, { item: 'Tie' }],
    [{ item: 'Trousers', quantity: 2 }],
  ].map((lines) => placeOrder(context, counter, { lines, customerId, state: 'unpaid' }));

  saveInvoice(context, {
    InvoiceId,
    ContactId: customerId,
    Email: findContact(context, customerId)?.['Email'],
    TransactionIds: JSON.stringify(orders.map(({ TransactionId }) => TransactionId)),
    InvoiceDate: context.now,
    DueDate: dayjs(context.now).add(14, 'days').toISOString(),
  });
}
