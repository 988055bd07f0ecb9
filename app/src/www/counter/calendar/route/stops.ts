/*
 * Turns transactions into visits on one side of the trip, and visits into the points that a map
 * can mark. Missing coordinates are carried as an undefined position until stopsOf leaves those
 * visits out.
 */
import type { RoutePoint } from '@core/state/kept-route';
import { isNumber } from '@core/utilities/numbers';
import type { AddressFields } from '@model/contact/address';
import type { Transaction } from '@model/transaction/transaction';
import type { Position } from '@www/integrations/maps/maps';
import type { EventType } from '../calendar-request';
import { type Side, sideOf, tripOf } from '../trip/trip-side';

/** A transaction on the side that a calendar shows. Without coordinates it cannot be driven to. */
export interface Visit {
  transaction: Transaction;
  side: Side;
  address?: AddressFields;
  position?: Position;
}

export function positionOf(place: Pick<AddressFields, 'Latitude' | 'Longitude'> | undefined): Position | undefined {
  const [lat, lng] = [place?.Latitude, place?.Longitude].map((degrees) => (isNumber(degrees) ? Number(degrees) : NaN));
  // The sum is NaN if either coordinate is, so one test covers both. The pair 0, 0 counts as no
  // position, while a single zero, as in 0, 151, is accepted.
  return Number.isFinite(lat + lng) && (lat || lng) ? { lat, lng } : undefined;
}

export function visitOf(transaction: Transaction, eventType: EventType): Visit {
  // Falls back to pickup when the calendar's event type settles no side.
  const side = sideOf(eventType, transaction) ?? 'pickup';
  const { address } = tripOf(transaction, side);
  return { transaction, side, address, position: positionOf(address) };
}

export function stopsOf(visits: readonly Visit[]): RoutePoint[] {
  return visits.flatMap(({ position, ...visit }) => (position ? { ...position, ...visit } : []));
}
