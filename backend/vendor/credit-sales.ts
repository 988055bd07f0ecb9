import { roundToCents } from '@model/transaction/line-amounts';
import { z } from 'zod';
import { approvedCharges } from '../cards/charges';
import type { CompanyContext, StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { type Fields, parseList } from '../storage/fields';
import { companies, companyOf } from '../stores/store-records';
import { bookCharge } from '../transactions/book-charge';
import { saveTransaction } from '../transactions/save-transaction';
import type { SentTransaction, StoredTransaction } from '../transactions/transaction-schema';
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
      roundToCents(Item.RetailPrice * NumberValue) === sent.Calc_TotalCalculatedIncludingTax,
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
    ({ Reference, Cents }) => Reference === invoice.TransactionId && Cents === Math.round(invoice.Calc_TotalDue * 100),
  );
  if (!charge) throw new Refusal('The invoice has not been paid.');
  deliverCredit(vendor, invoice);
  return bookCharge(vendor, invoice, charge);
}

/** For the one moment at which a transaction is paid: adds what it buys, if it is one of the vendor's invoices. */
export function deliverCredit(seller: CompanyContext, invoice: StoredTransaction): void {
  const credit = seller.companyId === VENDOR.companyId && creditOn(invoice);
  if (!credit) return;
  const buyer = { ...seller, companyId: String(invoice.CustomerId) };
  const company = companyOf(buyer);
  companies.update(buyer, company, { [credit.balance]: company[credit.balance] + credit.count });
}
