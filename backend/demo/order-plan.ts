/*
 * Turns the booking, pickup and delivery of an order request into the flat fields of an order
 * record. Parts that were not asked for add no fields at all.
 */
import { placesMatching } from '../maps/gazetteer';
import type { Fields } from '../storage/fields';
import type { OrderRequest, Trip } from '../testing/controls-types';

const TRIP_MINUTES = 30;

/** When, where and with whom an order is booked, picked up and delivered. */
export function planOf({ lines, pickup, delivery }: Omit<OrderRequest, 'customer'>): Fields {
  // An order has room for one booking, so the first line with a time supplies it, and its staff
  // member too.
  const booked = lines.find((line) => line.bookedAt);
  return {
    ...(booked && { BookingDateTime: booked.bookedAt, BookingWith: booked.bookedWith }),
    ...(pickup && tripFields('Pickup', pickup)),
    ...(delivery && tripFields('Delivery', delivery)),
  };
}

/**
 * The side becomes the prefix of each field, as in `PickupDateTime`. An address given as text is
 * looked up; an object is stored as it is.
 */
function tripFields(side: 'Pickup' | 'Delivery', { at, by, address }: Trip): Fields {
  return {
    [`${side}DateTime`]: at,
    [`${side}By`]: by,
    [`${side}Duration`]: TRIP_MINUTES,
    [`${side}Address`]: JSON.stringify(typeof address === 'string' ? lookUp(address) : address),
  };
}

function lookUp(text: string): Fields {
  const place = placesMatching(text).at(0);
  if (!place) throw new Error(`The gazetteer has no "${text}".`);
  // Gives undefined for a part the place lacks, and JSON then leaves that field out.
  const part = (type: string) => place.address_components.find(({ types }) => types.includes(type))?.short_name;
  return {
    StreetNumber: part('street_number'),
    StreetName: part('route'),
    CitySuburb: part('locality'),
    State: part('administrative_area_level_1'),
    ZipPostCode: part('postal_code'),
    Latitude: place.lat,
    Longitude: place.lng,
  };
}
