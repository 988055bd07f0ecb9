import { TransactionType } from '@core/state/transaction-type';
import type { CompanyContext } from '../frame/context';
import type { TimeRange } from '../lists/day-range';

const SALES = `FROM sales s INDEXED BY sales_by_customer
  WHERE s.company_id = c.company_id AND s.customer_id = c.contact_id AND s.type <> ${TransactionType.Quote}`;

/** By the client's number for each: date created, last transaction, any transaction, all customers. */
export const SEARCH_KINDS = [
  'c.joined_at BETWEEN ?3 AND ?4',
  `(SELECT max(s.made_at) ${SALES}) BETWEEN ?3 AND ?4`,
  `EXISTS (SELECT 1 ${SALES} AND s.made_at BETWEEN ?3 AND ?4)`,
  '?3 <= ?4 OR TRUE',
];

const COUNTERS = `SELECT json_object(
    'TransactionsQuantity', count(*), 'TotalItemQuantity', round(total(items), 3), 'TotalItemCollected', total(collected),
    'TotalExcludingTax', total(total - tax) / 100, 'TotalTax', total(tax) / 100, 'TotalPaid', total(paid) / 100,
    'LastTransactionDateTime', max(made_at)
  ) ${SALES}`;

/** The contacts that were created in these stores, with counters over all their sales in any store. */
export function customersList({ db, companyId }: CompanyContext, storeIds: string[], kind: number, range: TimeRange) {
  return db
    .all<{ body: string; counters: string }>(
      `SELECT c.body, (${COUNTERS}) AS counters FROM contacts c
       WHERE c.company_id = ?1 AND c.store_id IN (SELECT value FROM json_each(?2)) AND NOT c.deleted
         AND (${SEARCH_KINDS[kind]})
       ORDER BY c.id`,
      companyId,
      JSON.stringify(storeIds),
      ...range,
    )
    .map(({ body, counters }) => ({ ...(JSON.parse(body) as object), ...(JSON.parse(counters) as object) }));
}
