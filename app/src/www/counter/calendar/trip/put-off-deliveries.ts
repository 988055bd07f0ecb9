import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import type { Transaction } from '@model/transaction/transaction';

type Order = Pick<Transaction, 'TransactionId' | 'TransactionType' | 'PickupDateTime' | 'DeliveryDateTime'>;

/**
 * Nothing is brought back before it is fetched: a pickup that is put off past its delivery takes that along, by as many days.
 * Once it is put back, its delivery is as it was agreed.
 */
export class PutOffDeliveries {
  readonly #putOff = new Map<string, { agreed: Dayjs; now: Dayjs }>();

  /** When a moved order is delivered. */
  deliveryOf(moved: Order, { PickupDateTime: before }: Order): Dayjs | null | undefined {
    const { TransactionId: id, TransactionType: type, PickupDateTime: pickup, DeliveryDateTime: delivery } = moved;
    const isFetched = type !== TransactionType.PickupDelivery;
    if (isFetched || !delivery || !pickup || !before || pickup.isSame(before)) return delivery;
    const last = this.#putOff.get(id);
    const agreed = last?.now.isSame(delivery) ? last.agreed : delivery;
    if (!agreed.isBefore(pickup)) return agreed;
    if (!delivery.isBefore(pickup)) return delivery;

    const daysSince = (day: Dayjs) => Math.round(pickup.startOf('day').diff(day.startOf('day'), 'day', true));
    const sameTime = delivery.add(Math.max(daysSince(before), daysSince(delivery)), 'day');
    const now = sameTime.isBefore(pickup) ? sameTime.add(1, 'day') : sameTime;
    this.#putOff.set(id, { agreed, now });
    return now;
  }
}
