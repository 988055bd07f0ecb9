import { getUnique } from '@core/utilities/lists';
import { sumOf } from '@model/transaction/line-amounts';
import type { Period, PeriodGroup } from './periods';

export interface PaymentMethodTotal {
  PaymentMethodId: string;
  Value: number;
  Tax: number;
}

interface PeriodRow extends Period {
  /** By payment method id. */
  amounts: Partial<Record<string, number>>;
  subtotal: number;
  tax: number;
  total: number;
}

export interface PaymentsTable {
  dataSource: PeriodRow[];
  /** In the order in which the methods are first met. */
  paymentMethodIds: string[];
  totals: PaymentMethodTotal[];
  total: number;
  tax: number;
}

export function paymentsTable(groups: readonly PeriodGroup[]): PaymentsTable {
  const entries = groups.flatMap(({ series }) => series);
  const paymentMethodIds = getUnique(entries.map((entry) => entry.paymentMethodId));
  const totals = paymentMethodIds.map((PaymentMethodId) => {
    const { total, tax } = sums(entries.filter((entry) => entry.paymentMethodId === PaymentMethodId));
    return { PaymentMethodId, Value: total, Tax: tax };
  });
  return { dataSource: groups.map(periodRow), paymentMethodIds, totals, ...sums(entries) };
}

/** The header and one line for each period; no totals. */
export function exportLines(table: PaymentsTable, periodTitle: string, nameOfMethod: (id: string) => string) {
  const { dataSource, paymentMethodIds } = table;
  return [
    [periodTitle, ...paymentMethodIds.map(nameOfMethod), 'Pre-tax', 'Tax', 'Total'],
    ...dataSource.map(({ name, amounts, subtotal, tax, total }) =>
      [name, ...paymentMethodIds.map((id) => amounts[id] ?? 0), subtotal, tax, total].map(String),
    ),
  ];
}

function periodRow({ series, ...period }: PeriodGroup): PeriodRow {
  const { total, tax } = sums(series);
  const amounts = Object.fromEntries(series.map(({ paymentMethodId, value }) => [paymentMethodId, value]));
  return { ...period, amounts, subtotal: total - tax, tax, total };
}

function sums(entries: PeriodGroup['series']) {
  return { total: sumOf(entries, ({ value }) => value), tax: sumOf(entries, ({ totalTax }) => totalTax) };
}
