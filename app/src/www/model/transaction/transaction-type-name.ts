/*
 * Gives a transaction type's display name, or an empty string for a value outside the enum.
 */
import { TransactionType } from '@core/state/transaction-type';

const DELIVERY_NAMES: Partial<Record<TransactionType, { one: string; many: string }>> = {
  [TransactionType.PickupDelivery]: { one: 'Pickup & Delivery', many: 'Pickup & Deliveries' },
  [TransactionType.DropDelivery]: { one: 'Drop & Delivery', many: 'Drop & Deliveries' },
};

export function transactionTypeName(type: TransactionType, { plural = false } = {}): string {
  if (!(type in TransactionType)) return '';
  // Types without an entry use their enum key, plus an s for many.
  const { one, many } = DELIVERY_NAMES[type] ?? { one: TransactionType[type], many: `${TransactionType[type]}s` };
  return plural ? many : one;
}
