import { toCents } from '@model/transaction/line-amounts';
import { z } from 'zod';
import type { Charge } from '../cards/charges';
import type { CompanyContext, Context, StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { type Fields, parseList } from '../storage/fields';
import { companies, companyOf } from '../stores/store-records';
import { saveTransaction } from '../transactions/save-transaction';
import { type SentTransaction, type StoredTransaction, transactionSchema } from '../transactions/transaction-schema';
import { STATUS } from '../transactions/transaction-state';
import { findTransaction } from '../transactions/transactions';
import { atVendor, packagesOf, VENDOR } from './vendor-store';

function creditsOn(invoice: Fields): number {
  const entries = parseList(invoice['ExtraData'], z.looseObject({}));
  return Number(entries.find((entry) => entry['Key'] === 'SMS')?.['Value']);
}

/** The only sale that a user may post into another company: one package, at its price, for their own company. */
export function postCreditInvoice(buyer: StoreContext, companyId: string, sent: SentTransaction): StoredTransaction {
  const vendor = atVendor(buyer);
  const isPackage = packagesOf(vendor).some(
    ({ Item, ItemAttributes: [{ NumberValue }] }) =>
      NumberValue === creditsOn(sent) &&
      toCents(Item.RetailPrice * NumberValue) === sent.Calc_TotalCalculatedIncludingTax,
  );
  const stored = findTransaction(vendor, sent.TransactionId);
  if (companyId !== VENDOR.companyId || (stored ?? sent).CustomerId !== buyer.companyId || !isPackage) {
    throw new Refusal('Only text-message credit can be bought from another company.');
  }
  return (
    stored ?? saveTransaction(vendor, { ...sent, Customer: null, Payments: [], LoyaltyPoints: [], InStoreCredits: [] })
  );
}

/** The credit invoice that a payment names, while exactly that amount is due on it. */
export function invoiceDueFor(context: CompanyContext, { Reference, Cents }: Pick<Charge, 'Reference' | 'Cents'>) {
  const transactionId = /^T-O: (.+)/.exec(Reference)?.[1];
  const invoice =
    transactionId && context.companyId === VENDOR.companyId ? findTransaction(context, transactionId) : undefined;
  return invoice && Cents > 0 && Math.round(invoice.Calc_TotalDue * 100) === Cents ? invoice : undefined;
}

/** Books an approved charge on its invoice and adds the credit. The invoice is then paid, so this happens once. */
export function deliverCredit(context: Context, charge: Charge): void {
  const invoice = invoiceDueFor({ ...context, companyId: charge.CompanyId }, charge);
  if (!invoice || charge.State !== 'approved') return;
  const paid = transactionSchema.parse({
    ...invoice,
    Payments: [{ PaymentMethodId: charge.PaymentMethodId, Amount: invoice.Calc_TotalDue }],
    TransactionStatuses: [{ Status: STATUS.PAID }],
  });
  saveTransaction(atVendor(context), paid);

  const buyer = { ...context, companyId: String(invoice.CustomerId) };
  const company = companyOf(buyer);
  companies.update(buyer, company, {
    PrePaidTextMessageBalance: company.PrePaidTextMessageBalance + creditsOn(invoice),
  });
}
