import { leftAlignRightAlign } from '@core/utilities/fixed-width';
import { Utilities } from '@core/utilities/utilities';
import { formatDate } from '../../tags/common-tags';
import type { TagLayout } from '../../tags/fill-tags';
import { type Markup, table, tableRow } from '../../tags/markup';
import type { Payment } from '../payment';
import type { TransactionFacts } from '../transaction-facts';
import { NEWLINE, type RenderStyle } from './render-options';

const TAX_LIST_WIDTH = 20;

/** The taxes of the sales, summed by name. */
export function taxList(sales: TransactionFacts[], style: RenderStyle, { isHtml }: TagLayout): Markup | string {
  const rows = Utilities.getTransactionListTaxes(sales).map(
    ({ Name, NumberValue }) => [Name, style.price(NumberValue)] as const,
  );
  return isHtml
    ? table(
        'taxes',
        rows.map((row) => tableRow(row)),
      )
    : rows.map(([name, amount]) => leftAlignRightAlign(name, amount, TAX_LIST_WIDTH)).join(NEWLINE);
}

export function paymentList(payments: Payment[], style: RenderStyle, { isHtml }: TagLayout): Markup | string {
  return isHtml
    ? table(
        'payments',
        payments.map((payment) => paymentRows(payment, style)),
      )
    : payments.map((payment) => paymentText(payment, style)).join(NEWLINE);
}

function describe({ PaymentMethod, PaymentDateTime }: Payment): string[] {
  return [PaymentMethod?.Name ?? '', formatDate(PaymentDateTime), formatDate(PaymentDateTime, 'time')];
}

function paymentRows(payment: Payment, style: RenderStyle): Markup[] {
  return [
    tableRow([...describe(payment), style.price(payment.Amount)]),
    ...payment.PaymentTaxes.map((tax) => tableRow(['', tax.Tax.Name, '', style.money(tax.Amount)])),
  ];
}

function paymentText(payment: Payment, style: RenderStyle): string {
  const heading = leftAlignRightAlign(describe(payment).join(' '), style.price(payment.Amount), style.width);
  const taxes = payment.PaymentTaxes.map((tax) =>
    leftAlignRightAlign(tax.Tax.Name ?? '', style.money(tax.Amount), style.width),
  );
  return `${heading}\n${taxes.join('\n')}`;
}
