import type { TransactionType } from '@core/state/transaction-type';
import type { Currency } from '@core/utilities/money';
import { UNKNOWN_METHOD } from '@model/pipes/payment-method-id-to-name-pipe';
import type { Store } from '@model/store/store';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Days } from '../../frame/report-range';
import { groupByPeriod, type Grouping, PERIOD_TITLES, type PeriodFields, ReportInterval } from '../../periods/periods';
import { taxTotal, withoutDust } from '../../periods/tax-total';

/** A reply's row: one store's sales of a period, or what one of its payment methods took. */
interface PeriodRecord {
  StoreId: string;
  Total: number;
  TotalTax: number;
  PaymentMethodId?: string;
  Transactions?: number;
  AverageProcessed?: number;
  Duration?: number;
  PiecesQuantity?: number;
  ItemQuantity?: number;
  SubItemQuantity?: number;
  Collected?: number;
  Supply?: number;
  Due?: number;
  Subtotal?: number;
}

export interface PeriodsReply {
  list: (PeriodRecord & PeriodFields)[];
  paymentMethods?: { PaymentMethodId: string; Name: string }[];
}

const SUMMED = [
  'qty',
  'duration',
  'piecesQuantity',
  'itemQuantity',
  'subItemQuantity',
  'collected',
  'supply',
  'due',
  'subtotal',
  'tax',
  'total',
] as const;

export type Figure = (typeof SUMMED)[number] | 'averageProcessed';

/** A period of one store, or in the summary a whole store. */
export interface FigureRow extends Record<Figure, number> {
  name: string;
  store: Pick<Store, 'StoreId' | 'Name'> & Currency;
  /** What each payment method took, by its id. */
  methods?: Map<string | undefined, number>;
}

interface LoadedFor {
  kind: 'Transactions' | 'Payments';
  seriesName: string;
  days: Days;
  transactionType: TransactionType;
}

export interface StoreSeries extends LoadedFor {
  store: FigureRow['store'];
  xAxisLabel: string;
  dataSource: FigureRow[];
  /** In the order in which the store's periods first use them. */
  paymentMethods: { id: string; name: string }[];
}

const LONGEST_SPANS = {
  [ReportInterval.Daily]: [100, 'days'],
  [ReportInterval.Weekly]: [26, 'weeks'],
  [ReportInterval.Monthly]: [24, 'months'],
} as const;

export function spanRefusal({ from, to }: Days, interval: ReportInterval): string | undefined {
  const [most, unit] = LONGEST_SPANS[interval];
  return to.diff(from, unit) > most ? `"To date" must be within ${most} ${unit} of "From date"` : undefined;
}

/** One series for each of the stores that has rows, in their order. */
export function storeSeries(
  { list, paymentMethods = [] }: PeriodsReply,
  stores: readonly FigureRow['store'][],
  grouping: Grouping,
  loadedFor: LoadedFor,
): StoreSeries[] {
  const pmidtoname = (id: string) => paymentMethods.find(({ PaymentMethodId }) => PaymentMethodId === id)?.Name;
  const byStore = Map.groupBy(list, ({ StoreId }) => StoreId);
  return stores.flatMap((store) => {
    const periods = groupByPeriod(byStore.get(store.StoreId) ?? [], grouping);
    if (!periods.length) return [];
    const methodIds = new Set(periods.flatMap(({ rows }) => rows.flatMap((row) => row.PaymentMethodId ?? [])));
    return {
      ...loadedFor,
      store,
      xAxisLabel: PERIOD_TITLES[grouping.interval],
      dataSource: periods.map(({ name, rows }) => ({ name, store, ...figuresOf(rows) })),
      paymentMethods: Array.from(methodIds, (id) => ({ id, name: pmidtoname(id) ?? UNKNOWN_METHOD })),
    };
  });
}

/** A period has one record of sales, or one for each payment method. */
function figuresOf(records: PeriodRecord[]) {
  const count = (field: keyof PeriodRecord) => sumOf(records, (record) => Number(record[field] ?? 0));
  const money = (field: keyof PeriodRecord) => roundToCents(count(field));
  const [total, tax] = [money('Total'), taxTotal(records)];
  return {
    qty: count('Transactions'),
    averageProcessed: count('AverageProcessed'),
    duration: count('Duration'),
    piecesQuantity: count('PiecesQuantity'),
    itemQuantity: count('ItemQuantity'),
    subItemQuantity: count('SubItemQuantity'),
    collected: count('Collected'),
    supply: money('Supply'),
    due: money('Due'),
    subtotal: records[0].Subtotal === undefined ? withoutDust(total - tax) : money('Subtotal'),
    tax,
    total,
    methods: new Map(records.map(({ PaymentMethodId, Total }) => [PaymentMethodId, roundToCents(Total)])),
  };
}

/** Sums, but for the share processed: that is the plain mean, in which every row weighs the same. */
export function calctotals(rows: readonly FigureRow[]): Record<Figure, number> {
  const sum = (figure: Figure) => sumOf(rows, (row) => row[figure]);
  const sums = Object.fromEntries(SUMMED.map((figure) => [figure, sum(figure)])) as Record<Figure, number>;
  return { ...sums, averageProcessed: rows.length && sum('averageProcessed') / rows.length };
}

export function storeTotals(series: readonly StoreSeries[]): FigureRow[] {
  return series.map(({ store, dataSource }) => ({ name: store.Name, store, ...calctotals(dataSource) }));
}
