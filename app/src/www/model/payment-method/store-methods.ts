import type { Payment } from '../transaction/payment';
import type { PaymentMethod } from './payment-method';

type Kind = Pick<PaymentMethod, 'StoreId' | 'Name' | 'UsedFor'>;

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
export function sameKindIn<Method extends Kind>(
  storeId: string | undefined,
  method: Method,
  known: Method[] = [],
): Method {
  const nameOf = ({ Name }: Kind) => Name.trim().toLowerCase();
  const isSameKind = (other: Kind) => other.UsedFor === method.UsedFor && nameOf(other) === nameOf(method);
  if (!storeId || method.StoreId === storeId) return method;
  return known.find((other) => other.StoreId === storeId && isSameKind(other)) ?? method;
}

/** The method whose row a payment is counted in. What was taken for another store's order lies in the same till. */
export function countedMethod({ PaymentMethodId: id, PaymentMethod: method }: Payment, store?: MethodList): string {
  return (method && sameKindIn(store?.StoreId, method, store?.PaymentMethods).PaymentMethodId) ?? id ?? '';
}
