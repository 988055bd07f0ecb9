import { dayjs, type Dayjs } from '@core/utilities/dates';
import { roundTo } from '@core/utilities/numbers';
import { getLastDayOfWeek } from '@core/utilities/times';
import { startOfWeek } from '@core/utilities/weeks';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { dayRange, dayRangeParams, localeOf } from '../lists/day-range';
import { stores } from '../stores/store-records';
import { loadPayments, type PaymentKey } from '../transactions/payments';

type Days = Parameters<typeof dayRange>[1];

interface PaymentRow extends PaymentKey {
  method_id: string;
  amount: number;
  tax: number;
  paid_at: string;
}

/** Tax shares are fractions of cents. Kept finer, days, weeks and months add up to the same tax. */
const TAX_DIGITS = 4;

function paymentsOf(context: StoreContext, days: Days): PaymentRow[] {
  return context.db.all(
    `SELECT id, transaction_id, method_id, amount, tax, paid_at FROM payments INDEXED BY payments_by_date
     WHERE company_id = ? AND store_id = ? AND paid_at BETWEEN ? AND ? ORDER BY paid_at`,
    context.companyId,
    context.storeId,
    ...dayRange(context, days),
  );
}

/** One row for each payment method and period. `periodOf` gives the fields that name the period of a store's day. */
function totalsBy(context: StoreContext, days: Days, periodOf: (day: Dayjs) => object) {
  const timeZone = stores.find(context, context.storeId)?.TimeZoneId ?? 'UTC';
  const isoDay = new Intl.DateTimeFormat('sv', { timeZone });
  const periods = new Map<string, object>();
  const totals = new Map<string, { Total: number; TotalTax: number }>();

  for (const { method_id, amount, tax, paid_at } of paymentsOf(context, days)) {
    const day = isoDay.format(new Date(paid_at));
    if (!periods.has(day)) periods.set(day, periodOf(dayjs(day)));
    const names = { PaymentMethodId: method_id, ...periods.get(day) };
    const key = JSON.stringify(names);
    const { Total = 0, TotalTax = 0 } = totals.get(key) ?? {};
    totals.set(key, { ...names, Total: Total + amount, TotalTax: TotalTax + tax });
  }
  return [...totals.values()].map((row) => ({
    ...row,
    Total: roundTo(row.Total, 2),
    TotalTax: roundTo(row.TotalTax, TAX_DIGITS),
  }));
}

/** Numbered so that the client finds the week's last day again. A week over New Year belongs to the old year. */
function weekOf(day: Dayjs, firstDayOfWeek: number, culture: string) {
  const start = startOfWeek(day, firstDayOfWeek);
  const endOfFirst = getLastDayOfWeek(start.year(), 1, firstDayOfWeek, localeOf(culture)?.weekStart ?? 0);
  return { Year: start.year(), Week: 1 + Math.round(start.add(7, 'day').diff(endOfFirst, 'week', true)) };
}

const weeklyParams = { ...dayRangeParams, firstDayOfWeek: z.coerce.number().int().min(0).max(6) };

export const paymentsReportRoutes = [
  route('GET PaymentsReport/GetPaymentsList', { params: dayRangeParams }, (context, days) =>
    loadPayments(context, paymentsOf(context, days)),
  ),

  // Without a zone, the day is the same wherever it is read.
  route('GET PaymentsReport/GetDailyPayments', { params: dayRangeParams }, (context, days) =>
    totalsBy(context, days, (day) => ({ Date: day.format('YYYY-MM-DDT00:00:00') })),
  ),

  route('GET PaymentsReport/GetWeeklyPayments', { params: weeklyParams }, (context, query) => {
    const culture = stores.find(context, context.storeId)?.Culture ?? 'en';
    return totalsBy(context, query, (day) => weekOf(day, query.firstDayOfWeek, culture));
  }),

  route('GET PaymentsReport/GetMonthlyPayments', { params: dayRangeParams }, (context, days) =>
    totalsBy(context, days, (day) => ({ Year: day.year(), Month: day.month() + 1 })),
  ),
];
