import { z } from 'zod';
import { changeContact, type Contact, findContact } from '../contacts/contacts';
import type { CompanyContext } from '../frame/context';
import { publicRoute, route } from '../frame/route';
import { paymentMethods } from '../settings/settings-records';
import { cents, name, textOrEmpty, typedCard } from './card-inputs';
import { type Charge, charges, DECLINED, newReference, openCharge, settle } from './charges';
import { asksForAuthentication, cardOf, payByStoredCard, payByTypedCard, storedCards } from './stored-cards';

const NOT_CONNECTED = { error: 'The payment method is not connected to this Stripe account.' };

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
  return paymentMethods.find(context, paymentMethodId)?.['StripeUserId'] === connectedAccountId;
}

function openIntent(context: CompanyContext, payment: Payment, KeepCardFor?: string): Charge {
  const { amount: Cents, transactionId, description, paymentMethodId: PaymentMethodId } = payment;
  const Reference = transactionId || description;
  return openCharge(context, { Channel: 'stripe', Cents, Reference, RequestRef: '', PaymentMethodId, KeepCardFor });
}

function tokensOf(contact: Contact | undefined): Record<string, string | undefined> {
  const text = contact?.['PaymentTokens'];
  return typeof text === 'string' && text ? (JSON.parse(text) as Record<string, string>) : {};
}

function asStripeCustomer(context: CompanyContext, contact: Contact): Contact {
  const tokens = tokensOf(contact);
  if (tokens['Stripe']) return contact;
  return changeContact(context, contact, {
    PaymentTokens: JSON.stringify({ ...tokens, Stripe: `cus_${newReference()}` }),
  });
}

const outcomeOf = ({ State }: Charge) => (State === 'approved' ? {} : { error: DECLINED });

export const stripeRoutes = [
  route(
    'POST StripePayment/GetIntent',
    { params: { ...paymentParams, saveCard: z.stringbool() } },
    (context, payment) => {
      if (!isConnected(context, payment)) return NOT_CONNECTED;
      const contact = findContact(context, payment.contactId);
      const Customer = contact && payment.saveCard ? asStripeCustomer(context, contact) : contact;
      const { ChargeId } = openIntent(context, payment, payment.saveCard ? tokensOf(Customer)['Stripe'] : undefined);
      return { Id: ChargeId, ClientSecret: ChargeId, Customer: Customer ?? null };
    },
  ),

  // Stands for the Stripe kit's own call. A stored card's holder always passes the bank's check.
  publicRoute('POST CardSimulator/ConfirmIntent', { body: confirmation }, (context, { body }) => {
    const intent = charges.findPublic(context, body.clientSecret);
    if (intent?.Channel !== 'stripe') return { error: 'No such payment intent.' };
    const company = { ...context, companyId: intent.CompanyId };
    if (body.card) return outcomeOf(payByTypedCard(company, intent, body.card));
    return outcomeOf(payByStoredCard(company, intent, storedCards.find(company, body.storedCardId)));
  }),

  route('POST StripePayment/CancelIntent', { params: { intentId: name } }, (context, { intentId }) => {
    const intent = charges.find(context, intentId);
    return intent?.Channel === 'stripe' && settle(context, intent, 'cancelled').State === 'cancelled';
  }),

  route(
    'POST StripePayment/ChargeExistingCustomer',
    { params: { ...paymentParams, stripePaymentMethodId: name } },
    (context, payment) => {
      if (!isConnected(context, payment)) return NOT_CONNECTED;
      const { contactId, stripePaymentMethodId } = payment;
      const card = cardOf(context, tokensOf(findContact(context, contactId))['Stripe'] ?? '', stripePaymentMethodId);
      const intent = openIntent(context, payment);
      if (!asksForAuthentication(card)) return outcomeOf(payByStoredCard(context, intent, card));
      return { error: 'authentication_required', ClientSecret: intent.ChargeId, stripePaymentMethodId };
    },
  ),

  route('POST StripePayment/GetAllCards', { params: { stripeCustomerId: name } }, (context, { stripeCustomerId }) => ({
    data: storedCards.childrenOf(context, stripeCustomerId).map(({ CardId, Brand, Last4, Month, Year }) => ({
      id: CardId,
      card: { brand: Brand, last4: Last4, exp_month: Month, exp_year: Year },
    })),
  })),

  route('POST StripePayment/DeleteCard', { params: { paymentMethodId: name } }, (context, { paymentMethodId }) => {
    storedCards.remove(context, paymentMethodId);
    return { deleted: true };
  }),
];
