/*
 * Maps the addresses of a linked invoice to its pages, and provides LinkedInvoice wherever
 * LinkedDocument is asked for.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { LinkedDocument } from '../linked-document';
import { InvoiceExt, InvoicePayment, InvoicePublicPage, InvoiceReceipt } from './invoice-pages';
import { InvoiceExtService, LinkedInvoice } from './linked-invoice';

/**
 * The router takes the first match, so "receipt" must stay above ":invoiceId", which would take
 * the word for an id.
 */
export const INVOICE_EXT_ROUTES: Routes = [
  {
    path: '',
    component: InvoiceExt,
    providers: [SHARED_PROVIDERS, InvoiceExtService, { provide: LinkedDocument, useClass: LinkedInvoice }],
    children: [
      { path: 'receipt', component: InvoiceReceipt },
      { path: ':invoiceId', component: InvoicePublicPage },
      { path: 'pay/:invoiceId', component: InvoicePayment },
    ],
  },
];
