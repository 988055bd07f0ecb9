import dayjs from 'dayjs';
import { mailFounder } from '../accounts/owner-codes';
import { handOnLogIns } from '../customer-app/customer-accounts';
import type { CompanyContext } from '../frame/context';
import { Collection } from '../storage/records';

const GRACE_HOURS = 24;

/** Apart from the company's record, which a PUT writes whole. */
const deletions = new Collection<{ DueAt: string }>({ controller: 'Deletions', key: 'DeletionId', owner: 'company' });

export function markForDeletion(context: CompanyContext): void {
  deletions.create(context, { DueAt: dayjs(context.now).add(GRACE_HOURS, 'hours').toISOString() });
}

/** Removes every row and log-in of a company whose day of grace is over, and tells whether it did. */
export function deleteCompanyIfDue(context: CompanyContext): boolean {
  if (!deletions.list(context).some(({ DueAt }) => DueAt <= context.now)) return false;
  const { db, tokens, companyId } = context;
  mailFounder(context, {
    Subject: 'Your account has been deleted',
    Copy: 'Your account has been deleted, with all its stores, customers, transactions and users.',
  });
  handOnLogIns(context);
  for (const table of db.tablesWith('company_id')) db.run(`DELETE FROM ${table} WHERE company_id = ?`, companyId);
  db.afterCommit(() => tokens.expireAll(companyId));
  return true;
}
