/*
 * Opens, confirms and cancels the intents behind a link's payment page, each of them stored as a
 * charge. Opening returns the charge's id, confirming has `payLink` try a typed card on that
 * charge, and cancelling settles it without payment. The amount is in cents and must equal what is
 * due on the document, both when the intent is opened and again before a card is tried.
 */
import { AMOUNT_CHANGED } from '@model/booking/refusals';
import type { TypedCard } from '../cards/card-inputs';
import { type Charge, charges, DECLINED, isLinkPayment, openCharge, settle } from '../cards/charges';
import { asStripeCustomer, tokensOf } from '../cards/stripe-customers';
import { findContact } from '../contacts/contacts';
import type { Context } from '../frame/context';
import { paymentMethods } from '../settings/settings-records';
import { documentDueFor, mustKeepCard, payLink } from './link-payments';

// Stripe's intents for the payment pages of links.

type Request = Record<'transactionId' | 'invoiceId' | 'paymentMethodId' | 'connectedAccountId', string> & {
  amount: number;
  saveCard: boolean;
};

/** The token cannot tell, since "Pay online" also opens in a cashier's own browser. */
export function isFromLink({ description }: { description: string }): boolean {
  return description.startsWith('Charge for');
}

export function openLinkIntent(context: Context, request: Request) {
  // `documentDueFor` takes this text apart again to find the document, so the prefixes here and
  // its pattern have to change together.
  const Reference = request.invoiceId ? `Inv-O: ${request.invoiceId}` : `T-O: ${request.transactionId}`;
  const terms = { Reference, Cents: request.amount, PaymentMethodId: request.paymentMethodId };
  const document = documentDueFor(context, terms);
  const account = document && paymentMethods.find(document.seller, request.paymentMethodId)?.['StripeUserId'];
  // A missing document and a payment method that belongs to another connected account get the same
  // answer, and no charge is opened.
  if (!document || account !== request.connectedAccountId) return { error: AMOUNT_CHANGED };

  const { seller, customerId } = document;
  // The contact is looked up only if the card is to be kept, by choice or for an automatically
  // paid subscription. Otherwise `KeepCardFor` stays undefined.
  const holder = request.saveCard || mustKeepCard(document) ? findContact(seller, customerId) : undefined;
  const KeepCardFor = holder && tokensOf(asStripeCustomer(seller, holder))['Stripe'];
  const { ChargeId } = openCharge(seller, { ...terms, Channel: 'stripe', RequestRef: '', KeepCardFor });
  return { Id: ChargeId, ClientSecret: ChargeId };
}

/** A link gives no right to a stored card. */
export function confirmLinkIntent(context: Context, intent: Charge, card: TypedCard | undefined) {
  // Without a typed card nothing is tried, so a charge that is still open comes out as declined.
  const tried = card ? payLink(context, intent, card) : intent;
  if (!tried) return { error: AMOUNT_CHANGED };
  return tried.State === 'approved' ? {} : { error: DECLINED };
}

export function cancelLinkIntent(context: Context, intentId: string): boolean {
  const intent = charges.findPublic(context, intentId);
  if (intent?.Channel !== 'stripe' || !isLinkPayment(intent)) return false;
  // The charge was found by its id alone, so its own company replaces the one in the caller's
  // context before it is settled.
  return settle({ ...context, companyId: intent.CompanyId }, intent, 'cancelled').State === 'cancelled';
}
