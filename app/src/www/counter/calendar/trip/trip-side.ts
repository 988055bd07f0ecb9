import type { RoutePoint } from '@core/state/kept-route';
import type { AddressFields } from '@model/contact/address';
import { parseRecord } from '@model/json-twins';
import type { Transaction } from '@model/transaction/transaction';
import type { EventType } from '../calendar-request';

export type Side = NonNullable<RoutePoint['side']>;

export const SIDE_FIELDS = {
  pickup: { start: 'PickupDateTime', userId: 'PickupBy', minutes: 'PickupDuration', address: 'PickupAddress' },
  delivery: {
    start: 'DeliveryDateTime',
    userId: 'DeliveryBy',
    minutes: 'DeliveryDuration',
    address: 'DeliveryAddress',
  },
} as const;

export function isTripCalendar(eventType: EventType): boolean {
  return eventType !== 'booking' && eventType !== 'due';
}

/** The half of a transaction that a calendar shows. Where it shows both, the delivery follows once the work is done. */
export function sideOf(eventType: EventType, { IsDone }: Pick<Transaction, 'IsDone'>): Side | undefined {
  if (eventType === 'pickup & delivery') return IsDone ? 'delivery' : 'pickup';
  return eventType === 'pickup' || eventType === 'delivery' ? eventType : undefined;
}

export function tripOf(transaction: Transaction, side: Side) {
  const fields = SIDE_FIELDS[side];
  return {
    start: transaction[fields.start],
    userId: transaction[fields.userId],
    minutes: transaction[fields.minutes],
    address: parseRecord<AddressFields>(transaction[fields.address]) ?? undefined,
  };
}
