/*
 * Reports the surcharges and discounts given in a range of days, on whole sales and on single
 * lines. The first route adds up totals for each label, and the second lists the transactions
 * behind one such row. Both build on the same two SQL conditions and on the filter from counted,
 * so a row and its list choose sales alike.
 */
import { z } from 'zod';
import { route } from '../frame/route';
import { dayRange, dayRangeParams } from '../lists/day-range';
import { selectTransactions } from '../lists/transaction-page';
import { wholeTransaction } from '../transactions/transactions';
import { counted } from './sales';

// What was entered by hand has no label, and makes a row of its own.
const ON_SALE = '(s.label_id NOT NULL OR s.surcharge <> 0)';
/**
 * A price changed by hand has no label, so a line of 6.50 sold at 5.85 is found only by the second
 * half.
 */
const ON_LINE = '(l.label_id NOT NULL OR l.own <> l.original)';
const LINES_OF_SALE =
  'l.company_id = s.company_id AND l.store_id = s.store_id AND l.made_at = s.made_at AND l.id = s.id';

/**
 * The client sends the word null for entries made by hand. It becomes the same empty string that
 * ifnull puts in place of a missing label, because in SQL a comparison with NULL is never true.
 */
const labelParams = {
  ...dayRangeParams,
  surchargeDiscountLabelId: z.string().transform((id) => (id === 'null' ? '' : id)),
  appliedToTransactionOrItem: z.stringbool(),
};

export const discountsReportRoutes = [
  route('GET SurchargeDiscounts', { params: dayRangeParams }, (context, days) => {
    const { where, values } = counted(context, dayRange(context, days), 'sold');
    // GROUP BY 1 means the first selected column, and NULL labels form one group. Each sql must
    // therefore select the label first, and hold the placeholders of where just once to fit
    // values.
    const rows = (IsTransaction: boolean, sql: string) =>
      context.db
        .all<object>(`${sql} GROUP BY 1 ORDER BY Total DESC`, ...values)
        .map((row) => ({ ...row, IsTransaction }));
    return [
      ...rows(
        true,
        `SELECT s.label_id AS SurchargeDiscountLabelId, sum(s.total - s.surcharge) / 100.0 AS OriginalTotal,
                sum(s.total) / 100.0 AS Total
         FROM sales s WHERE ${where} AND ${ON_SALE}`,
      ),
      ...rows(
        false,
        `SELECT l.label_id AS SurchargeDiscountLabelId, sum(l.original) / 100.0 AS OriginalTotal,
                sum(l.own) / 100.0 AS Total
         FROM sales s CROSS JOIN sale_lines l ON ${LINES_OF_SALE} WHERE ${where} AND ${ON_LINE}`,
      ),
    ];
  }),

  route('GET SurchargeDiscounts/GetTransactionsBySurchargeDiscount', { params: labelParams }, (context, query) => {
    const { where, values } = counted(context, dayRange(context, query), 'sold');
    // Either form adds one placeholder after those of where, so the label id must stay last in
    // values. EXISTS gives a sale with several matching lines once, where a join would repeat it.
    const hasLabel = query.appliedToTransactionOrItem
      ? `${ON_SALE} AND ifnull(s.label_id, '') = ?`
      : `EXISTS (SELECT 1 FROM sale_lines l WHERE ${LINES_OF_SALE} AND ${ON_LINE} AND ifnull(l.label_id, '') = ?)`;
    return selectTransactions(context, {
      through: 'sales s',
      where: `${where} AND ${hasLabel}`,
      values: [...values, query.surchargeDiscountLabelId],
    }).map((transaction) => wholeTransaction(context, transaction));
  }),
];
