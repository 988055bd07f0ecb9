import type { RoutePoint } from '@core/state/kept-route';
import { TransactionType } from '@core/state/transaction-type';

/** A truck on its way to fetch or to bring, ticked once that is done; a house for the start and the return. */
function imageOf({ transaction, side }: RoutePoint): string {
  if (!transaction) return 'homegardenbusiness';
  if (side === 'delivery') return transaction.IsCollectedByCustomer ? 'deliverytruckchecked' : 'deliverytruck';
  return transaction.TransactionType === TransactionType.Invoice ? 'pickuptruckchecked' : 'pickuptruck';
}

export function markerLook(point: RoutePoint): { image: string; label: string } {
  const side = point.side === 'delivery' ? 'Delivery' : 'Pickup';
  return {
    image: `./assets/images/${imageOf(point)}.png`,
    label: point.transaction ? `${side} - ${point.transaction.TransactionIds}` : 'Destination',
  };
}
