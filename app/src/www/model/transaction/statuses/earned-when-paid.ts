import { TransactionType } from '@core/state/transaction-type';
import { roundToCents } from '../line-amounts';
import { TransactionStatusCode as Status } from '../status-code';
import { isRefund } from '../what-is-left';

/** Of the goods that an order still has. Those that are worked on or handed over unit by unit are "open" until all of that is done. */
export type Work = 'untracked' | 'open' | 'finished';

interface Order {
  TransactionType: TransactionType;
  TransactionStatuses: readonly { Status?: Status | number }[];
  CustomerId?: string | null;
  Calc_TotalCalculatedIncludingTax: number;
  work: Work;
}

/** Their customer has yet to come. A drop-off with delivery is never converted, so it is not among them. */
const CONVERTED_LATER = [TransactionType.Quote, TransactionType.Booking, TransactionType.PickupDelivery];

/**
 * What an order is once nothing is due on it: completed, or only paid. Whoever completes one asks here, and notes that it was
 * paid first.
 * @param isPaidAtCounter somebody has just paid for it there, and so has come
 */
export function earnedWhenPaid(
  order: Order,
  { isPaidAtCounter }: { isPaidAtCounter: boolean },
): Status.PAID | Status.COMPLETED {
  const { TransactionType: type, TransactionStatuses: rows, work } = order;
  const hasCome = rows.some((row) => row.Status === Status.COLLECTEDBYCUSTOMER);
  const isAwaited = !hasCome && (CONVERTED_LATER.includes(type) || rows.at(-1)?.Status === Status.PARKED);
  // Whoever leaves goods without a price is told it later.
  const awaitsPrice = !!order.CustomerId && !roundToCents(order.Calc_TotalCalculatedIncludingTax);
  const endsWithPayment = !isRefund(order) && !awaitsPrice && (isPaidAtCounter || !isAwaited);
  return work === 'finished' || (work === 'untracked' && endsWithPayment) ? Status.COMPLETED : Status.PAID;
}
