/*
 * Filters payments by method and sorts them by date or customer. As a pure pipe it runs again only
 * when it gets another array or filter object, so changing either in place has no effect.
 */
import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import type { Payment } from '@model/transaction/payment';

export interface PaymentsFilter {
  /** Until some are chosen all count, also one that the store does not know. */
  selectedPaymentMethods?: readonly string[];
  sortBy: 'PaymentDate' | 'CustomerName';
}

/**
 * Payments without a customer name compare as empty text and so come together.
 */
const customerOf = (payment: Payment) => payment.Transaction?.Customer?.DisplayName ?? '';

const ORDERS: Record<PaymentsFilter['sortBy'], (a: Payment, b: Payment) => number> = {
  PaymentDate: (a, b) => a.PaymentDateTime.valueOf() - b.PaymentDateTime.valueOf(),
  CustomerName: (a, b) => customerOf(a).localeCompare(customerOf(b)),
};

@Injectable()
@Pipe({ name: 'paymentsfiltersort' })
export class PaymentsFilterSortPipe implements PipeTransform {
  transform(payments: readonly Payment[], { selectedPaymentMethods, sortBy }: PaymentsFilter): Payment[] {
    // Filtering makes a new array, so the sort leaves the caller's order alone. An empty selection
    // lets nothing through, unlike a missing one.
    return payments
      .filter(({ PaymentMethodId = '' }) => selectedPaymentMethods?.includes(PaymentMethodId) ?? true)
      .sort(ORDERS[sortBy]);
  }
}
