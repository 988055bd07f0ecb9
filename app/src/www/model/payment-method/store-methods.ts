import type { Payment } from '../transaction/payment';
import type { PaymentMethod } from './payment-method';

interface MethodList {
  StoreId: string;
  PaymentMethods: PaymentMethod[];
}

/** A store's list may also hold the methods of the company's other stores. */
export function ownPaymentMethods(store: MethodList | undefined): PaymentMethod[] {
  return store?.PaymentMethods.filter(({ StoreId }) => StoreId === store.StoreId) ?? [];
}

/**
 * The method of the same kind in another store, since a store's books know only its own methods. Stores call them by the
 * same names; where one has no such method, it stays the given one.
 */
export function sameKindIn(
  storeId: string | undefined,
  method: PaymentMethod,
  known: PaymentMethod[] = [],
): PaymentMethod {
  const nameOf = ({ Name }: PaymentMethod) => Name.trim().toLowerCase();
  const isSameKind = (other: PaymentMethod) => other.UsedFor === method.UsedFor && nameOf(other) === nameOf(method);
  if (!storeId || method.StoreId === storeId) return method;
  return known.find((other) => other.StoreId === storeId && isSameKind(other)) ?? method;
}

/** The method whose row a payment is counted in. What was taken for another store's order lies in the same till. */
export function countedMethod({ PaymentMethodId: id, PaymentMethod: method }: Payment, store?: MethodList): string {
  return (method && sameKindIn(store?.StoreId, method, store?.PaymentMethods).PaymentMethodId) ?? id ?? '';
}
