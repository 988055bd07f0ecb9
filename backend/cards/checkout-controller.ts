/*
 * Serves the online checkout: opening a session, paying it with a typed or stored card, listing
 * and deleting stored cards, refunding, and telling a company's devices about a payment. A session
 * is a charge that starts open and is settled by a later call, which finds it by its id or request
 * reference. Payments come from three sides, a till, a pay link or a booking paid in advance, and
 * each is checked and settled along its own path. Business refusals go out partly as plain text or
 * result objects and partly as thrown Refusals, depending on the route.
 */
import { ALREADY_PAID, AMOUNT_CHANGED } from '@model/booking/refusals';
import { z } from 'zod';
import {
  isPrepaid,
  openPrepayment,
  prepayByStoredCard,
  prepayByTypedCard,
  shopPaidInAdvance,
} from '../customer-app/booking-charges';
import { customerAt } from '../customer-app/customer-accounts';
import { Refusal } from '../frame/errors';
import { publicRoute, route, routeFor } from '../frame/route';
import { documentDueFor, mustKeepCard, payLink } from '../pay-links/link-payments';
import { publish } from '../realtime/publish';
import { paymentMethods } from '../settings/settings-records';
import { stores } from '../stores/store-records';
import { atVendor } from '../vendor/vendor-store';
import { cents, name, sentMethod, textOrEmpty, typedCard } from './card-inputs';
import { type Charge, charges, isAnotherPayments, isLinkPayment, openCharge, refundedCents, settle } from './charges';
import { cardOf, payByStoredCard, payByTypedCard, storedCards } from './stored-cards';

const ANOTHER_PAYMENT = 'The request reference belongs to another payment.';

const payment = { amount: cents, reference: name, requestRef: name, shopperReference: textOrEmpty };

/**
 * The payload arrives as JSON text inside the JSON body, and this schema turns it into a checked
 * object.
 */
const relayedNotice = z.object({
  companyId: name.transform((id) => id.toLowerCase()),
  functionId: z.literal('iframPaymentSuccessful'),
  payload: z.string().transform((text, check) => {
    // Text that is not JSON and JSON of the wrong shape both end as the same input issue;
    // otherwise the parse error would escape the validation.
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

/**
 * The channel counts too: an approved terminal or Stripe charge with the same request reference
 * does not pass for a paid session.
 */
const isAuthorised = (charge: Charge) => charge.Channel === 'checkout' && charge.State === 'approved';
/**
 * Takes a charge or an error. A charge still open after a declined card reads as Refused as well.
 */
const resultOf = (tried: Charge | { error: string }) => ({
  resultCode: 'State' in tried && isAuthorised(tried) ? 'Authorised' : 'Refused',
});

const tillOrCustomerRoute = routeFor('staff', 'customer');

/** The own pay service's online checkout. The pay frame has no token, so sessions are public. */
export const checkoutRoutes = [
  publicRoute(
    'POST PaymentProcessors/CreateAdyenPaymentSession',
    { params: { ...payment, amount: z.coerce.number().int(), paymentMethodId: name } },
    (context, { amount, reference, requestRef, shopperReference, paymentMethodId }) => {
      const method = paymentMethods.findPublic(context, paymentMethodId);
      const store = method && stores.findPublic(context, String(method['StoreId']));
      if (!store || !method['EcommerceRegisterId']) return 'The payment method does not take online payments.';
      // The charge belongs to the company that owns the method's store, which need not be the
      // company of the request, as when a shop pays the vendor.
      const seller = { ...context, companyId: String(store['CompanyId']) };
      const terms = { Cents: amount, Reference: reference, PaymentMethodId: paymentMethodId };
      // The route accepts any whole number so that zero or less gets this answer instead of an
      // input error.
      if (amount <= 0) return 'There is nothing to pay.';
      // Checked in the seller's books, so the same reference used at another company does not
      // count.
      if (isAnotherPayments(seller, requestRef, terms)) return ANOTHER_PAYMENT;
      const document = documentDueFor(context, terms);
      const isForBooking = !!shopPaidInAdvance(context, terms);
      if (isForBooking && isPrepaid(context, terms)) return ALREADY_PAID;
      // A link's reference must match a document that is due or a booking to be paid in advance on
      // these terms; a till's reference skips this test.
      if (isLinkPayment(terms) && !document && !isForBooking) return AMOUNT_CHANGED;

      const linksHolder = document && mustKeepCard(document) ? (document.customerId ?? '') : '';
      // For a link, the card's holder comes from the document and the sent shopper reference is
      // ignored. For a till the sent one is noted, and claimCards later decides whether the card
      // is kept.
      const KeepCardFor = isLinkPayment(terms) ? linksHolder : shopperReference;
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
      // A booking is tried first, then a link, and what remains is a till's payment.
      const shop = shopPaidInAdvance(context, charge);
      if (shop) return resultOf(prepayByTypedCard(shop, charge, body.card));
      // When payLink returns nothing, the charge as it was found decides the result.
      if (isLinkPayment(charge)) return resultOf(payLink(context, charge, body.card) ?? charge);
      // The session may belong to another company than the request's, so the charge is settled in
      // its own company's books.
      return resultOf(payByTypedCard({ ...context, companyId: charge.CompanyId }, charge, body.card));
    },
  ),

  tillOrCustomerRoute(
    'POST PaymentProcessors/PayByToken',
    { params: { ...payment, storedPaymentMethodId: name }, body: sentMethod },
    (context, { amount, reference, requestRef, shopperReference, storedPaymentMethodId, body }) => {
      // A repeated request finds its approved charge here, before a new one is opened, so the card
      // is charged once.
      const paid = charges.childrenOf(context, requestRef).find(isAuthorised);
      if (paid) return resultOf(paid);
      const terms = { Cents: amount, Reference: reference, PaymentMethodId: body.PaymentMethodId };
      const opening = { ...terms, Channel: 'checkout', RequestRef: requestRef } as const;
      // A customer may pay only for what openPrepayment accepts; a string from it is the reason
      // for refusing.
      if (context.caller === 'customer') {
        if (isAnotherPayments(context, requestRef, terms)) throw new Refusal(ANOTHER_PAYMENT);
        const opened = openPrepayment(context, opening);
        if (typeof opened === 'string') throw new Refusal(opened);
        return resultOf(prepayByStoredCard(opened.shop, opened.charge, storedPaymentMethodId));
      }
      const charge = openCharge(context, opening);
      // A card that is not found under this holder comes back undefined, and the charge is then
      // declined.
      return resultOf(payByStoredCard(context, charge, cardOf(context, shopperReference, storedPaymentMethodId)));
    },
  ),

  tillOrCustomerRoute(
    'POST PaymentProcessors/GetPaymentMethods',
    { params: { shopperReference: name } },
    (context, { shopperReference }) => ({
      storedPaymentMethods: storedCards
        .childrenOf(context, context.caller === 'customer' ? customerAt(context).customer.ContactId : shopperReference)
        .map((card) => ({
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
      // Holder and card id must match together, so an id under the wrong holder removes nothing.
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
      // Pending refunds count as paid back. With 1250 paid and 1000 refunded, 250 passes and 251
      // is refused. A refund cannot itself be refunded, because its cents are negative.
      if (amount > paid.Cents - refundedCents(context, ChargeId, PaymentMethodId)) {
        return { status: 'refused', message: 'The refund is more than what is left of the payment.' };
      }
      // Method and RefundOf are what refundedCents searches by, so they must be copied from the
      // paid charge for the next refund to see this one.
      const refund = openCharge(context, {
        Channel,
        PaymentMethodId,
        Cents: -amount,
        Reference: reference,
        RequestRef: '',
        RefundOf: ChargeId,
      });
      // Settled at once. A negative charge sends no notice to the devices.
      return { status: 'received', pspReference: settle(context, refund, 'approved').ChargeId };
    },
  ),

  // Anyone can post this, so it is relayed only for a session that was really paid.
  publicRoute('POST Realtime/MessageToCompany', { body: relayedNotice }, (context, { body }) => {
    const company = { ...context, companyId: body.companyId };
    const own = charges.childrenOf(company, body.payload.requestRef);
    // The vendor's books know nothing of a till's payment, so a session there must not answer for it.
    const paid = (own.length ? own : charges.childrenOf(atVendor(context), body.payload.requestRef)).find(isAuthorised);
    // The devices receive the parsed payload, so fields outside the schema are dropped.
    if (paid) publish(company, body.functionId, body.payload);
    return !!paid;
  }),
];
