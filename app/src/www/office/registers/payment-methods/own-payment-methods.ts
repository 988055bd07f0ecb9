import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { Store } from '@model/store/store';

/** A store's list may also hold the methods of the company's other stores. */
export function ownPaymentMethods(store: Store | undefined): PaymentMethod[] {
  return store?.PaymentMethods.filter(({ StoreId }) => StoreId === store.StoreId) ?? [];
}
