/*
 * Lists payments, each with its taxes below it, as an HTML table or as fixed-width text. Both
 * forms take the method, date and time from one helper.
 */
import { rowWithAmount, NEWLINE } from '@core/utilities/fixed-width';
import { formatDate } from '../../tags/common-tags';
import type { TagLayout } from '../../tags/fill-tags';
import { type Markup, table, tableRow } from '../../tags/markup';
import type { Payment } from '../payment';
import type { RenderStyle } from './render-options';

export function paymentList(payments: Payment[], style: RenderStyle, { isHtml }: TagLayout): Markup | string {
  return isHtml
    ? table(
        'payments',
        payments.map((payment) => paymentRows(payment, style)),
      )
    : payments.map((payment) => paymentText(payment, style)).join(NEWLINE);
}

/**
 * A payment without a known method gets an empty name, so the date and time stay in their columns.
 */
function describe({ PaymentMethod, PaymentDateTime }: Payment): string[] {
  return [PaymentMethod?.Name ?? '', formatDate(PaymentDateTime), formatDate(PaymentDateTime, 'time')];
}

function paymentRows(payment: Payment, style: RenderStyle): Markup[] {
  // The empty cells put the tax name under the date and its amount under the payment's amount.
  return [
    tableRow([...describe(payment), style.price(payment.Amount)]),
    ...payment.PaymentTaxes.map((tax) => tableRow(['', tax.Tax.Name, '', style.money(tax.Amount)])),
  ];
}

function paymentText(payment: Payment, style: RenderStyle): string {
  const heading = rowWithAmount(describe(payment).join(' '), style.price(payment.Amount), style.width);
  const taxes = payment.PaymentTaxes.map((tax) =>
    rowWithAmount(tax.Tax.Name ?? '', style.money(tax.Amount), style.width),
  );
  // The line feed after the heading is written even when the payment has no taxes.
  return `${heading}\n${taxes.join('\n')}`;
}
