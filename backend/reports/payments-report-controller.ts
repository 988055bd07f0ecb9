import { roundTo } from '@core/utilities/numbers';
import { sameKindIn } from '@model/payment-method/store-methods';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { dayRange, dayRangeParams, type TimeRange } from '../lists/day-range';
import { paymentMethods } from '../settings/settings-records';
import { loadPayments, type PaymentKey } from '../transactions/payments';
import { byPeriod, type Grouping, groupingOf, INTERVALS, periodParams } from './periods';

interface PaymentRow extends PaymentKey {
  method_id: string;
  amount: number;
  tax: number;
  at: string;
}

/** Tax shares are fractions of cents. Kept finer, days, weeks and months add up to the same tax. */
const TAX_DIGITS = 4;

function paymentsOf(context: StoreContext, range: TimeRange): PaymentRow[] {
  return context.db.all(
    `SELECT id, transaction_id, method_id, amount, tax, paid_at AS at FROM payments INDEXED BY payments_by_date
     WHERE company_id = ? AND store_id = ? AND paid_at BETWEEN ? AND ? ORDER BY paid_at`,
    context.companyId,
    context.storeId,
    ...range,
  );
}

/** What was taken for another store's order is booked to that one's method, and counted as the same method of this store. */
function methodsIn(context: StoreContext): Map<string, string> {
  const known = paymentMethods.list({ ...context, storeId: undefined });
  return new Map(
    known.map((method) => [method.PaymentMethodId, sameKindIn(context.storeId, method, known).PaymentMethodId]),
  );
}

/** One row for each payment method and period of the context's store. */
export function takingsByPeriod(context: StoreContext, range: TimeRange, grouping: Grouping) {
  const methods = methodsIn(context);
  return byPeriod(context, grouping, paymentsOf(context, range)).flatMap(([period, payments]) =>
    Array.from(
      Map.groupBy(payments, ({ method_id: id }) => methods.get(id) ?? id),
      ([PaymentMethodId, rows]) => ({
        PaymentMethodId,
        ...period,
        Total: roundToCents(sumOf(rows, ({ amount }) => amount)),
        TotalTax: roundTo(
          sumOf(rows, ({ tax }) => tax),
          TAX_DIGITS,
        ),
      }),
    ),
  );
}

export const paymentsReportRoutes = [
  route('GET PaymentsReport/GetPaymentsList', { params: dayRangeParams }, (context, days) =>
    loadPayments(context, paymentsOf(context, dayRange(context, days))),
  ),

  ...INTERVALS.map((interval) =>
    route(`GET PaymentsReport/Get${interval}Payments`, { params: periodParams }, (context, query) =>
      takingsByPeriod(context, dayRange(context, query), groupingOf(context, interval, query.firstDayOfWeek)),
    ),
  ),
];
