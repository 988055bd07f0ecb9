import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import { getDelay } from '@core/utilities/times';
import type { Transaction } from '@model/transaction/transaction';

type Order = Pick<Transaction, 'TransactionId' | 'TransactionType' | 'PickupDateTime' | 'DeliveryDateTime'>;

/**
 * Nothing is brought back before it is fetched: a pickup that is put off past its delivery takes that along, by as many days
 * and on to the next one on which the van drives. When it is moved again on the same screen, the delivery goes by what was
 * agreed first.
 */
export class PutOffDeliveries {
  /** By the order and its delivery as it is now, since the save of a later one may fail. */
  readonly #agreed = new Map<string, { pickup: Dayjs; delivery: Dayjs }>();

  /** When a moved order is delivered. */
  deliveryOf(moved: Order, { PickupDateTime: before }: Order, SkipDays?: readonly number[]): Dayjs | null | undefined {
    const { TransactionId: id, TransactionType: type, PickupDateTime: pickup, DeliveryDateTime: delivery } = moved;
    const isFetched = type !== TransactionType.PickupDelivery;
    if (isFetched || !delivery || !pickup || !before || pickup.isSame(before)) return delivery;
    const keyOf = (now: Dayjs) => `${id} ${now.valueOf()}`;
    const agreed = this.#agreed.get(keyOf(delivery)) ?? { pickup: before, delivery };
    if (!agreed.delivery.isBefore(pickup)) return agreed.delivery;

    const daysSince = (day: Dayjs) => Math.round(pickup.startOf('day').diff(day.startOf('day'), 'day', true));
    const sameTime = agreed.delivery.add(Math.max(daysSince(agreed.pickup), daysSince(agreed.delivery)), 'day');
    const now = getDelay({ SkipDays }, sameTime.isBefore(pickup) ? sameTime.add(1, 'day') : sameTime);
    this.#agreed.set(keyOf(now), agreed);
    return now;
  }
}
