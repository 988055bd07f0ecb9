import type { CompanyContext } from '../frame/context';

const SALES = `company_id = ?1 AND customer_id = ?2 AND state = 'sale'`;

/** Nobody has agreed yet to what was asked for online. */
const IS_AGREED = `completed OR body ->> 'Confirmed' IS NOT 0`;

export const SALES_FIGURES = `round(total(total), 2) AS TotalIncludingTax, round(total(owed), 2) AS OutstandingBalance,
  total(owed > 0) AS UnpaidCount, total(uncollected) AS UncollectedItems`;

/** What a customer has bought, owes and has yet to collect, over all the company's stores. */
export function customerSummary({ db, companyId }: CompanyContext, contactId: string) {
  const totals = db.first<Record<string, unknown>>(
    `SELECT count(*) AS Count,
            ${SALES_FIGURES},
            min(made_at) FILTER (WHERE ${IS_AGREED}) AS FirstTransactionDate
     FROM transactions WHERE ${SALES}`,
    companyId,
    contactId,
  );
  // UNION counts a label once for each sale, however many lines carry it.
  const labels = db.all<{ label: string; uses: number }>(
    `WITH sales AS MATERIALIZED (SELECT transaction_id, label_id FROM transactions WHERE ${SALES})
     SELECT label_id AS label, count(*) AS uses FROM (
       SELECT transaction_id, label_id FROM sales
       UNION
       SELECT line.transaction_id, line.label_id FROM sales
       CROSS JOIN transaction_lines line ON line.company_id = ?1 AND line.transaction_id = sales.transaction_id
     ) WHERE label_id NOT NULL GROUP BY label_id`,
    companyId,
    contactId,
  );
  return {
    ...totals,
    UsedSurchargeDiscountLabelCounts: Object.fromEntries(labels.map(({ label, uses }) => [label, uses])),
  };
}
