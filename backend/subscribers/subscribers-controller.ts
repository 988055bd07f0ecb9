import type { StoreContext } from '../frame/context';
import { recordRoutes } from '../settings/record-routes';
import { subscriberBody, subscribers } from './subscribers';

export const subscriberRoutes = recordRoutes(subscribers, { body: subscriberBody, isInUse: hasTransactions });

function hasTransactions({ db, companyId }: StoreContext, subscriberId: string): boolean {
  const sql = `SELECT 1 FROM transactions WHERE company_id = ? AND body ->> 'SubscriberId' = ?`;
  return !!db.first(sql, companyId, subscriberId);
}
