/*
 * Adds an inactive staff member and two API keys to the demo store. The login account and the
 * staff record are created separately and belong together through one shared id and the same mail
 * address.
 */
import { randomUUID } from 'node:crypto';
import { API_SCOPES } from '@model/access/api-scopes';
import { createAccount } from '../accounts/accounts';
import { apiKeys, issueApiKey } from '../accounts/api-keys';
import type { StoreContext } from '../frame/context';
import { users } from '../stores/store-records';

/** What the account pages show beyond the working staff: somebody who has left, and a live and a revoked API key. */
export function addAdministration(context: StoreContext, mailDomain: string): void {
  const [userId, userName] = [randomUUID(), `tom@${mailDomain}`];
  createAccount(context, { userId, userName, companyId: context.companyId, passwordHash: null, setupUrlId: null });
  users.create(context, {
    UserId: userId,
    DisplayName: 'Tom Becker',
    FirstName: 'Tom',
    LastName: 'Becker',
    Email: userName,
    JobTitle: 'Presser',
    IsActive: false,
    HourlyRate: 27,
    ProductionCapacity: 100,
    TransactionsCommissionRate: 0,
    ProcessesCommissionRate: 0,
  });

  // Both keys get every scope and no expiry, so that apart from the name only the revocation tells
  // them apart.
  const key = { StoreId: context.storeId, Scopes: API_SCOPES.map((scope) => scope.key), ExpiresAt: null };
  issueApiKey(context, 'VD', { ...key, Name: 'Bookkeeping' });
  // A key is always issued live here, so the second is revoked afterwards through the record that
  // comes back.
  const { record } = issueApiKey(context, 'VD', { ...key, Name: 'Old web site' });
  apiKeys.update(context, record, { RevokedAtUtc: context.now });
}
