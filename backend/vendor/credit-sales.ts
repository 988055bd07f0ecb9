import { toCents } from '@model/transaction/line-amounts';
import { z } from 'zod';
import { approvedCharges, type Charge } from '../cards/charges';
import type { CompanyContext, Context, StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { type Fields, parseList } from '../storage/fields';
import { companies, companyOf } from '../stores/store-records';
import { saveTransaction } from '../transactions/save-transaction';
import { type SentTransaction, type StoredTransaction, transactionSchema } from '../transactions/transaction-schema';
import { STATUS } from '../transactions/transaction-state';
import { findTransaction } from '../transactions/transactions';
import { atVendor, CREDITS, packagesOf, VENDOR } from './vendor-store';

/** What an invoice says that it buys. */
function creditOn(invoice: Fields) {
  const entries = parseList(invoice['ExtraData'], z.looseObject({}));
  return CREDITS.flatMap(({ category, balance }) => {
    const entry = entries.find(({ Key }) => Key === category);
    return entry ? { category, balance, count: Number(entry['Value']) } : [];
  }).at(0);
}

/**
 * The only sale that a user may post into another company: one package, at its price, for their own company.
 * Text messages are paid after their invoice is posted, route calculations before.
 */
export function postCreditInvoice(buyer: StoreContext, companyId: string, sent: SentTransaction): StoredTransaction {
  const vendor = atVendor(buyer);
  const credit = creditOn(sent);
  const isPackage = packagesOf(vendor).some(
    ({ Item, Category, ItemAttributes: [{ Value, NumberValue }] }) =>
      Category === credit?.category &&
      Number(Value) === credit?.count &&
      toCents(Item.RetailPrice * NumberValue) === sent.Calc_TotalCalculatedIncludingTax,
  );
  const stored = findTransaction(vendor, sent.TransactionId);
  if (companyId !== VENDOR.companyId || (stored ?? sent).CustomerId !== buyer.companyId || !isPackage) {
    throw new Refusal('Only a package of credit can be bought from another company.');
  }
  if (stored) return stored;

  const unpaid = { ...sent, Customer: null, Payments: [], LoyaltyPoints: [], InStoreCredits: [] };
  const invoice = saveTransaction(vendor, unpaid);
  if (credit?.category !== 'Route') return invoice;

  const charge = approvedCharges(vendor).find(
    ({ Reference, Cents }) => Reference === invoice.TransactionId && isDue(invoice, Cents),
  );
  if (!charge) throw new Refusal('The invoice has not been paid.');
  return book(vendor, invoice, charge);
}

const isDue = (invoice: StoredTransaction, cents: number) =>
  cents > 0 && Math.round(invoice.Calc_TotalDue * 100) === cents;

/** The credit invoice that a payment names, while exactly that amount is due on it. */
export function invoiceDueFor(context: CompanyContext, { Reference, Cents }: Pick<Charge, 'Reference' | 'Cents'>) {
  const transactionId = /^T-O: (.+)/.exec(Reference)?.[1];
  const invoice =
    transactionId && context.companyId === VENDOR.companyId ? findTransaction(context, transactionId) : undefined;
  return invoice && isDue(invoice, Cents) ? invoice : undefined;
}

export function deliverCredit(context: Context, charge: Charge): void {
  const invoice = invoiceDueFor({ ...context, companyId: charge.CompanyId }, charge);
  if (invoice && charge.State === 'approved') book(context, invoice, charge);
}

/** Books an approved charge on its invoice and adds the credit. The invoice is then paid, so this happens once. */
function book(context: Context, invoice: StoredTransaction, charge: Charge): StoredTransaction {
  const buyer = { ...context, companyId: String(invoice.CustomerId) };
  const [company, credit] = [companyOf(buyer), creditOn(invoice)];
  if (credit) companies.update(buyer, company, { [credit.balance]: company[credit.balance] + credit.count });

  const paid = transactionSchema.parse({
    ...invoice,
    Payments: [{ PaymentMethodId: charge.PaymentMethodId, Amount: invoice.Calc_TotalDue }],
    TransactionStatuses: [{ Status: STATUS.PAID }],
  });
  return saveTransaction(atVendor(context), paid);
}
