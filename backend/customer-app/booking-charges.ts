/*
 * Takes card payments for bookings that have yet to arrive, and tracks what becomes of each
 * payment. A charge is opened for a store that charges in advance, paid through `chargeOnce`, and
 * recorded as a prepayment under the booking's GUID. That record waits at its store until the
 * booking claims the charge or the charge is refunded. `refundUnclaimedPrepayments` gives back
 * what has waited too long.
 */
import { ALREADY_PAID } from '@model/booking/refusals';
import { z } from 'zod';
import type { TypedCard } from '../cards/card-inputs';
import { announce, type Charge, charges, DECLINED, openCharge, type PaymentTerms, settle } from '../cards/charges';
import { asksForAuthentication, cardOf, detailsOf, payByStoredCard, payByTypedCard } from '../cards/stored-cards';
import { asStripeCustomer, tokensOf } from '../cards/stripe-customers';
import { findContact } from '../contacts/contacts';
import type { CompanyContext, Context, StoreContext } from '../frame/context';
import { followMerges } from '../merges/merged-ids';
import { paymentMethods } from '../settings/settings-records';
import { Collection } from '../storage/records';
import { companyOfTransaction } from '../transactions/transactions';
import { allBookingSettings, shopNamed } from './booking-settings';
import { type CustomerCall, customerAt } from './customer-accounts';
import { ownContact } from './customer-records';

// A booking is charged before it exists. Its GUID gets one approved charge, which the booking claims when it arrives.

const NOT_PAYABLE = 'This booking cannot be paid online.';

/**
 * One day, or 86,400,000 ms, counted from `PaidAt`.
 */
const CLAIM_WITHIN_MS = 24 * 3_600_000;

type End = 'claimed' | 'refunded';

/**
 * A record has either `WaitsAt` or `End`: it is created with the first, and `endPrepayment` swaps
 * one for the other in a single update.
 */
interface Prepayment {
  ChargeId: string;
  PaidAt: string;
  /** The store whose booking may claim it, until it has an `End`. */
  WaitsAt: string | null;
  End?: End;
}

/**
 * With `WaitsAt` as the parent, `childrenOf` lists just the prepayments still waiting at a store.
 * Setting it to null takes a record off that list without deleting it.
 */
const prepayments = new Collection<Prepayment>({
  controller: 'Prepayments',
  key: 'TransactionId',
  owner: 'company',
  parent: 'WaitsAt',
});

/**
 * `T-O: 7AB…` becomes `7ab…`. A reference without the prefix is merely put in lower case, so
 * whoever needs to know that it names a booking must test the prefix too.
 */
const bookingIdOf = ({ Reference }: Pick<Charge, 'Reference'>) => Reference.replace(/^T-O: /, '').toLowerCase();

/** The store, when the payment names a booking that has yet to arrive, and that store's online method. */
export function shopPaidInAdvance(context: Context, payment: PaymentTerms): StoreContext | undefined {
  const id = bookingIdOf(payment);
  if (!payment.Reference.startsWith('T-O: ') || !z.guid().safeParse(id).success) return undefined;
  const method = paymentMethods.findPublic(context, payment.PaymentMethodId);
  const shop = method?.['EcommerceRegisterId'] ? shopNamed(context, method['StoreId']) : undefined;
  // Once a transaction with this GUID exists, it can no longer be paid for in advance.
  if (!shop || companyOfTransaction(context, id)) return undefined;
  // One kind of booking is enough, provided it charges in advance and has at least one user who
  // can be booked.
  return allBookingSettings(shop).some(({ ChargeInAdvance, Users }) => ChargeInAdvance && Users.length)
    ? shop
    : undefined;
}

/**
 * Stays true after the payment is claimed or refunded, because ending a prepayment keeps its
 * record. A booking's GUID is thus good for one approved payment.
 */
export function isPrepaid(context: Context, payment: PaymentTerms): boolean {
  return !!prepayments.findPublic(context, bookingIdOf(payment));
}

/**
 * Pays an open charge unless its booking is already paid for. A charge that is no longer open is
 * returned as it stands, so a repeated call does not pay again. `pay` is a callback so that the
 * card is neither looked up nor used before these checks pass.
 */
function chargeOnce(shop: StoreContext, charge: Charge, pay: () => Charge): Charge | { error: string } {
  if (charge.State !== 'open') return charge;
  if (isPrepaid(shop, charge)) {
    announce(shop, charge, ALREADY_PAID);
    return { error: ALREADY_PAID };
  }
  const tried = pay();
  // A declined try leaves no prepayment behind, so the booking can still be paid for.
  if (tried.State !== 'approved') return tried;
  const TransactionId = bookingIdOf(charge);
  prepayments.create(shop, { TransactionId, ChargeId: tried.ChargeId, PaidAt: shop.now, WaitsAt: shop.storeId });
  return tried;
}

/** A session has no token, so its card waits with the charge until the booking says whose it is. */
export function prepayByTypedCard(shop: StoreContext, charge: Charge, card: TypedCard) {
  const waiting = charge.Channel === 'checkout' ? { ...charge, UnclaimedCard: detailsOf(card) } : charge;
  return chargeOnce(shop, charge, () => payByTypedCard(shop, waiting, card));
}

/** Only a card of the customer who opened the charge. */
export function prepayByStoredCard(shop: StoreContext, charge: Charge, cardId: string) {
  return chargeOnce(shop, charge, () => payByStoredCard(shop, charge, payersCard(shop, charge, cardId)));
}

/**
 * At Stripe a card is held under the contact's Stripe token, elsewhere under the contact's ID.
 * Merges are followed first, so the cards are looked up under the contact that remains. Without a
 * holder there is no card.
 */
function payersCard(context: CompanyContext, { Channel, PayerId }: Charge, cardId: string) {
  const payerId = PayerId && followMerges(context, PayerId);
  const holder = Channel === 'stripe' ? tokensOf(findContact(context, payerId))['Stripe'] : payerId;
  return holder ? cardOf(context, holder, cardId) : undefined;
}

/**
 * An empty object tells the app that the payment went through.
 */
export function outcomeOfPrepayment(tried: Charge | { error: string }) {
  if (!('State' in tried)) return tried;
  return tried.State === 'approved' ? {} : { error: DECLINED };
}

/**
 * `PayerId` is left out because `openPrepayment` fills it in from the signed-in customer, not from
 * the request.
 */
type Opening = PaymentTerms & Pick<Charge, 'Channel' | 'RequestRef' | 'KeepCardFor'>;

/** Opens a charge for a signed-in customer's booking, or says why not. */
export function openPrepayment(call: CustomerCall, opening: Opening): { shop: StoreContext; charge: Charge } | string {
  const shop = shopPaidInAdvance(call, opening);
  // This also catches a payment for which no store was found.
  if (shop?.companyId !== call.companyId) return NOT_PAYABLE;
  const isStripe = !!paymentMethods.find(shop, opening.PaymentMethodId)?.['StripeUserId'];
  // A method linked to Stripe can be paid through the Stripe channel alone, and other methods
  // cannot use that channel.
  if (isStripe !== (opening.Channel === 'stripe')) return NOT_PAYABLE;
  if (isPrepaid(call, opening)) return ALREADY_PAID;
  return { shop, charge: openCharge(shop, { ...opening, PayerId: customerAt(call).customer.ContactId }) };
}

interface StripeOrder {
  transactionId: string;
  amount: number;
  paymentMethodId: string;
}

function openAtStripe(call: CustomerCall, order: StripeOrder, KeepCardFor?: string) {
  // The prefix is what `shopPaidInAdvance` looks for and `bookingIdOf` removes. The amount is
  // already in cents: 2500 stays 2500.
  const terms = {
    Reference: `T-O: ${order.transactionId}`,
    Cents: order.amount,
    PaymentMethodId: order.paymentMethodId,
  };
  return openPrepayment(call, { ...terms, Channel: 'stripe', RequestRef: '', KeepCardFor });
}

/**
 * The customer must be known at Stripe before the charge is opened, because the charge notes the
 * token for which the card is to be kept. When no card is saved, that step is skipped.
 */
export function openBookingIntent(call: CustomerCall, order: StripeOrder & { saveCard: boolean }) {
  const { customer } = customerAt(call);
  const holder = order.saveCard ? asStripeCustomer(call, customer) : undefined;
  const opened = openAtStripe(call, order, tokensOf(holder)['Stripe']);
  if (typeof opened === 'string') return { error: opened };
  const { ChargeId } = opened.charge;
  // The charge's ID serves as both values, and `chargeCardAtStripe` also returns it as the client
  // secret.
  return { Id: ChargeId, ClientSecret: ChargeId, Customer: ownContact(holder ?? customer) };
}

export function chargeCardAtStripe(call: CustomerCall, order: StripeOrder & { stripePaymentMethodId: string }) {
  const opened = openAtStripe(call, order);
  if (typeof opened === 'string') return { error: opened };
  const { shop, charge } = opened;
  const { stripePaymentMethodId } = order;
  // A card that asks for authentication is not charged yet. The charge stays open, and the app
  // gets its ID to go on with.
  return asksForAuthentication(payersCard(shop, charge, stripePaymentMethodId))
    ? { error: 'authentication_required', ClientSecret: charge.ChargeId, stripePaymentMethodId }
    : outcomeOfPrepayment(prepayByStoredCard(shop, charge, stripePaymentMethodId));
}

/** The charge that this customer's booking can claim. */
export function prepaymentFor(shop: StoreContext, transactionId: string, contactId: string): Charge | undefined {
  const prepayment = prepayments.find(shop, transactionId);
  // Another store of the same company finds the prepayment but gets no charge, and neither does
  // anyone once it has ended.
  const charge = prepayment?.WaitsAt === shop.storeId ? charges.find(shop, prepayment.ChargeId) : undefined;
  // A charge without a payer goes to whoever places the booking. `contactId` must be the contact
  // that remains after merges, or the comparison fails.
  return charge && followMerges(shop, charge.PayerId ?? contactId) === contactId ? charge : undefined;
}

/** What has become of the charge for this booking. Nothing while it waits, or when there is none. */
export function endOfPrepayment(shop: StoreContext, transactionId: string): End | undefined {
  return prepayments.find(shop, transactionId)?.End;
}

export function endPrepayment(shop: StoreContext, charge: Charge, End: End): void {
  const prepayment = prepayments.find(shop, bookingIdOf(charge));
  if (prepayment) prepayments.update(shop, prepayment, { End, WaitsAt: null });
}

/**
 * Opens a second charge for the opposite amount, so 2500 cents are given back as -2500, and
 * settles it at once. The card details kept for the booking are dropped, as no booking will claim
 * them now.
 */
export function refundPrepayment(shop: StoreContext, charge: Charge): void {
  const { Channel, PaymentMethodId, Reference, Cents, ChargeId: RefundOf } = charge;
  const refund = openCharge(shop, { Channel, PaymentMethodId, Reference, Cents: -Cents, RequestRef: '', RefundOf });
  settle(shop, refund, 'approved');
  charges.update(shop, charge, { UnclaimedCard: undefined });
  endPrepayment(shop, charge, 'refunded');
}

/** No screen of the store shows a charge without a booking, so nobody else would give it back. */
export function refundUnclaimedPrepayments(shop: StoreContext): void {
  for (const { ChargeId, PaidAt } of prepayments.childrenOf(shop, shop.storeId)) {
    const charge = charges.find(shop, ChargeId);
    // Exactly 24 hours is already enough for a refund.
    if (charge && Date.parse(shop.now) - Date.parse(PaidAt) >= CLAIM_WITHIN_MS) refundPrepayment(shop, charge);
  }
}
