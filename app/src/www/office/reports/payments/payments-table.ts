/*
 * Turns takings already grouped by period into a table with a row for each period and a total for
 * each payment method, and that table into lines of text for export. The totals also fix the
 * column order: `paymentsTable` collects the ids row by row, and `exportLines` reads the amounts
 * in that order. Totals are rounded to cents, while tax and pre-tax amounts keep up to four
 * decimals.
 */
import { getUnique } from '@core/utilities/lists';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { PeriodTakings } from '@www/counter/closing/payments-list/payments-report-service';
import type { Period } from '../periods/periods';
import { taxTotal, withoutDust } from '../periods/tax-total';

interface PaymentMethodTotal {
  PaymentMethodId: string;
  Value: number;
  Tax: number;
}

export interface PaymentsRow extends Period {
  /** By payment method id, in the order of the ids. */
  amounts: ReadonlyMap<string, number>;
  subtotal: number;
  tax: number;
  total: number;
}

interface PaymentsTable {
  dataSource: PaymentsRow[];
  /** In the order in which the methods are first met. */
  totals: PaymentMethodTotal[];
}

type PeriodPayments = Period & { rows: PeriodTakings[] };

export function paymentsTable(periods: readonly PeriodPayments[]): PaymentsTable {
  const dataSource = periods.map(periodRow);
  const takings = periods.flatMap(({ rows }) => rows);
  const totals = getUnique(dataSource.flatMap(({ amounts }) => [...amounts.keys()])).map((PaymentMethodId) => {
    // Goes back to the takings, because the rows keep no tax by method.
    const { total, tax } = sums(takings.filter((row) => row.PaymentMethodId === PaymentMethodId));
    return { PaymentMethodId, Value: total, Tax: tax };
  });
  return { dataSource, totals };
}

/** The header and one line for each period; no totals. */
export function exportLines(table: PaymentsTable, periodTitle: string, nameOfMethod: (id: string) => string) {
  const paymentMethodIds = table.totals.map(({ PaymentMethodId }) => PaymentMethodId);
  // A method without takings in a period has no entry in `amounts`; the 0 keeps the columns
  // aligned.
  return [
    [periodTitle, ...paymentMethodIds.map(nameOfMethod), 'Pre-tax', 'Tax', 'Total'],
    ...table.dataSource.map(({ name, amounts, subtotal, tax, total }) =>
      [name, ...paymentMethodIds.map((id) => amounts.get(id) ?? 0), subtotal, tax, total].map(String),
    ),
  ];
}

function periodRow({ rows, ...period }: PeriodPayments): PaymentsRow {
  const { total, tax } = sums(rows);
  const byId = rows.toSorted((a, b) => a.PaymentMethodId.localeCompare(b.PaymentMethodId, 'en'));
  // A Map keeps the order of insertion, hence the sort before it. It holds one amount for each id,
  // so this counts on one row per method in a period.
  const amounts = new Map(byId.map(({ PaymentMethodId, Total }) => [PaymentMethodId, Total]));
  // A total of 17.82 with a tax of 1.782 leaves 16.038; the rounding removes what floating-point
  // subtraction may add.
  return { ...period, amounts, subtotal: withoutDust(total - tax), tax, total };
}

function sums(rows: PeriodTakings[]) {
  return {
    total: roundToCents(sumOf(rows, ({ Total }) => Total)),
    tax: taxTotal(rows),
  };
}
