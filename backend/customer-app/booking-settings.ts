/*
 * Turns the JSON text that a store or company keeps as settings into typed objects. Parsing falls
 * back field by field, so broken or absent text gives defaults instead of an error, and a booking
 * page without layouts or staff simply offers nothing. `bookingSettingsOf` is the way in for one
 * booking type: it picks the store's field, parses it and then drops staff who no longer work
 * there. `shopNamed` makes the store context that these readers need from a public store id.
 */
import { TransactionType } from '@core/state/transaction-type';
import { z } from 'zod';
import { worksInStore } from '../accounts/accounts';
import type { CompanyContext, Context, StoreContext } from '../frame/context';
import { companyOf, stores } from '../stores/store-records';
import { atVendor } from '../vendor/vendor-store';

// The owner's settings, read with the client's defaults. A store that has saved none offers nothing.

const ids = z.array(z.string()).catch([]);
const count = z.coerce.number().catch(0);
/**
 * An absent or malformed delay becomes undefined as a whole, while a bad field inside a delay
 * falls back alone: `{ Days: '2', Hours: 'x' }` gives 2 days and 0 hours.
 */
const delay = z
  .object({
    Days: count,
    Hours: count,
    Minutes: count,
    FixedHour: count,
    FixedMinute: count,
    FixedDay: z.number().catch(-1),
    SkipDays: z.array(count).catch([]),
    IncludeSkipDays: z.boolean().catch(true),
  })
  .optional()
  .catch(undefined);

/**
 * An entry may be a bare user id. It then has an empty coverage and a capacity of 1.
 */
const staffMember = z.preprocess(
  (entry) => (typeof entry === 'string' ? { UserId: entry } : entry),
  z.object({
    UserId: z.string(),
    Coverage: z.array(z.object({ lat: z.number(), lng: z.number() })).catch([]),
    IntervalCapacity: z.number().catch(1),
  }),
);

const bookingSettings = z.object({
  Layouts: ids,
  Actions: ids,
  AutoAddItems: ids,
  BookingOffset: delay,
  PickupOffset: delay,
  DeliveryOffset: delay,
  Users: z.array(staffMember).catch([]),
  Interval: z.number().min(1).catch(15),
  ChargeInAdvance: z.boolean().catch(true),
  Confirmation: z.boolean().catch(true),
  SaveCard: z.boolean().catch(false),
  SelectedPriceBookId: z.string().nullish().catch(null),
});
export type BookingSettings = z.output<typeof bookingSettings>;

export const BOOKING_TYPES = [TransactionType.Booking, TransactionType.PickupDelivery] as const;
export type BookingType = (typeof BOOKING_TYPES)[number];

function recordIn(text: unknown): object {
  // `String(undefined)` is not valid JSON, so a store without settings lands in the catch too.
  // JSON that is no object, such as `null`, fails the parse and ends there as well.
  try {
    return z.looseObject({}).parse(JSON.parse(String(text)));
  } catch {
    return {};
  }
}

/** `Users` holds only those who still work in the store. */
export function bookingSettingsOf(shop: StoreContext, type: BookingType): BookingSettings {
  const field = type === TransactionType.Booking ? 'AppointmentSettingsJson' : 'PickupDeliverySettingsJson';
  const settings = bookingSettings.parse(recordIn(stores.find(shop, shop.storeId)?.[field]));
  return { ...settings, Users: settings.Users.filter(({ UserId }) => worksInStore(shop, UserId, shop.storeId)) };
}

export function allBookingSettings(shop: StoreContext): BookingSettings[] {
  return BOOKING_TYPES.map((type) => bookingSettingsOf(shop, type));
}

export function appSettingsOf(context: CompanyContext) {
  const schema = z.object({ Actions: ids, HomePageTemplateId: z.string().catch('') });
  return schema.parse(recordIn(companyOf(context)['CustomerAppSettingsJson']));
}

/** The store of a public address, with nobody at its counter. The vendor's has the companies for its customers. */
export function shopNamed(context: Context, storeId: unknown): StoreContext | undefined {
  const store = stores.findPublic(context, String(storeId).toLowerCase());
  if (!store || store.CompanyId === atVendor(context).companyId) return undefined;
  return { ...context, companyId: store.CompanyId, storeId: store.StoreId, userId: '' };
}
