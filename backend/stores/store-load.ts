import { itemsOfStore } from '../catalogue/items';
import { findContact } from '../contacts/contacts';
import type { CompanyContext, StoreContext } from '../frame/context';
import { PAYMENT_PROCESSORS } from '../settings/payment-processors';
import { extraFields, paymentMethods, STORE_SETTINGS } from '../settings/settings-records';
import { atVendor } from '../vendor/vendor-store';
import { companyOf, roles, stores, storeUsers, users } from './store-records';

/** Everything that the counter needs to start, in one reply. */
export function loadCompanyAndStore(context: StoreContext) {
  const store = stores.find(context, context.storeId);
  if (!store) return null;

  const settings = STORE_SETTINGS.map((collection) => [collection.controller, collection.list(context)] as const);
  return {
    Store: {
      ...store,
      ...Object.fromEntries(settings),
      PaymentMethods: methodsOfAllStores(context),
      StoreUsers: staffOf(context, store.StoreId),
      // Most stores fetch their items afterwards, so that the PIN pad need not wait for the catalogue.
      Items: store['SendItemsWithStore'] ? itemsOfStore(context) : [],
    },
    Company: {
      ...companyOf(context),
      Users: users.list(context),
      Roles: roles.list(context),
      ExtraFields: extraFields.list(context),
      Stores: stores.list(context).map((each) => ({ ...each, StoreUsers: staffOf(context, each.StoreId) })),
    },
    SubscribedCustomer: findContact(atVendor(context), context.companyId),
    PaymentProcessors: PAYMENT_PROCESSORS,
  };
}

/** A payment can be for another store's order. The credentials of a method's processor stay in its own store. */
function methodsOfAllStores({ storeId, ...company }: StoreContext) {
  return paymentMethods
    .list(company)
    .map((method) =>
      method['StoreId'] === storeId || !method['Processor'] ? method : { ...method, Processor: JSON.stringify({}) },
    );
}

/** Role and user are embedded: the client builds the store before it has the company's lists. */
function staffOf(context: CompanyContext, storeId: string) {
  return storeUsers.list({ ...context, storeId }).map((storeUser) => ({
    ...storeUser,
    Role: roles.find(context, storeUser.RoleId),
    User: users.find(context, storeUser.UserId),
  }));
}
