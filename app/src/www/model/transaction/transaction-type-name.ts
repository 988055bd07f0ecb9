import { TransactionType } from '@core/state/transaction-type';

const DELIVERY_PREFIXES: Partial<Record<TransactionType, string>> = {
  [TransactionType.PickupDelivery]: 'Pickup',
  [TransactionType.DropDelivery]: 'Drop',
};

export function transactionTypeName(type: TransactionType, { plural = false } = {}): string {
  const prefix = DELIVERY_PREFIXES[type];
  if (prefix) return `${prefix} & ${plural ? 'Deliveries' : 'Delivery'}`;
  return type in TransactionType ? TransactionType[type] + (plural ? 's' : '') : '';
}
