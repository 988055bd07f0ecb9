/*
 * Opens, confirms and cancels simulated Stripe payments, and lists and deletes stored cards. A
 * payment starts as an open charge from GetIntent or ChargeExistingCustomer, and ConfirmIntent can
 * later find that charge by its id and pay it with a typed or a stored card. Payments from links
 * and customers' bookings branch off to their own modules before the staff path. On the staff path
 * sellerOf picks whose books are used, and later steps must use that context rather than the
 * caller's.
 */
import { z } from 'zod';
import { type Contact, findContact } from '../contacts/contacts';
import {
  chargeCardAtStripe,
  openBookingIntent,
  outcomeOfPrepayment,
  prepayByStoredCard,
  prepayByTypedCard,
  shopPaidInAdvance,
} from '../customer-app/booking-charges';
import { customerAt } from '../customer-app/customer-accounts';
import type { CompanyContext } from '../frame/context';
import { Unauthorized } from '../frame/errors';
import { publicRoute, route, routeFor } from '../frame/route';
import { cancelLinkIntent, confirmLinkIntent, isFromLink, openLinkIntent } from '../pay-links/link-intents';
import { paymentMethods } from '../settings/settings-records';
import { atVendor, VENDOR_STRIPE_ACCOUNT } from '../vendor/vendor-store';
import { cents, name, textOrEmpty, typedCard } from './card-inputs';
import { type Charge, charges, DECLINED, isLinkPayment, openCharge, settle } from './charges';
import { asksForAuthentication, cardOf, payByStoredCard, payByTypedCard, storedCards } from './stored-cards';
import { asStripeCustomer, tokensOf } from './stripe-customers';

const NOT_CONNECTED = { error: 'The payment method is not connected to this Stripe account.' };

const account = { connectedAccountId: textOrEmpty };
const paymentParams = {
  amount: cents,
  transactionId: textOrEmpty,
  description: textOrEmpty,
  connectedAccountId: name,
  paymentMethodId: name,
  contactId: textOrEmpty,
};
type Payment = z.output<z.ZodObject<typeof paymentParams>>;

const confirmation = z.object({ clientSecret: name, card: typedCard.optional(), storedCardId: name.optional() });

function isConnected(context: CompanyContext, { paymentMethodId, connectedAccountId }: Payment): boolean {
  // A disconnected method holds null here, which equals no account id, so its payments are
  // refused.
  return paymentMethods.find(context, paymentMethodId)?.['StripeUserId'] === connectedAccountId;
}

/** Whose books a call is about: the caller's own, or the vendor's, where the caller's company is a customer. */
function sellerOf(caller: CompanyContext, connectedAccountId: string): CompanyContext {
  return connectedAccountId === VENDOR_STRIPE_ACCOUNT ? atVendor(caller) : caller;
}

/** At the vendor's, a company pays only as itself. */
function sellerPaid(caller: CompanyContext, payment: Payment): CompanyContext | undefined {
  const seller = sellerOf(caller, payment.connectedAccountId);
  // For the caller's own account sellerOf gives back the very same object, so identity tells the
  // two cases apart. At the vendor's, the contact that pays must carry the caller's company id.
  const mayPay = seller === caller || payment.contactId === caller.companyId;
  return mayPay && isConnected(seller, payment) ? seller : undefined;
}

/** At the vendor's, a company reaches only its own cards. */
function cardsKept(caller: CompanyContext, seller: CompanyContext, holder = '') {
  // A company with no Stripe token at the vendor compares with undefined, which the default empty
  // holder does not equal, so it gets an empty list.
  const mayRead = seller === caller || holder === tokensOf(findContact(seller, caller.companyId))['Stripe'];
  return mayRead ? storedCards.childrenOf(seller, holder) : [];
}

function ownCards(context: CompanyContext, customer: Contact) {
  return storedCards.childrenOf(context, tokensOf(customer)['Stripe'] ?? '');
}

function openIntent(context: CompanyContext, payment: Payment, KeepCardFor?: string): Charge {
  const { amount: Cents, transactionId, description, paymentMethodId: PaymentMethodId, contactId: PayerId } = payment;
  // A payment without a transaction id is filed under its description.
  const Reference = transactionId || description;
  return openCharge(context, {
    Channel: 'stripe',
    Cents,
    Reference,
    RequestRef: '',
    PaymentMethodId,
    KeepCardFor,
    PayerId,
  });
}

const outcomeOf = ({ State }: Charge) => (State === 'approved' ? {} : { error: DECLINED });

const tillOrLinkRoute = routeFor('staff', 'anyone');
const tillOrCustomerRoute = routeFor('staff', 'customer');

export const stripeRoutes = [
  routeFor('staff', 'customer', 'anyone')(
    'POST StripePayment/GetIntent',
    { params: { ...paymentParams, invoiceId: textOrEmpty, saveCard: z.stringbool() } },
    (caller, payment) => {
      // The order matters: a link's payment is recognised by its content, whoever sends it, so it
      // must come before the caller is judged. What is neither a link's nor a customer's needs
      // staff.
      if (isFromLink(payment)) return openLinkIntent(caller, payment);
      if (caller.caller === 'customer') return openBookingIntent(caller, payment);
      if (caller.caller !== 'staff') throw new Unauthorized();
      const context = sellerPaid(caller, payment);
      if (!context) return NOT_CONNECTED;
      const contact = findContact(context, payment.contactId);
      // Only saving a card calls for a Stripe customer; otherwise the contact is passed on
      // unchanged, with or without a token.
      const Customer = contact && payment.saveCard ? asStripeCustomer(context, contact) : contact;
      const { ChargeId } = openIntent(context, payment, payment.saveCard ? tokensOf(Customer)['Stripe'] : undefined);
      // The charge's id serves as the client secret too, and ConfirmIntent looks the charge up by
      // it.
      return { Id: ChargeId, ClientSecret: ChargeId, Customer: Customer ?? null };
    },
  ),

  // These two stand for the Stripe kit's own calls. A stored card's holder always passes the bank's check.
  publicRoute('POST CardSimulator/ConfirmIntent', { body: confirmation }, (context, { body }) => {
    const intent = charges.findPublic(context, body.clientSecret);
    // Covers an unknown id as well as a charge of another channel, such as a terminal's.
    if (intent?.Channel !== 'stripe') return { error: 'No such payment intent.' };
    // Prepayments are sorted out first, then links' payments; what is left is an ordinary charge
    // of the company.
    const shop = shopPaidInAdvance(context, intent);
    if (shop && body.card) return outcomeOfPrepayment(prepayByTypedCard(shop, intent, body.card));
    if (shop) return outcomeOfPrepayment(prepayByStoredCard(shop, intent, body.storedCardId ?? ''));
    if (isLinkPayment(intent)) return confirmLinkIntent(context, intent, body.card);
    // The route is public, so the company is taken from the intent itself.
    const company = { ...context, companyId: intent.CompanyId };
    if (body.card) return outcomeOf(payByTypedCard(company, intent, body.card));
    return outcomeOf(payByStoredCard(company, intent, storedCards.find(company, body.storedCardId)));
  }),

  publicRoute('POST CardSimulator/GetIntent', { body: z.object({ clientSecret: name }) }, (context, { body }) => ({
    isPaid: charges.findPublic(context, body.clientSecret)?.State === 'approved',
  })),

  tillOrLinkRoute('POST StripePayment/CancelIntent', { params: { ...account, intentId: name } }, (caller, query) => {
    if (cancelLinkIntent(caller, query.intentId)) return true;
    if (caller.caller !== 'staff') return false;
    const context = sellerOf(caller, query.connectedAccountId);
    const intent = charges.find(context, query.intentId);
    // The state that settle gives back decides the answer, so true means that the charge really
    // ended as cancelled.
    return intent?.Channel === 'stripe' && settle(context, intent, 'cancelled').State === 'cancelled';
  }),

  tillOrCustomerRoute(
    'POST StripePayment/ChargeExistingCustomer',
    { params: { ...paymentParams, stripePaymentMethodId: name } },
    (caller, payment) => {
      if (caller.caller === 'customer') return chargeCardAtStripe(caller, payment);
      const context = sellerPaid(caller, payment);
      if (!context) return NOT_CONNECTED;
      const { contactId, stripePaymentMethodId } = payment;
      const card = cardOf(context, tokensOf(findContact(context, contactId))['Stripe'] ?? '', stripePaymentMethodId);
      // Opened before the card is judged, since the request for authentication has to hand over a
      // charge that ConfirmIntent can finish with the stored card.
      const intent = openIntent(context, payment);
      if (!asksForAuthentication(card)) return outcomeOf(payByStoredCard(context, intent, card));
      return { error: 'authentication_required', ClientSecret: intent.ChargeId, stripePaymentMethodId };
    },
  ),

  tillOrCustomerRoute(
    'POST StripePayment/GetAllCards',
    { params: { ...account, stripeCustomerId: name } },
    (caller, query) => ({
      data: (caller.caller === 'customer'
        ? ownCards(caller, customerAt(caller).customer)
        : cardsKept(caller, sellerOf(caller, query.connectedAccountId), query.stripeCustomerId)
      ).map(({ CardId, Brand, Last4, Month, Year }) => ({
        id: CardId,
        card: { brand: Brand, last4: Last4, exp_month: Month, exp_year: Year },
      })),
    }),
  ),

  route('POST StripePayment/DeleteCard', { params: { ...account, paymentMethodId: name } }, (caller, query) => {
    const seller = sellerOf(caller, query.connectedAccountId);
    const holder = storedCards.find(seller, query.paymentMethodId)?.Holder;
    // The list serves as a permission check: it is empty when the caller may not reach the
    // holder's cards. The answer is the same whether or not a card was removed.
    if (cardsKept(caller, seller, holder).length) storedCards.remove(seller, query.paymentMethodId);
    return { deleted: true };
  }),
];
