/*
 * Lists the store fields that name a page template, in one group for transactions and one for bulk
 * invoices. The group's type decides which templates PublicPages offers for its fields.
 */
import { TemplateType } from '@core/configuration/template-type';

/**
 * An ordinary string, not a template literal, so the part in braces stays in the text as written.
 */
const PUBLIC_PAGE_HINT = 'Template when navigating to {PublicPageUrl}';
/**
 * Spread into both groups, which add only the field's name.
 */
const PAYMENT = { label: 'Payment page template', hint: 'Template when navigating to {PaymentPageUrl}' };
const RECEIPT = { label: 'Payment receipt page template', hint: 'Template upon successful online payment' };

/** The store's fields that name a page template, and the type of template that each takes. */
export const PUBLIC_PAGES = [
  {
    title: 'Public transaction pages',
    type: TemplateType.Transaction,
    fields: [
      { name: 'TransactionPageTemplateId', label: 'Transaction page template', hint: PUBLIC_PAGE_HINT },
      { name: 'TransactionPaymentPageTemplateId', ...PAYMENT },
      { name: 'TransactionPaymentReceiptPageTemplateId', ...RECEIPT },
    ],
  },
  {
    title: 'Public bulk invoice pages',
    type: TemplateType.BulkInvoice,
    fields: [
      { name: 'InvoicePageTemplateId', label: 'Involice template', hint: PUBLIC_PAGE_HINT },
      { name: 'InvoicePaymentPageTemplateId', ...PAYMENT },
      { name: 'InvoicePaymentReceiptPageTemplateId', ...RECEIPT },
    ],
  },
] as const;
