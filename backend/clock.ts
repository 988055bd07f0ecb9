import { refundUnclaimedPrepayments } from './customer-app/booking-charges';
import { contextOf, type Services, type StoreContext } from './frame/context';
import { publicRoute } from './frame/route';
import { sendDueMessages } from './messaging/outbox';
import { deleteCompanyIfDue } from './stores/delete-company';
import { stores, users } from './stores/store-records';
import { billDueSubscribers } from './subscribers/billing';

const TICK_MS = 30_000;

/** What the service does for a store by itself, up to `context.now`. */
export function doDueWork(context: StoreContext): void {
  if (deleteCompanyIfDue(context)) return;
  sendDueMessages(context);
  refundUnclaimedPrepayments(context);
  billDueSubscribers(context);
}

/** Each store has a transaction of its own, so that one that fails holds no other back. Gives the failures. */
function doDueWorkEverywhere(services: Services): unknown[] {
  const failures: unknown[] = [];
  const sql = 'SELECT company_id AS companyId, key AS storeId FROM records WHERE kind = ?';
  for (const store of services.db.all<{ companyId: string; storeId: string }>(sql, stores.controller)) {
    const context = { ...contextOf(services), ...store };
    try {
      services.db.transaction(() => doDueWork({ ...context, userId: users.list(context).at(0)?.UserId ?? '' }));
    } catch (error) {
      failures.push(error);
    }
  }
  return failures;
}

/** Does the due work from time to time, until the result is called. */
export function startClock(services: Services, report: (error: unknown) => void): () => void {
  const timer = setInterval(() => doDueWorkEverywhere(services).forEach(report), TICK_MS);
  return () => clearInterval(timer);
}

/** Anyone may bring the next tick forward. What fails is tried again, and reported, by that tick. */
export const clockRoutes = [
  publicRoute('GET Recurrings', {}, (context) => context.db.afterCommit(() => doDueWorkEverywhere(context))),
];
