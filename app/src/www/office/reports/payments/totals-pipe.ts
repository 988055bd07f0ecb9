/*
 * Finds a payment method's entry among the totals for a template, or gives zeros when there is
 * none.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import type { PaymentMethodTotal } from './payments-table';

@Pipe({ name: 'totals' })
export class TotalsPipe implements PipeTransform {
  transform(totals: readonly PaymentMethodTotal[], PaymentMethodId: string): PaymentMethodTotal {
    return totals.find((total) => total.PaymentMethodId === PaymentMethodId) ?? { PaymentMethodId, Value: 0, Tax: 0 };
  }
}
