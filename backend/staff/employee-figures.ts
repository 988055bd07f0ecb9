import {
  lineTotalIncludingTax,
  numeric,
  originalLineValue,
  roundToCents,
  sumOf,
  withExclusiveTaxes,
} from '@model/transaction/line-amounts';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { type Sale, type SaleLine, spreadOf } from '@model/transaction/totals';
import type { CompanyContext } from '../frame/context';
import type { TimeRange } from '../lists/day-range';
import { keyOrNull, optionalDateTime } from '../storage/fields';
import type { Line, StoredTransaction } from '../transactions/transaction-schema';
import { stateOf } from '../transactions/transaction-state';

/** What an employee is credited with: a sale that they made, or their share of the work on one unit. */
export type Output = 'Transactions' | 'Processes';

export interface Figures {
  Total: number;
  TotalBeforeSurchargeDiscount: number;
  Duration: number;
}

function originalTotal(line: SaleLine): number {
  return withExclusiveTaxes(
    originalLineValue({ ...line, OriginalPrice: numeric(line.OriginalPrice) || line.Price }),
    line,
  );
}

/** Every step of work on a sale. The prices, which include tax, and the minutes are those of one whole unit. */
export function workOn(transaction: StoredTransaction) {
  const spread = spreadOf(transaction);
  const lines = transaction.TransactionDetails.filter(({ Quantity }) => Quantity > 0) as (Line & SaleLine)[];
  return lines.flatMap((line) =>
    line.Processes.map((process) => ({
      line,
      userId: keyOrNull(process['ProcessedByUserId']),
      // Outsourced work counts where it was done.
      storeId: keyOrNull(process['StoreId']) ?? transaction.StoreId,
      labelId: keyOrNull(process['ProcessLabelId']),
      ItemPrice: lineTotalIncludingTax(line, spread) / line.Quantity,
      OriginalPrice: originalTotal(line) / line.Quantity,
      Duration: numeric(line.TurnaroundTimeMinutes),
      PercentageProcessed: numeric(process['PercentageProcessed'] as number),
      DateTimeProcessed:
        optionalDateTime.safeParse(process['DateTimeProcessed']).data ?? transaction.TransactionDateTime,
    })),
  );
}

const { PARKED, BOOKED, CONFIRMED, ONACCOUNT, EDITED } = TransactionStatusCode;
const PLANNED = [PARKED, BOOKED, CONFIRMED, ONACCOUNT, EDITED];

/** The conversion of a booking dates it anew. It counts from when it became more than a plan, so that no commission is paid twice. */
function soldAt({ TransactionDateTime, TransactionStatuses: rows }: StoredTransaction): string | null {
  if (!rows.some(({ Status }) => Status === BOOKED)) return TransactionDateTime;
  const since = rows.filter(({ Status }) => !PLANNED.includes(Status)).flatMap((row) => row.StatusDateTime ?? []);
  return since.sort().at(0) ?? null;
}

/** Every employee report adds up these rows, so that all of them agree. */
export function indexEmployeeFigures({ db, companyId }: CompanyContext, transaction: StoredTransaction): void {
  if (stateOf(transaction) !== 'sale') return;
  const sale = {
    output: 'Transactions',
    user_id: keyOrNull(transaction['InsertedBy']),
    at: soldAt(transaction),
    total: roundToCents(transaction.Calc_TotalCalculatedIncludingTax),
    original: roundToCents(sumOf((transaction as Sale).TransactionDetails, originalTotal)),
    minutes: numeric(transaction['Calc_TotalTurnaroundMinutes'] as number),
  };
  const work = workOn(transaction).map((step) => ({
    output: 'Processes',
    user_id: step.userId,
    store_id: step.storeId,
    at: step.DateTimeProcessed,
    total: (step.ItemPrice * step.PercentageProcessed) / 100,
    original: (step.OriginalPrice * step.PercentageProcessed) / 100,
    minutes: (step.Duration * step.PercentageProcessed) / 100,
  }));
  const owners = { company_id: companyId, transaction_id: transaction.TransactionId, store_id: transaction.StoreId };
  [sale, ...work].forEach((row, position) => {
    if (row.user_id && row.at) db.put('employee_figures', { ...owners, position, ...row });
  });
}

/** Shares are fractions of cents and minutes. Rounded this finely, a sum of whole minutes stays whole. */
const SUMS = `round(sum(total), 6) AS Total, round(sum(original), 6) AS TotalBeforeSurchargeDiscount,
  round(sum(minutes), 6) AS Duration`;
const WITHIN = `FROM employee_figures INDEXED BY employee_figures_by_date
  WHERE company_id = ? AND output = ? AND store_id IN (SELECT value FROM json_each(?)) AND at BETWEEN ? AND ?`;

export interface Selection {
  storeIds: string[];
  range: TimeRange;
}

const valuesOf = ({ companyId }: CompanyContext, output: Output, { storeIds, range }: Selection) => [
  companyId,
  output,
  JSON.stringify(storeIds),
  ...range,
];

/** One row for each user, across the stores. */
export function figuresByUser(context: CompanyContext, output: Output, selection: Selection) {
  const sql = `SELECT user_id AS UserId, ${SUMS} ${WITHIN} GROUP BY user_id ORDER BY Total DESC`;
  return context.db.all<Figures & { UserId: string }>(sql, ...valuesOf(context, output, selection));
}

export function figuresOfUser(context: CompanyContext, output: Output, selection: Selection, userId: string) {
  const sql = `SELECT at, ${SUMS} ${WITHIN} AND user_id = ? GROUP BY at`;
  return context.db.all<Figures & { at: string }>(sql, ...valuesOf(context, output, selection), userId);
}

export function salesWorkedOn(context: CompanyContext, selection: Selection, userId: string): StoredTransaction[] {
  const sql = `SELECT body FROM transactions
    WHERE company_id = ? AND transaction_id IN (SELECT transaction_id ${WITHIN} AND user_id = ?)`;
  return context.db.bodies(sql, context.companyId, ...valuesOf(context, 'Processes', selection), userId);
}
