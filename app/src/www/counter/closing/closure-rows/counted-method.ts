import { sameKindIn } from '@model/payment-method/store-methods';
import type { Store } from '@model/store/store';
import type { Payment } from '@model/transaction/payment';

/** The method whose row a payment is counted in. What was taken for another store's order lies in the same till. */
export function countedMethod({ PaymentMethodId: id, PaymentMethod: method }: Payment, store?: Store): string {
  return (method && sameKindIn(store?.StoreId, method, store?.PaymentMethods).PaymentMethodId) ?? id ?? '';
}
