/*
 * Declares the collections for companies, their stores, users and roles, and for the staff that
 * ties a user and a role to a store. Each registers itself under its controller name when the
 * module loads, and keeps its rows in the shared `records` table. Only the staff rows carry a
 * store; the others belong to the company, so listing them gives the same rows whichever store the
 * context names.
 */
import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { Collection } from '../storage/records';
import { STORE_SETTINGS } from '../settings/settings-records';

export const companies = new Collection<{
  CompanyId: string;
  Name: string;
  PrePaidTextMessageBalance: number;
  PrePaidRouteCalculationBalance: number;
}>({
  controller: 'Companies',
  key: 'CompanyId',
  owner: 'company',
  twins: [
    'Users',
    'Roles',
    'Stores',
    'StoreUsers',
    'ExtraFields',
    'Reseller',
    'EmployeePayStructures',
    'CustomerAppSettings',
    'PinnedFieldsArray',
    'hasContactExtraFields',
    'hasTransactionExtraFields',
  ],
  defaults: { PrePaidTextMessageBalance: 0, PrePaidRouteCalculationBalance: 0 },
});

/**
 * The names of the settings collections are twins because `loadCompanyAndStore` puts their lists
 * into the store it sends; a store sent back would otherwise save copies of them in its own body.
 */
export const stores = new Collection<{
  StoreId: string;
  CompanyId: string;
  Name: string;
  Culture: string;
  CurrencyCode?: string;
  CurrencyDisplay?: string;
  /** The dialling code, in which the store's numbers may be written without it. */
  CountryCode?: string;
  TimeZoneId: string;
}>({
  controller: 'Stores',
  key: 'StoreId',
  owner: 'company',
  twins: [
    'Items',
    'Images',
    'StoreUsers',
    ...STORE_SETTINGS.map((collection) => collection.controller),
    'AppointmentSettings',
    'TextMessageSettings',
    'KioskSettings',
    'PickupDeliverySettings',
    'UiSettings',
    'SelectNActionPresets',
  ],
});

interface User {
  UserId: string;
  DisplayName: string;
  IsActive: boolean;
  Email?: string;
  Phone?: string;
}

export const users = new Collection<User>({
  controller: 'Users',
  key: 'UserId',
  owner: 'company',
  twins: ['Password', 'Preferences', 'DaySchedules', 'Payments', 'totalWorkingMins'],
  defaults: { IsActive: true, HourlyRate: 0, TransactionsCommissionRate: 0, ProcessesCommissionRate: 0 },
});

export const roles = new Collection<{ RoleId: string; Name: string }>({
  controller: 'Roles',
  key: 'RoleId',
  owner: 'company',
  twins: ['BooleanPermissionsArray', 'permissionTypes'],
});

interface StoreUser {
  StoreUserId: string;
  StoreId: string;
  UserId: string;
  RoleId: string;
  IsActive: boolean;
}

/**
 * `create` takes `StoreId` from the scope, over any in the fields, and `update` keeps the stored
 * one, so a row cannot move to another store. With `UserId` as parent, `childrenOf` finds a user's
 * rows across all stores.
 */
export const storeUsers = new Collection<StoreUser>({
  controller: 'StoreUsers',
  key: 'StoreUserId',
  owner: 'store',
  parent: 'UserId',
  twins: ['Role', 'User'],
  defaults: { IsActive: true },
});

/**
 * Throws rather than returning undefined, which `loadCompanyAndStore` would spread into a company
 * without fields of its own.
 */
export function companyOf(context: CompanyContext) {
  const company = companies.find(context, context.companyId);
  if (!company) throw new Refusal('The company no longer exists.');
  return company;
}
