/*
 * Turns a stored transaction into one row of `sales` and its rows of `sale_lines`, with amounts in
 * whole cents. Both tables share the keys of company, store, time and id, by which a removal finds
 * the lines of a sale. The total of the sale is rounded first and the lines are then fitted to it,
 * which keeps sums by item or category equal to sums by sale.
 */
import { countsAsOwed } from '@model/transaction/debts';
import {
  linePercentage,
  lineTotalIncludingTax,
  originalLineValue,
  roundToCents,
  sumOf,
  unitsSold,
  withExclusiveTaxes,
} from '@model/transaction/line-amounts';
import { turnaroundMinutes } from '@model/transaction/progress';
import { type Sale, type SaleLine, spreadOf } from '@model/transaction/totals';
import type { CompanyContext } from '../frame/context';
import { keyOrNull } from '../storage/fields';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { isReported } from '../transactions/transaction-state';

/**
 * The second rounding clears what the multiplication brings in: 1.15 * 100 is 114.99999999999999,
 * and has to be stored as 115.
 */
const inCents = (amount: unknown) => Math.round(roundToCents(Number(amount)) * 100);

/**
 * Keeps in step the two tables that the reports add up. Only sales and quotes are in them, each rounded to cents
 * once and then shared over its lines, so that every report comes to the same total.
 */
export function writeReportRows(context: CompanyContext, transaction: StoredTransaction): void {
  // Comes before the check below, so that a transaction which is no longer reported loses the rows
  // it had.
  removeReportRows(context, transaction);
  if (!isReported(transaction)) return;

  const keys = {
    company_id: context.companyId,
    store_id: transaction.StoreId,
    made_at: transaction.TransactionDateTime,
    id: transaction.Id,
    type: transaction.TransactionType,
    transaction_id: transaction.TransactionId,
  };
  const total = inCents(transaction.Calc_TotalCalculatedIncludingTax);
  // A figure that is absent or not a number counts as 0, so that it can't spoil a sum.
  const figure = (name: string) => Number(transaction[name]) || 0;
  context.db.put('sales', {
    ...keys,
    customer_id: transaction.CustomerId,
    label_id: keyOrNull(transaction['SurchargeDiscountLabelId']),
    total,
    tax: inCents(transaction['Calc_TotalCalculatedTax']),
    paid: total - inCents(transaction.Calc_TotalDue),
    is_debt: Number(countsAsOwed(transaction)),
    surcharge: inCents(transaction['Calc_TransactionSurchargeDiscount']),
    items: figure('Calc_TotalItemQuantity'),
    collected: figure('Calc_TotalItemCollected'),
    sub_items: figure('Calc_SubItemQuantity'),
    pieces: figure('Calc_TotalPiecesQuantity'),
    minutes: figure('Calc_TotalTurnaroundMinutes'),
    processed: figure('Calc_AveragePercentProcessed'),
    supply: inCents(figure('Calc_TotalSupplyPrice')),
  });
  lineRows(transaction, total).forEach((line, position) =>
    context.db.put('sale_lines', { ...keys, position, ...line }),
  );
}

export function removeReportRows({ db, companyId }: CompanyContext, { TransactionId }: StoredTransaction): void {
  // The store and the time are taken from the deleted row, not from the transaction: these may
  // have changed since, while the old lines are still filed under the old ones.
  const keys = db.first<{ store_id: string; made_at: string; id: number }>(
    'DELETE FROM sales WHERE company_id = ? AND transaction_id = ? RETURNING store_id, made_at, id',
    companyId,
    TransactionId,
  );
  if (!keys) return;
  const sql = 'DELETE FROM sale_lines WHERE company_id = ? AND store_id = ? AND made_at = ? AND id = ?';
  db.run(sql, companyId, keys.store_id, keys.made_at, keys.id);
}

type Line = SaleLine & { ItemId?: string; SurchargeDiscountLabelId?: string };

function lineRows(sale: Sale, total: number) {
  // An amount without any line still has to be counted somewhere.
  const lines: readonly Line[] = sale.TransactionDetails.length || !total ? sale.TransactionDetails : [{}];
  const spread = spreadOf(sale);
  const exact = lines.map((line) => lineTotalIncludingTax(line, spread));
  const shares = shareOut(total, exact);
  return lines.map((line, index) => {
    // Leaves out the spread of the sale, which `total` includes.
    const own = inCents(lineTotalIncludingTax(line));
    const label_id = keyOrNull(line.SurchargeDiscountLabelId);
    const isAdjusted = !!label_id || linePercentage(line) !== 0;
    return {
      item_id: keyOrNull(line.ItemId),
      category_id: keyOrNull(line.CategoryId),
      label_id,
      quantity: unitsSold(line),
      minutes: turnaroundMinutes(line),
      original: isAdjusted && line.OriginalPrice ? inCents(withExclusiveTaxes(originalLineValue(line), line)) : own,
      own,
      total: shares[index],
    };
  });
}

/** The amounts in cents, with what rounding leaves over on the largest, so that they add up to the total. */
function shareOut(total: number, amounts: number[]): number[] {
  const shares = amounts.map(inCents);
  const sizes = shares.map(Math.abs);
  // Three amounts of 3.333 with a total of 1000 give shares of 333, and the first becomes 334.
  // Sizes are absolute, so a large negative amount can take the rest too; on a tie the first does.
  // A single line gets the whole total.
  const largest = sizes.indexOf(Math.max(...sizes));
  return shares.map((share, index) => (index === largest ? share + total - sumOf(shares, Number) : share));
}
