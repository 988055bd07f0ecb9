/*
 * Serves the booking pages of the customer app: the set-up of a store's booking or pickup form,
 * the items on its layouts, the times its users work and are taken, and the placing of a booking.
 * The four routes that read are public and answer from the store's booking settings. Placing a
 * booking needs a signed-in customer, and the request goes to `placeBooking` once the store and
 * the contact are settled.
 */
import { TransactionType } from '@core/state/transaction-type';
import { ACCOUNT_CLOSED } from '@model/booking/refusals';
import { z } from 'zod';
import { findContact } from '../contacts/contacts';
import type { Context } from '../frame/context';
import { Refusal } from '../frame/errors';
import { customerRoute, publicRoute } from '../frame/route';
import { images } from '../media/images-controller';
import { followMerges } from '../merges/merged-ids';
import { layouts } from '../settings/settings-records';
import { daysAfter } from '../staff/schedules';
import { parseList, pick } from '../storage/fields';
import { bookingsIn, rangesIn } from './booked-times';
import { bookingRequest } from './booking-request';
import { allBookingSettings, bookingSettingsOf, type BookingType, shopNamed } from './booking-settings';
import { storeAndCompany } from './customer-records';
import { offeredItems, offeredLayouts, priceBookOf, publicItem } from './offered-items';
import { placeBooking } from './place-booking';

/** With the hour by which a change of the clocks lengthens one. */
const WEEK_MS = (7 * 24 + 1) * 3_600_000;
const LAYOUT = ['LayoutId', 'Name', 'Items', 'ShowPrice', 'ShowDuration'];

const storeId = z.string();
/**
 * Accepts times such as `T09:00:00+10:00`, not just those ending in `Z`. `GetSchedules` relies on
 * the offset staying in the text.
 */
const moment = z.iso.datetime({ offset: true });

/**
 * Gathers what the booking form needs to start, for one kind of booking. An unknown store gives
 * null, and a store without a price book gets a set-up without `PriceBook`.
 */
function setUpOf(context: Context, storeId: string, type: BookingType) {
  const shop = shopNamed(context, storeId);
  if (!shop) return null;
  const settings = bookingSettingsOf(shop, type);
  const { Store, Company } = storeAndCompany(
    shop,
    settings.Users.map(({ UserId }) => UserId),
  );
  const book = priceBookOf(shop, settings);
  // Price book rows for items that are not on offer are held back from the public reply.
  const offered =
    book && new Set(offeredItems(shop, settings.Layouts, settings.AutoAddItems).map(({ ItemId }) => ItemId));
  return {
    Store,
    Company,
    StoreUsers: Store['StoreUsers'],
    Layouts: offeredLayouts(shop, settings.Layouts).map((layout) => pick(layout, LAYOUT)),
    PriceBook: book && {
      ...pick(book, ['PriceBookId', 'UseDurations']),
      Items: JSON.stringify(book.rows.filter(({ ItemId }) => offered?.has(ItemId))),
    },
  };
}

export const bookingRoutes = [
  publicRoute('GET CustomerApp/GetBookingApp', { params: { storeId } }, (context, query) =>
    setUpOf(context, query.storeId, TransactionType.Booking),
  ),

  publicRoute('GET CustomerApp/GetPickupDeliveryApp', { params: { storeId } }, (context, query) =>
    setUpOf(context, query.storeId, TransactionType.PickupDelivery),
  ),

  publicRoute('POST CustomerApp/GetItemsByLayoutIds', { body: z.array(z.string()).max(100) }, (context, { body }) => {
    // The first layout asked for decides the store. Layouts of other stores in the list drop out
    // below, since only this store's settings are searched.
    const shop = shopNamed(context, layouts.findPublic(context, body.at(0) ?? '')?.['StoreId']);
    if (!shop) return { Items: [], Images: [] };
    // A kind of booking adds its automatic items when at least one of its layouts is asked for.
    // With layouts A and B in the settings, asking for A gives the items of A plus the automatic
    // ones.
    const asked = allBookingSettings(shop).filter(({ Layouts }) => Layouts.some((id) => body.includes(id)));
    const layoutIds = asked.flatMap(({ Layouts }) => Layouts).filter((id) => body.includes(id));
    const automaticIds = asked.flatMap(({ AutoAddItems }) => AutoAddItems);
    const items = offeredItems(shop, layoutIds, automaticIds);
    // A picture shared by several items is sent once, and an image that is not found is skipped.
    const pictures = [...new Set(items.map((item) => item['ImageId']))].flatMap((id) => images.find(shop, id) ?? []);
    return { Items: items.map(publicItem), Images: pictures.map((image) => pick(image, ['ImageId', 'ImageData'])) };
  }),

  publicRoute(
    'GET CustomerApp/GetSchedules',
    {
      params: {
        storeId,
        fromDate: moment,
        toDate: moment,
        forAppointments: z.stringbool(),
        userIdsJson: z.string().optional(),
      },
    },
    (context, { storeId, fromDate, toDate, forAppointments, userIdsJson }) => {
      const shop = shopNamed(context, storeId);
      if (!shop) return null;
      const type = forAppointments ? TransactionType.Booking : TransactionType.PickupDelivery;
      const settings = bookingSettingsOf(shop, type);
      const asked = parseList(userIdsJson, z.string());
      // Without a list, all users who can be booked are meant. With one, only those of them who
      // are named count, so an ID outside the settings has no effect.
      const userIds = settings.Users.map(({ UserId }) => UserId).filter((id) => !userIdsJson || asked.includes(id));

      // Both carry the visitor's offset, so their first ten characters are the visitor's dates.
      const firstDay = fromDate.slice(0, 10);
      // The earlier of the two dates wins, which limits the answer to seven days. From the 1st to
      // the 31st, the last day is the 7th.
      const [lastDay] = [toDate.slice(0, 10), daysAfter(firstDay, 6)].sort((a, b) => Date.parse(a) - Date.parse(b));
      // The bookings have the same limit in moments: at most 169 hours after `fromDate`.
      const [from, to] = [new Date(fromDate), new Date(Math.min(Date.parse(toDate), Date.parse(fromDate) + WEEK_MS))];
      return {
        ScheduleRanges: rangesIn(shop, userIds, firstDay, lastDay),
        Bookings: bookingsIn({ shop, type, settings }, userIds, [from.toISOString(), to.toISOString()]),
      };
    },
  ),

  customerRoute(
    'POST CustomerApp/InsertTransaction',
    // Each line comes with its item's description.
    { params: { storeId }, body: bookingRequest, longestText: 50_000 },
    (context, input) => {
      const shop = shopNamed(context, input.storeId);
      // An unknown store is refused here too, as it has no company to match.
      if (shop?.companyId !== context.companyId) throw new Refusal('Your login belongs to a different company.');
      // The log-in may still name a contact that has since been merged into another, so the
      // booking goes to the one that remains.
      const customer = findContact(shop, followMerges(shop, context.contactId));
      if (!customer) throw new Refusal(ACCOUNT_CLOSED);
      return placeBooking(shop, customer, input.body);
    },
  ),
];
