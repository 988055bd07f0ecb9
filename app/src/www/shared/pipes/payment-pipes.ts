import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { type PaymentMethod, PaymentMethodUse } from '@model/payment-method/payment-method';
import type { Transaction } from '@model/transaction/transaction';

/**
 * Loyalty methods are for listed customers who hold points; store credit for those who hold it or are owed money. What was
 * paid by either can go back the same way, whatever is left there.
 */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'showpaymentmethod' })
export class ShowPaymentMethodPipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(method: PaymentMethod | null | undefined, customer?: Contact | null, sale?: Transaction | null): boolean {
    if (!method) return false;
    const isStoreCredit = method.UsedFor === PaymentMethodUse.StoreCredit;
    if (!method.LoyaltyPointClaimRatio && !isStoreCredit) return true;
    if (!customer) return false;

    const transaction = sale ?? this.#state.currentTransaction;
    const isOwed = (transaction?.TotalDue ?? 0) < 0;
    if (isOwed && hasPaid(method, transaction)) return true;
    const loyaltyApplies =
      !!transaction && !!method.LoyaltyContactTypesList?.some((type) => type === customer.ContactType);
    if (loyaltyApplies && customer.TotalPoints) return true;
    return isStoreCredit && ((customer.InStoreCredits ?? 0) > 0 || isOwed);
  }
}

function hasPaid({ PaymentMethodId: id }: PaymentMethod, sale: Transaction | null | undefined): boolean {
  return (
    !!id && !!(sale?.returnedSale?.paidBy?.includes(id) || sale?.Payments.some((paid) => paid.PaymentMethodId === id))
  );
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'bulkinvoicefilter' })
export class BulkInvoiceFilterPipe implements PipeTransform {
  transform<T extends { IsPaid?: boolean }>(invoices: readonly T[] | null | undefined, unpaidOnly: boolean): T[] {
    return invoices?.filter((invoice) => !unpaidOnly || !invoice.IsPaid) ?? [];
  }

  getFilteredPayments<T extends { PaymentMethodId?: string }>(
    payments: readonly T[],
    methodIds: readonly string[],
  ): T[] {
    return payments.filter(({ PaymentMethodId: id }) => !!id && methodIds.includes(id));
  }
}
