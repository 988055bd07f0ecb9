import type { RoutePoint } from '@core/state/kept-route';
import { TransactionType } from '@core/state/transaction-type';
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

type Goods = Pick<Transaction, 'IsDone' | 'ProgressTracking' | 'TransactionType'>;

/** Where no work is tracked, none is waited for: the goods are ready as soon as the shop has them. */
export function isReady({ IsDone, ProgressTracking, TransactionType: type }: Goods): boolean {
  return IsDone || (!ProgressTracking && type !== TransactionType.PickupDelivery);
}

/** The half of a transaction that a calendar shows. Where it shows both, the delivery follows once the goods are ready. */
export function sideOf(eventType: EventType, transaction: Goods): Side | undefined {
  if (eventType === 'pickup & delivery') return isReady(transaction) ? 'delivery' : 'pickup';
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
