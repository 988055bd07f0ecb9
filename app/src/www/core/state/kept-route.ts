import type { AddressFields } from '@model/contact/address';
import type { Transaction } from '@model/transaction/transaction';
import type { Position } from '@www/integrations/maps/maps';

/** A place on a driver's route. The start and the return have no transaction. */
export interface RoutePoint extends Position {
  transaction?: Transaction;
  /** The half of the transaction whose address this is. */
  side?: 'pickup' | 'delivery';
  address?: AddressFields;
}

export interface KeptStop {
  location: RoutePoint;
  stopover: true;
}

/** Brings the transaction's stop on the kept route up to date, so that its marker shows the new state. */
export function refreshKeptStop({ waypts }: { waypts: readonly KeptStop[] }, changed: Transaction): void {
  const kept = waypts.find(({ location }) => location.transaction?.TransactionId === changed.TransactionId);
  kept?.location.transaction?.updateFrom(changed);
}
