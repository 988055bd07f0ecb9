import { getUnique } from '@core/utilities/lists';
import { filled } from '@model/entity';
import { ClosurePaymentGroup } from '@model/register/closure-payment-group';
import { sumOf } from '@model/transaction/line-amounts';
import type { Count } from '../closure-rows/closure-rows';

interface Method {
  PaymentMethodId: string;
  Breakup?: string | null;
}

/**
 * One uncounted row for each distinct method of the register. A method that the store lost needs payments to get one, and
 * so does one that it never had.
 */
export function periodRows(
  registerMethods: readonly { PaymentMethodId: string; CashFloat: number }[],
  storeMethods: readonly Method[],
  payments: readonly { PaymentMethodId: string; Amount: number }[],
): ClosurePaymentGroup[] {
  const idsOf = (rows: readonly { PaymentMethodId: string }[]) => rows.map(({ PaymentMethodId: id }) => id);
  const known = idsOf(storeMethods);
  const unknown = idsOf(payments).filter((id) => !known.includes(id));
  return getUnique([...idsOf(registerMethods), ...unknown]).flatMap((paymentMethodId) => {
    const isOfMethod = (row: { PaymentMethodId: string }) => row.PaymentMethodId === paymentMethodId;
    const method = storeMethods.find(isOfMethod);
    const taken = payments.filter(isOfMethod);
    if (!method && taken.length === 0) return [];

    return filled(new ClosurePaymentGroup(), {
      paymentMethodId,
      recorded: taken.length > 0 ? sumOf(taken, ({ Amount }) => Amount) : '0',
      cashFloat: registerMethods.find(isOfMethod)?.CashFloat ?? 0,
      breakup: method?.Breakup,
    });
  });
}

/** The rows with what was entered for their methods. What was recorded is never taken over. */
export function withCounts(rows: readonly ClosurePaymentGroup[], counts: readonly Count[]): ClosurePaymentGroup[] {
  return rows.map((row) => {
    const count = counts.find(({ paymentMethodId }) => paymentMethodId === row.paymentMethodId);
    return count ? Object.assign(new ClosurePaymentGroup(), row, count, { recorded: row.recorded }) : row;
  });
}

/** The counts with what was just entered for one method. What nobody has entered, such as a float, goes by the settings. */
export function withCount(counts: readonly Count[], entered: Count): Count[] {
  const ofMethod = ({ paymentMethodId }: Count) => paymentMethodId === entered.paymentMethodId;
  return [...counts.filter((count) => !ofMethod(count)), { ...counts.find(ofMethod), ...entered }];
}
