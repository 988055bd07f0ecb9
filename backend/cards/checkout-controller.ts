import { z } from 'zod';
import { Refusal } from '../frame/errors';
import { publicRoute, route } from '../frame/route';
import { AMOUNT_CHANGED, documentDueFor, mustKeepCard, payLink } from '../pay-links/link-payments';
import { publish } from '../realtime/publish';
import { paymentMethods } from '../settings/settings-records';
import { stores } from '../stores/store-records';
import { atVendor } from '../vendor/vendor-store';
import { cents, name, sentMethod, textOrEmpty, typedCard } from './card-inputs';
import { type Charge, charges, isAnotherPayments, isLinkPayment, openCharge, refundedCents, settle } from './charges';
import { cardOf, payByStoredCard, payByTypedCard, storedCards } from './stored-cards';

const payment = { amount: cents, reference: name, requestRef: name, shopperReference: textOrEmpty };

const relayedNotice = z.object({
  companyId: name.transform((id) => id.toLowerCase()),
  functionId: z.literal('iframPaymentSuccessful'),
  payload: z.string().transform((text, check) => {
    try {
      return z
        .object({
          requestRef: name,
          paymentRef: z.string(),
          success: z.literal(true),
          softwareVersion: z.string().optional(),
        })
        .parse(JSON.parse(text));
    } catch {
      check.addIssue('The payload is not a payment notice.');
      return z.NEVER;
    }
  }),
});

const isAuthorised = (charge: Charge) => charge.Channel === 'checkout' && charge.State === 'approved';
const resultOf = (charge: Charge) => ({ resultCode: isAuthorised(charge) ? 'Authorised' : 'Refused' });

/** The own pay service's online checkout. The pay frame has no token, so sessions are public. */
export const checkoutRoutes = [
  publicRoute(
    'POST PaymentProcessors/CreateAdyenPaymentSession',
    { params: { ...payment, amount: z.coerce.number().int(), paymentMethodId: name } },
    (context, { amount, reference, requestRef, shopperReference, paymentMethodId }) => {
      const method = paymentMethods.findPublic(context, paymentMethodId);
      const store = method && stores.findPublic(context, String(method['StoreId']));
      if (!store || !method['EcommerceRegisterId']) return 'The payment method does not take online payments.';
      const seller = { ...context, companyId: String(store['CompanyId']) };
      const terms = { Cents: amount, Reference: reference, PaymentMethodId: paymentMethodId };
      if (amount <= 0) return 'There is nothing to pay.';
      if (isAnotherPayments(seller, requestRef, terms)) return 'The request reference belongs to another payment.';
      const document = documentDueFor(context, terms);
      if (isLinkPayment(terms) && !document) return AMOUNT_CHANGED;

      const linksHolder = document && mustKeepCard(document) ? (document.customerId ?? '') : '';
      const KeepCardFor = document ? linksHolder : shopperReference;
      const charge = openCharge(seller, { ...terms, Channel: 'checkout', RequestRef: requestRef, KeepCardFor });
      return { id: charge.ChargeId, sessionData: requestRef, reference };
    },
  ),

  // Stands for the checkout kit's own call to its processor.
  publicRoute(
    'POST CardSimulator/SubmitSession',
    { body: z.object({ id: name, card: typedCard }) },
    (context, { body }) => {
      const charge = charges.findPublic(context, body.id);
      if (charge?.Channel !== 'checkout') throw new Refusal('No such session.');
      if (isLinkPayment(charge)) return resultOf(payLink(context, charge, body.card) ?? charge);
      return resultOf(payByTypedCard({ ...context, companyId: charge.CompanyId }, charge, body.card));
    },
  ),

  route(
    'POST PaymentProcessors/PayByToken',
    { params: { ...payment, storedPaymentMethodId: name }, body: sentMethod },
    (context, { amount, reference, requestRef, shopperReference, storedPaymentMethodId, body }) => {
      const paid = charges.childrenOf(context, requestRef).find(isAuthorised);
      if (paid) return resultOf(paid);
      const charge = openCharge(context, {
        Channel: 'checkout',
        Cents: amount,
        Reference: reference,
        RequestRef: requestRef,
        PaymentMethodId: body.PaymentMethodId,
      });
      return resultOf(payByStoredCard(context, charge, cardOf(context, shopperReference, storedPaymentMethodId)));
    },
  ),

  route(
    'POST PaymentProcessors/GetPaymentMethods',
    { params: { shopperReference: name } },
    (context, { shopperReference }) => ({
      storedPaymentMethods: storedCards.childrenOf(context, shopperReference).map((card) => ({
        id: card.CardId,
        name: card.Brand,
        lastFour: card.Last4,
        expiryMonth: String(card.Month).padStart(2, '0'),
        expiryYear: String(card.Year),
      })),
    }),
  ),

  route(
    'DELETE PaymentProcessors/DeleteToken',
    { params: { shopperReference: name, recurringDetailReference: name } },
    (context, { shopperReference, recurringDetailReference }) => {
      const card = cardOf(context, shopperReference, recurringDetailReference);
      return card ? storedCards.remove(context, card.CardId) : { errorCode: '800', message: 'The card was not found.' };
    },
  ),

  route(
    'POST PaymentProcessors/ProcessEcommerceRefund',
    { params: { amount: cents, reference: name, previousReference: name } },
    (context, { amount, reference, previousReference }) => {
      const paid = charges.find(context, previousReference);
      if (paid?.State !== 'approved') return { status: 'refused', message: 'The payment to refund was not found.' };
      const { Channel, PaymentMethodId, ChargeId } = paid;
      if (amount > paid.Cents - refundedCents(context, ChargeId, PaymentMethodId)) {
        return { status: 'refused', message: 'The refund is more than what is left of the payment.' };
      }
      const refund = openCharge(context, {
        Channel,
        PaymentMethodId,
        Cents: -amount,
        Reference: reference,
        RequestRef: '',
        RefundOf: ChargeId,
      });
      return { status: 'received', pspReference: settle(context, refund, 'approved').ChargeId };
    },
  ),

  // Anyone can post this, so it is relayed only for a session that was really paid.
  publicRoute('POST Realtime/MessageToCompany', { body: relayedNotice }, (context, { body }) => {
    const company = { ...context, companyId: body.companyId };
    const own = charges.childrenOf(company, body.payload.requestRef);
    // The vendor's books know nothing of a till's payment, so a session there must not answer for it.
    const paid = (own.length ? own : charges.childrenOf(atVendor(context), body.payload.requestRef)).find(isAuthorised);
    if (paid) publish(company, body.functionId, body.payload);
    return !!paid;
  }),
];
