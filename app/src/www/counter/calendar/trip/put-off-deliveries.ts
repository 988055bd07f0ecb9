import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import type { Transaction } from '@model/transaction/transaction';

type Order = Pick<Transaction, 'TransactionId' | 'TransactionType' | 'PickupDateTime' | 'DeliveryDateTime'>;

/**
 * Nothing is brought back before it is fetched: a pickup that is put off past its delivery takes that along, by as many days.
 * When it is moved again on the same screen, the delivery goes by what was agreed first.
 */
export class PutOffDeliveries {
  readonly #agreed = new Map<string, { pickup: Dayjs; delivery: Dayjs; now: Dayjs }>();

  /** When a moved order is delivered. */
  deliveryOf(moved: Order, { PickupDateTime: before }: Order): Dayjs | null | undefined {
    const { TransactionId: id, TransactionType: type, PickupDateTime: pickup, DeliveryDateTime: delivery } = moved;
    const isFetched = type !== TransactionType.PickupDelivery;
    if (isFetched || !delivery || !pickup || !before || pickup.isSame(before)) return delivery;
    const last = this.#agreed.get(id);
    const agreed = last?.now.isSame(delivery) ? last : { pickup: before, delivery };
    if (!agreed.delivery.isBefore(pickup)) return agreed.delivery;

    const daysSince = (day: Dayjs) => Math.round(pickup.startOf('day').diff(day.startOf('day'), 'day', true));
    const sameTime = agreed.delivery.add(Math.max(daysSince(agreed.pickup), daysSince(agreed.delivery)), 'day');
    const now = sameTime.isBefore(pickup) ? sameTime.add(1, 'day') : sameTime;
    this.#agreed.set(id, { ...agreed, now });
    return now;
  }
}
