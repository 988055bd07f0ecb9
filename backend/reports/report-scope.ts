import type { Caller } from '../frame/callers';
import type { Context, StoreContext } from '../frame/context';
import { routeFor } from '../frame/route';
import { allowedStores, portalUser, visibleStores } from '../resellers/portal-access';
import { stores } from '../stores/store-records';

/** For the reports that span stores, which the reseller portal opens too. Its handler goes through `reportScope`. */
export const reportRoute = routeFor('staff', 'reseller');

/**
 * The one check of those reports: the stores, of those asked for or else of all, that the caller may read. `reader` is
 * the store in whose culture the caller writes dates and numbers weeks; in the portal, the first that it has listed.
 */
export function reportScope(
  caller: Context & Caller<'staff' | 'reseller'>,
  storeIds?: string[],
): { reader: StoreContext; reported: StoreContext[] } {
  const rows =
    caller.caller === 'staff'
      ? visibleStores(caller, stores.list(caller))
      : allowedStores(caller, portalUser(caller, 'canAccessReports'));
  const nowhere = { ...caller, companyId: '', storeId: '', userId: caller.claims.UserId };
  const readable = rows.map(({ CompanyId, StoreId }) => ({ ...nowhere, companyId: CompanyId, storeId: StoreId }));
  return {
    reader: caller.caller === 'staff' ? caller : (readable.at(0) ?? nowhere),
    reported: storeIds
      ? [...new Set(storeIds)].flatMap((id) => readable.filter(({ storeId }) => storeId === id))
      : readable,
  };
}
