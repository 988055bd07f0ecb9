/*
 * Composes the HTML pages a customer sees for an order or an invoice, and makes them the store's
 * chosen templates. `addPages` puts shared blocks together into three templates for each kind of
 * document, then writes all their ids to the store in one update. The names in braces stay in the
 * text as placeholders. Templates have no conditions of their own, so the blocks carry both
 * outcomes, and the style sheet hides the one that does not apply by looking at the filled-in
 * attributes and classes.
 */
import { TemplateType } from '@core/configuration/template-type';
import type { StoreContext } from '../frame/context';
import { pageTemplates } from '../settings/settings-records';
import type { Fields } from '../storage/fields';
import { stores } from '../stores/store-records';

/** An amount is nothing when it has no digit from 1 to 9, in whatever currency. */
const isSomething = (attribute: string) =>
  `:is(${[...'123456789'].map((digit) => `[${attribute}*="${digit}"]`).join()})`;

/** Of an invoice's orders, what a phone has no room for. */
export const MIDDLE_COLUMNS = '.trsummary tr:not(.tstotalsrow) > :nth-child(n + 3):nth-last-child(n + 5)';

/**
 * The first two rules do the work of conditions. An amount of $0.00 hides a `data-if` element and
 * shows a `data-unless` one; $10.50 does the reverse. A minus sign hides `data-sum`, and
 * `data-text` is hidden when it is empty or still starts with a brace, so was not filled in. These
 * rules test the text of the attribute, so a block has to repeat its placeholder there.
 */
const STYLE = `<style>
.shop [data-if]:not(${isSomething('data-if')}), .shop [data-unless]${isSomething('data-unless')} { display: none }
.shop.Quote .of-sale, .shop:not(.Quote) .of-quote, .voided .shop :is(.standing, .owing), .shop [data-sum*="-"], .shop :is([data-text=""], [data-text^="{"]) { display: none }
.shop { display: grid; gap: 20px; grid-template-columns: minmax(0, 1fr); font-size: 16px; line-height: 1.5; overflow-wrap: anywhere }
.shop h1 { font-size: 22px; line-height: 1.25; font-weight: 500 }
.shop h2 { font-size: 18px; font-weight: 500 }
.shop .quiet { opacity: 0.75; font-size: 14px }
.shop .due { padding: 16px; border-radius: 12px; background: #e3f0f4; color: #0c3440; text-align: center }
.shop .due.paid { background: #e0f3e4; color: #10401d }
.shop .due strong { display: block; font-size: 36px; line-height: 1.2; font-weight: 500 }
.shop .pay { display: block; padding: 12px; border-radius: 24px; background: #14586c; color: #fff; text-align: center; text-decoration: none; font-weight: 500 }
.shop table { width: 100%; border-collapse: collapse; font-variant-numeric: tabular-nums }
.shop td, .shop th { padding: 6px 0; vertical-align: top; text-align: start }
.shop td + td, .shop th + th { padding-inline-start: 12px; text-align: end; white-space: nowrap }
.shop .totals, .shop .trsummary td { border-top: 1px solid #8884 }
.shop .trdetail td:first-child { white-space: pre-line }
.shop .tritemdetail td { padding-top: 0; font-size: 14px; opacity: 0.75 }
.shop .subitemseparator, .shop .tempty { display: none }
.shop .figures { overflow-x: auto; overflow-wrap: break-word; font-size: 14px }
.shop .trsummary td { max-width: 16em; white-space: normal }
@media (max-width: 599px) {
  .shop .figures { font-size: 12px }
  .shop .trsummary tr > :nth-child(n) { padding-inline: 0 6px }
  .shop .trsummary th:nth-child(n) { white-space: normal }
  .shop ${MIDDLE_COLUMNS} { display: none }
}
@media print {
  .shop .pay { display: none }
  .shop tr, .shop .totals { break-inside: avoid }
  .shop .figures { overflow: visible; font-size: 10px }
  .shop .trsummary tr > * + * { padding-inline-start: 6px }
  .shop .trsummary th:nth-child(n) { white-space: normal }
  .shop .trsummary td:last-child { overflow-wrap: anywhere }
}
@media print and (max-width: 400px) {
  .shop .figures { font-size: 8px }
}
</style>`;

// What is below nought, as in a return, is not asked for.
const due = (subject: string) =>
  `<p class="due">${subject}<span data-sum="{TotalDue}">, to pay</span> <strong>{TotalDue}</strong></p>`;
/**
 * With a total below nought the span is hidden and only the subject is left.
 */
const thanks = (subject: string) =>
  `<p class="due paid">${subject}<span data-sum="{TotalIncTax}"> is paid <strong>Thank you</strong></span></p>`;
/**
 * Holds three outcomes, of which a sale or a quote shows one. With $12.00 due, the first block
 * asks for payment; with $0.00, the second gives thanks; a quote shows just the last paragraph,
 * with its total. On a voided order all are hidden.
 */
const standing = (subject: string) => `<section class="of-sale standing"><div data-if="{TotalDue}">${due(subject)}</div>
<div data-unless="{TotalDue}">${thanks(subject)}</div></section>
<p class="due of-quote standing">${subject} comes to <strong>{TotalIncTax}</strong></p>`;

/**
 * The class `of-sale` keeps the button off quotes, and the print rules drop it on paper.
 */
const PAY_BUTTON = '<a class="pay of-sale" href="{PaymentPageUrl}">Pay online</a>';

/**
 * Both rows test the same amount, so without a discount or surcharge they disappear together and
 * the table starts at the total.
 */
const DISCOUNT = `<tr data-if="{TransactionSurchargeDiscount}"><td>Before discount or surcharge</td><td>{TotalBeforeSurchargeDiscount}</td></tr>
<tr data-if="{TransactionSurchargeDiscount}"><td>Discount or surcharge</td><td>{TransactionSurchargeDiscount}</td></tr>
`;
/**
 * The rows for what is paid and still owed are hidden on a quote. The last one also goes when the
 * order is voided or the amount is negative.
 */
const totals = (taxLabel: string, discount = '') => `<table class="totals">
${discount}<tr><td><b>Total</b></td><td><b>{TotalIncTax}</b></td></tr>
<tr><td>${taxLabel}</td><td>{TotalTax}</td></tr>
<tr class="of-sale"><td>Paid</td><td>{TotalPaid}</td></tr>
<tr class="of-sale owing" data-sum="{TotalDue}"><td><b>Still to pay</b></td><td><b>{TotalDue}</b></td></tr>
</table>`;

/**
 * `field` is the part of the store's field names that differs between the two, and `kind` becomes
 * a class on each section. An order whose type is filled in as `Quote` switches to the quote
 * wording; the invoice has no kind, so it gets the wording of a sale.
 */
const documents = (taxLabel: string) => [
  {
    Type: TemplateType.Transaction,
    name: 'Order',
    field: 'Transaction',
    kind: '{TransactionType}',
    subject: '<span class="of-quote">Quote</span><span class="of-sale">Order</span> {TransactionId}',
    details: `<div><h2 data-text="{DisplayName}">{DisplayName}</h2>
<p data-text="{BookingDate}">Booked for {BookingDay} {BookingDate}, {BookingStartTime}</p>
<p class="quiet">Taken on {TransactionDay} {TransactionDate}</p>
{TransactionDetails}
${totals(taxLabel, DISCOUNT)}
<p>{Notes}</p></div>`,
  },
  {
    Type: TemplateType.BulkInvoice,
    name: 'Invoice',
    field: 'Invoice',
    kind: '',
    subject: 'Invoice {InvoiceNo}',
    details: `<div><h2>{DisplayName}</h2><p class="quiet">Issued on {InvoiceDate}, due on {InvoiceDueDate}</p>
<div class="figures scrolls-sideways" role="region" aria-label="Orders" tabindex="0">{TransactionsSummary}</div>
${totals(taxLabel)}</div>`,
  },
];

/** Gives the store a view, a payment page and a receipt for the links to its orders, and the same for its invoices. */
export function addPages(
  context: StoreContext,
  letterhead: { name: string; contact: string; taxLabel: string },
  common: Fields,
): void {
  const head = `<header><h1>${letterhead.name}</h1><p class="quiet">${letterhead.contact}</p></header>`;
  // Gathers six ids, three for each document, before the store is touched.
  const chosen: Fields = {};
  for (const { Type, name, field, kind, subject, details } of documents(letterhead.taxLabel)) {
    // The class `shop` on the wrapper is what the style rules hang on, so content placed outside a
    // section gets neither the look nor the hiding.
    const section = (...blocks: string[]) => `<div class="shop ${kind}">\n${blocks.join('\n')}\n</div>`;
    // Each template carries its own copy of the style sheet. The `common` fields are spread first,
    // so they cannot replace the name, type or content.
    const add = (Name: string, ...parts: string[]) =>
      pageTemplates.create(context, { ...common, Name, Type, Template: [STYLE, ...parts].join('\n') }).PageTemplateId;

    // For an order this sets `TransactionPageTemplateId`, for an invoice `InvoicePageTemplateId`.
    chosen[`${field}PageTemplateId`] = add(`${name} page`, section(head, standing(subject), details, PAY_BUTTON));
    // The page is cut at the card form, so no element may reach across it.
    chosen[`${field}PaymentPageTemplateId`] = add(
      `${name} payment page`,
      section(head, due(subject)),
      '{PaymentProcessorComponent}',
      section(details),
    );
    // Uses `thanks` directly instead of `standing`, so a receipt gives thanks whatever is still
    // due.
    chosen[`${field}PaymentReceiptPageTemplateId`] = add(
      `${name} receipt page`,
      section(head, thanks(subject), details),
    );
  }
  // The store is read only now and updated once. If it is not found, the templates exist but none
  // is chosen.
  const store = stores.find(context, context.storeId);
  if (store) stores.update(context, store, chosen);
}
