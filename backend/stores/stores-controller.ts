/*
 * Serves the calls that load, list, create and update stores, and the one that updates a company.
 * Bodies are stripped of fields that the caller may not set before a handler sees them.
 */
import { storesOfUser } from '../accounts/accounts';
import { accountRoute, publicRoute, route } from '../frame/route';
import { visibleStores } from '../resellers/portal-access';
import { recordBody, updateRoute } from '../settings/record-routes';
import { withoutClientFields } from '../storage/fields';
import { createEmptyStore } from './empty-store';
import { loadCompanyAndStore } from './store-load';
import { companies, stores } from './store-records';
import { withCheckedZone } from './store-zone';

/** What the service, and not the company, decides. */
const SERVICE_FIELDS = ['ResellerId', 'PrePaidTextMessageBalance', 'PrePaidRouteCalculationBalance'];

/** Presets have calls of their own, so a till that was started earlier cannot undo those of another. */
const storeBody = recordBody.transform((store) => withoutClientFields(store, ['SelectNActionPresetsJson']));

/**
 * A POST with a known `StoreId` returns the stored record unchanged, so repeating it makes no
 * second store. Its zone is checked in `createEmptyStore`, once the defaults are filled in; an
 * update checks the zone only if the body has one.
 */
export const storeRoutes = [
  publicRoute('GET Stores/IsAlive', {}, () => true),

  route('GET Stores', {}, loadCompanyAndStore),

  accountRoute('GET Stores/GetStoresList', {}, (context) => {
    const { CompanyId: companyId, UserId } = context.claims;
    if (!companyId) return null;
    // The account's context gets its company from the claims here, as the lookup is confined to
    // one company.
    const workplaces = storesOfUser({ ...context, companyId }, UserId);
    return visibleStores(context, workplaces).map(({ StoreId, CompanyId, Name }) => ({
      StoreId,
      CompanyId,
      Name,
    }));
  }),

  route(
    'POST Stores',
    { body: storeBody },
    (context, { body }) => stores.find(context, body['StoreId']) ?? createEmptyStore(context, body),
  ),

  updateRoute(stores, { body: storeBody.transform(withCheckedZone) }),

  updateRoute(companies, { body: recordBody.transform((company) => withoutClientFields(company, SERVICE_FIELDS)) }),
];
