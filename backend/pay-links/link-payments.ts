import { AMOUNT_CHANGED } from '@model/booking/refusals';
import { sumOf } from '@model/transaction/line-amounts';
import type { TypedCard } from '../cards/card-inputs';
import { announce, type Charge, type PaymentTerms } from '../cards/charges';
import { payByTypedCard } from '../cards/stored-cards';
import type { Context } from '../frame/context';
import { markInvoicePaid } from '../invoices/invoices';
import { isPaidAutomatically } from '../public/public-transaction';
import { paymentMethods } from '../settings/settings-records';
import { bookCharge } from '../transactions/book-charge';
import { deliverCredit } from '../vendor/credit-sales';
import { type LinkedDocument, linkedInvoice, payableTransaction } from './linked-documents';

/** The document that the payment names, while exactly its cents are due, to the online method of that store. */
export function documentDueFor(context: Context, payment: PaymentTerms): LinkedDocument | undefined {
  const [, kind, id = ''] = /^(T|Inv)-O: (.*)/.exec(payment.Reference) ?? [];
  const document = kind === 'Inv' ? linkedInvoice(context, id) : payableTransaction(context, id);
  if (!document) return undefined;

  const method = paymentMethods.find(document.seller, payment.PaymentMethodId);
  const isOnlineMethod = method?.['EcommerceRegisterId'] && method['StoreId'] === document.seller.storeId;
  const centsDue = sumOf(document.transactions, (sale) => Math.round(sale.Calc_TotalDue * 100));
  return isOnlineMethod && centsDue > 0 && centsDue === payment.Cents ? document : undefined;
}

/** A subscription that is paid automatically needs the card for its next bill. */
export function mustKeepCard({ seller, transactions, invoice }: LinkedDocument): boolean {
  return !invoice && transactions.some((sale) => isPaidAutomatically(seller, sale));
}

/**
 * Tries the card on a charge of a link, and books it. The page may be older than another payment or a void, so what is
 * due is checked again first. Gives nothing, and charges nothing, when that has changed.
 */
export function payLink(context: Context, charge: Charge, card: TypedCard): Charge | undefined {
  if (charge.State !== 'open') return charge;
  const document = documentDueFor(context, charge);
  if (!document) {
    announce({ ...context, companyId: charge.CompanyId }, charge, AMOUNT_CHANGED);
    return undefined;
  }

  const { seller, transactions, invoice } = document;
  const tried = payByTypedCard(seller, charge, card);
  if (tried.State !== 'approved') return tried;
  for (const sale of transactions.filter(({ Calc_TotalDue }) => Calc_TotalDue !== 0)) {
    deliverCredit(seller, bookCharge(seller, sale, tried));
  }
  if (invoice) markInvoicePaid(seller, invoice.InvoiceId);
  return tried;
}
