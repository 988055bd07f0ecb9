/*
 * Answers the public pages of orders and bulk invoices, for viewing and for paying. Each route
 * finds its document and names the store fields that hold the page's templates, and `page` builds
 * one answer from the store, company, templates, customer and sales. The tags used in the
 * templates decide which optional fields go along, so the templates have to be loaded before the
 * customer and the sales are shaped.
 */
import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import { publicRoute } from '../frame/route';
import { publicCompany, publicPageTemplate, publicStore, publicStoreNames } from '../public/public-store';
import { publicTransaction, staffNamedBy } from '../public/public-transaction';
import { type Shows, taggedCustomer, taggedExtraData, tagsIn } from '../public/tagged-fields';
import { pageTemplates } from '../settings/settings-records';
import { type Fields, pick, withoutClientFields } from '../storage/fields';
import { stores } from '../stores/store-records';
import { type LinkedDocument, linkedInvoice, linkedTransaction, payableTransaction } from './linked-documents';

/**
 * `pick` copies just these fields of the invoice into the public answer, so a field added to the
 * record stays out until it is listed here.
 */
const INVOICE = ['InvoiceId', 'Id', 'StoreId', 'InvoiceDate', 'DueDate', 'InvoiceFromDate', 'InvoiceToDate', 'IsPaid'];

const input = { params: { id: z.string() } };

export const payLinkRoutes = [
  publicRoute('GET ext/transaction/:id', input, (context, { id }) =>
    page(linkedTransaction(context, id), ['TransactionPageTemplateId']),
  ),
  publicRoute('GET ext/transaction/pay/:id', input, (context, { id }) =>
    page(payableTransaction(context, id), [
      'TransactionPaymentPageTemplateId',
      'TransactionPaymentReceiptPageTemplateId',
    ]),
  ),
  publicRoute('GET ext/invoice/:id', input, (context, { id }) =>
    page(linkedInvoice(context, id), ['InvoicePageTemplateId']),
  ),
  publicRoute('GET ext/invoice/pay/:id', input, (context, { id }) =>
    page(linkedInvoice(context, id), ['InvoicePaymentPageTemplateId', 'InvoicePaymentReceiptPageTemplateId']),
  ),
];

/** @param templateFields the store's fields that name the page's templates */
function page(document: LinkedDocument | undefined, templateFields: string[]) {
  // An unknown id and an order that can no longer be paid both end here, and the visitor gets
  // null.
  if (!document) return null;
  const { seller, transactions, customerId, invoice } = document;
  const store = stores.find(seller, seller.storeId);
  // A store field that leads to no template adds nothing, so the list can be shorter than
  // `templateFields`, or empty.
  const templates = templateFields.flatMap((field) => pageTemplates.find(seller, store?.[field]) ?? []);
  const shows = tagsIn(templates);
  const contact = findContact(seller, customerId);
  const Customer = contact ? taggedCustomer(seller, contact, shows) : null;
  const storeIds = [seller.storeId, ...transactions.map(({ StoreId }) => StoreId)];
  // Collects the staff named by the sales and the user who added the customer, for `publicStore`
  // to work from. Without a customer the last entry is undefined.
  const userIds = [...transactions.flatMap(staffNamedBy), Customer?.['InsertedByUserId']];

  const frame = {
    Store: publicStore(seller, { userIds, storeIds }),
    Stores: publicStoreNames(seller, storeIds),
    Company: publicCompany(seller),
    Templates: templates.map(publicPageTemplate),
  };
  if (invoice) {
    // The sales of an invoice go through their own function, because they carry customers of their
    // own besides the invoice's.
    const Transactions = invoicedTransactions(document, shownInLists(templates));
    return { ...frame, Invoice: { ...pick(invoice, INVOICE), Customer }, Transactions };
  }
  // Without an invoice the document came from `linkedTransaction`, which puts exactly one sale in
  // the list.
  const [sale] = transactions;
  const shown = publicTransaction(seller, sale, { withReceipts: shows('ProcessorReceipt') });
  return { ...frame, Transaction: { ...shown, ...taggedExtraData(sale, shows), Customer } };
}

/** An invoice's summary has a column for each extra field, and its lists can show each customer's phone. */
function shownInLists(templates: Fields[]): { ofSale: Shows; ofCustomer: Shows } {
  // With TransactionsSummary in a template, a tag such as Ext-Colour counts as shown although no
  // template has to write it. Without the summary, no tag does.
  const columnsOf = (shows: Shows) => (tag: string) => tag.startsWith('Ext-') && shows('TransactionsSummary');
  // Customer fields follow only the templates whose `Customer` is set, while the fields of a sale
  // follow all of the page's templates.
  const withCustomers = tagsIn(templates.filter((template) => template['Customer']));
  return {
    ofSale: columnsOf(tagsIn(templates)),
    // Phone is shown if either list tag is used. Any other customer tag needs the Ext- prefix and
    // the summary.
    ofCustomer: (tag) =>
      tag === 'Phone' ? ['Transactions', 'TransactionsSummary'].some(withCustomers) : columnsOf(withCustomers)(tag),
  };
}

/** Without their GUIDs, which would open their own pages. A summary by customer groups them by a number instead. */
function invoicedTransactions({ seller, transactions }: LinkedDocument, shown: ReturnType<typeof shownInLists>) {
  // The position in this list ties sales to customers. For sales by A, B and A it holds A and B,
  // whose ContactId becomes "1" and "2", and both sales of A get the entry at index 0. `customers`
  // must therefore keep the same length and order.
  const customerIds = [...new Set(transactions.map(({ CustomerId }) => CustomerId))];
  const customers = customerIds.map((contactId, index) => {
    const contact = findContact(seller, contactId);
    // A contact that is not found leaves null in its place instead of being dropped, which would
    // shift the customers after it onto the wrong sales.
    return contact ? { ...taggedCustomer(seller, contact, shown.ofCustomer), ContactId: String(index + 1) } : null;
  });
  return transactions.map((sale) => ({
    ...withoutClientFields(publicTransaction(seller, sale), ['TransactionId']),
    ...taggedExtraData(sale, shown.ofSale),
    Customer: customers[customerIds.indexOf(sale.CustomerId)],
  }));
}
