import { TransactionType } from '@core/state/transaction-type';
import { ContactType } from '@model/contact/contact-type';
import { sumOf } from '@model/transaction/line-amounts';
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { dateTime } from '../storage/fields';
import { counted, money, typeParam } from './sales';

export const receivablesQuery = z.object({
  FromDate: dateTime,
  ToDate: dateTime,
  ExcludePaid: z.boolean().default(false),
  /** Empty for all types. */
  ContactType: typeParam,
  TransactionType: typeParam,
});

interface Receivable {
  CustomerId: string;
  transactionId: string;
  total: number;
  paid: number;
}

const BY_CUSTOMER = {
  holder: 'c.contact_id',
  accounts: 'CROSS JOIN contacts c ON c.company_id = s.company_id AND c.contact_id = s.customer_id',
};

/** The order knows the group that it was sold to. Its customer may have joined another since, or none. */
const BY_GROUP = {
  holder: `iif(c.type = ${ContactType.Group}, c.contact_id, t.group_id)`,
  accounts: `CROSS JOIN transactions t ON t.company_id = s.company_id AND t.transaction_id = s.transaction_id
             LEFT JOIN contacts c ON c.company_id = s.company_id AND c.contact_id = s.customer_id`,
};

/** What the store is owed, or its quotes when these are asked for. Each is with the contact whose account it is on: its customer, or under the type Group the group. */
export function receivablesOf(context: StoreContext, query: z.output<typeof receivablesQuery>): Receivable[] {
  const { where, values } = counted(context, [query.FromDate, query.ToDate], query.TransactionType);
  const byGroup = query.ContactType === ContactType.Group;
  const { holder, accounts } = byGroup ? BY_GROUP : BY_CUSTOMER;
  const type = byGroup ? null : query.ContactType;
  const isListed = query.TransactionType === TransactionType.Quote ? 'TRUE' : 's.is_debt';
  return context.db.all(
    `SELECT ${holder} AS CustomerId, s.transaction_id AS transactionId, s.total, s.paid
     FROM sales s ${accounts}
     WHERE ${where} AND ${isListed} AND ${holder} NOT NULL AND c.type IS ifnull(?, c.type) AND NOT (? AND s.total = s.paid)
     ORDER BY s.made_at`,
    ...values,
    type,
    Number(query.ExcludePaid),
  );
}

/** One row for each account. */
export function accountsOf(receivables: Receivable[]) {
  return Array.from(
    Map.groupBy(receivables, ({ CustomerId }) => CustomerId),
    ([CustomerId, sales]) => ({
      CustomerId,
      TransactionIds: sales.map(({ transactionId }) => transactionId),
      Total: money(sumOf(sales, ({ total }) => total)),
      TotalPaid: money(sumOf(sales, ({ paid }) => paid)),
    }),
  );
}
