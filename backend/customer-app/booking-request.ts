import { z } from 'zod';
import { amount, optionalDateTime, optionalText } from '../storage/fields';
import { BOOKING_TYPES } from './booking-settings';

const MAX_LINES = 100;

const requestedLine = z.object({
  ItemId: z.string(),
  Quantity: amount.positive().max(99).default(1),
  /** Never stored: it tells an item's own price from its price in a bundle, and must be one of them. */
  Price: amount,
  GroupId: z.int().min(0).catch(0),
  BookingDateTime: optionalDateTime,
  BookingWith: optionalText,
});
export type RequestedLine = z.output<typeof requestedLine>;

/** All that is read of the transaction that a customer posts. */
export const bookingRequest = z.object({
  TransactionId: z.guid().toLowerCase(),
  TransactionType: z.literal(BOOKING_TYPES),
  TransactionDetails: z.array(requestedLine).max(MAX_LINES),
  Calc_TotalCalculatedIncludingTax: z.number(),
  Notes: z.string().max(2000).nullish(),
  PickupDateTime: optionalDateTime,
  PickupBy: optionalText,
  PickupAddress: optionalText,
  DeliveryDateTime: optionalDateTime,
  DeliveryBy: optionalText,
  DeliveryAddress: optionalText,
});
export type BookingRequest = z.output<typeof bookingRequest>;
