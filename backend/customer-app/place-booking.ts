/*
 * Turns a customer's request into a stored booking, or into the reason why there is none. It first
 * deals with an id that has been used before, then works out lines, taxes and totals from the
 * store's settings, and compares the result with the total the customer agreed to and with the
 * charge. Only then are the times planned, the transaction saved and the charge booked on it. Once
 * a charge has been looked up, `refuseOffer` is the way out that also gives the money back.
 */
import { TransactionType } from '@core/state/transaction-type';
import { takesTooLong } from '@model/booking/openings';
import { ACCOUNT_CLOSED, MUST_BE_PAID, NEGATIVE_TOTAL, OFFER_CHANGED, TOO_LONG } from '@model/booking/refusals';
import { roundToCents } from '@model/transaction/line-amounts';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { calculateTotals } from '@model/transaction/totals';
import { type Charge, charges } from '../cards/charges';
import type { Contact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { KeyTaken, Refusal } from '../frame/errors';
import { bookCharge } from '../transactions/book-charge';
import { saveTransaction } from '../transactions/save-transaction';
import { transactionSchema } from '../transactions/transaction-schema';
import { companyOfTransaction, findTransaction } from '../transactions/transactions';
import { endOfPrepayment, endPrepayment, prepaymentFor, refundPrepayment } from './booking-charges';
import { bookingLines, giveServicesTime, taxForCustomer } from './booking-lines';
import type { BookingRequest } from './booking-request';
import { bookingSettingsOf } from './booking-settings';
import { planAppointment, planTrips } from './booking-times';
import { placedBooking } from './customer-records';

/** A booking whose charge is spent. The browser keeps a paid booking until it is accepted or reads `StartAnew`. */
const SPENT = {
  refunded: { Error: 'This booking could not be placed, so your payment has been refunded.', StartAnew: true },
  claimed: { Error: 'The store has removed this booking. Please ask the store about your payment.', StartAnew: true },
};

/** Stores a customer's booking, worked out anew from the store's own records, with the charge that paid for it. */
export function placeBooking(shop: StoreContext, customer: Contact, request: BookingRequest) {
  const { TransactionId, TransactionType: type } = request;
  const stored = findTransaction(shop, TransactionId);
  // A repeated request finds its own booking here and gets the same answer, with no second save.
  // This has to come before the checks below, which might refuse a booking that already stands.
  if (stored?.CustomerId === customer.ContactId) return placedBooking(shop, stored, customer);
  // The id is in use, but not by this customer in this shop, so it cannot be taken over.
  if (companyOfTransaction(shop, TransactionId)) throw new KeyTaken();
  // No stored booking was found above, so a claimed charge here means that its booking is gone.
  const end = endOfPrepayment(shop, TransactionId);
  if (end) return SPENT[end];

  const settings = bookingSettingsOf(shop, type);
  // Looked up before the first refusal, so that each call of `refuseOffer` can return the money.
  const charge = prepaymentFor(shop, TransactionId, customer.ContactId);
  if (customer.IsDeleted) return refuseOffer(shop, charge, ACCOUNT_CLOSED);
  const lines = bookingLines(shop, settings, request.TransactionDetails);
  if (!lines || !settings.Users.length) return refuseOffer(shop, charge);
  if (type === TransactionType.Booking) {
    // The length check reads the times that this step gives the services, so the two cannot change
    // places.
    giveServicesTime(shop, settings, lines.services);
    if (takesTooLong(lines.services)) return refuseOffer(shop, charge, TOO_LONG);
  }
  const all = [...lines.services, ...lines.automatic];
  // Has to come before the totals, which include the taxes set here.
  taxForCustomer(shop, customer, all);
  const totals = calculateTotals({ TransactionDetails: all });
  const total = totals.Calc_TotalDue;
  const isAgreed = total === roundToCents(request.Calc_TotalCalculatedIncludingTax);
  // The charge is in whole cents and the total is not, hence the rounding: 19.99 * 100 gives
  // 1998.9999999999998, which becomes 1999.
  if (!isAgreed || (charge && charge.Cents !== Math.round(total * 100))) return refuseOffer(shop, charge);
  if (total < 0) throw new Refusal(NEGATIVE_TOTAL);
  // A total of zero needs no charge, even where the store charges in advance.
  if (!charge && settings.ChargeInAdvance && total > 0) throw new Refusal(MUST_BE_PAID);

  const plan = type === TransactionType.Booking ? planAppointment : planTrips;
  const { head, services } = plan({ shop, type, settings }, request, lines.services);
  // The order of the spreads matters: a field of `head` replaces one of the same name in the
  // totals, and the fields after it replace both. `LastGroupId` is the highest group among the
  // services, so groups 1, 2 and 2 give 2.
  const booking = transactionSchema.parse({
    TransactionId,
    TransactionType: type,
    Notes: request.Notes ?? '',
    Memo: '',
    EditHistory: '',
    SurchargeDiscountPercentage: 0,
    SurchargeDiscountAmount: 0,
    Calc_AveragePercentProcessed: 0,
    ...totals,
    ...head,
    TransactionDetails: [...services, ...lines.automatic],
    LastGroupId: Math.max(...services.map(({ GroupId }) => GroupId)),
    TransactionStatuses: [{ Status: TransactionStatusCode.BOOKED, Notes: '' }],
    Confirmed: !settings.Confirmation,
    CustomerId: customer.ContactId,
    CustomerGroupContactId: customer['ContactGroupId'],
  });
  const saved = saveTransaction(shop, booking);
  if (!charge) return placedBooking(shop, saved, customer);

  // Marks the charge as used, so that it cannot pay for another booking under this id.
  endPrepayment(shop, charge, 'claimed');
  // Saving the payment keeps the card for whom the charge names.
  if (charge.UnclaimedCard)
    charges.update(
      shop,
      charge,
      settings.SaveCard ? { KeepCardFor: customer.ContactId } : { UnclaimedCard: undefined },
    );
  // The answer is made from what `bookCharge` returns, since `saved` dates from before the
  // payment.
  return placedBooking(shop, bookCharge(shop, saved, charge), customer);
}

/** What was paid for can never be booked, so the money goes back. Not thrown: that would undo the refund. */
function refuseOffer(shop: StoreContext, charge: Charge | undefined, reason = OFFER_CHANGED) {
  // Nothing was paid, so the same booking can be tried again and `StartAnew` is left out.
  if (!charge) return { Error: reason };
  refundPrepayment(shop, charge);
  return { Error: `${reason} Your payment has been refunded.`, StartAnew: true };
}
