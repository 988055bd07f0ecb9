/*
 * Turns a finished sign-up into a working company with its store, roles and owner. A fresh company
 * id goes into a copied context first, and the records are written through it. The order counts:
 * the store and the roles must exist before the owner can be tied to them by id.
 */
import { randomUUID } from 'node:crypto';
import { listedZoneFor } from '@core/utilities/time-zones';
import { type Account, joinCompany } from '../accounts/accounts';
import { saveContact } from '../contacts/contacts';
import { createRole, STAFF_ROLES } from '../demo/staff';
import type { Context } from '../frame/context';
import { EMPTY_GUID } from '../storage/fields';
import { createEmptyStore } from '../stores/empty-store';
import { companies, storeUsers, users } from '../stores/store-records';
import { atVendor } from '../vendor/vendor-store';
import { regionOf } from './regions';

interface Details {
  CompanyName: string;
  /** A reseller names it. Else it is the company's. */
  StoreName?: string;
  FullName: string;
  /** In local format, after the dialling code `CountryCode`. */
  MobileCell: string;
  CountryCode: string;
  /** The visitor's IANA zone. */
  TimeZone?: string | null;
  ResellerId: string;
}

/** A company with one empty store and the usual roles. Its owner is the store's only user, and so needs no PIN. */
export function createCompany(service: Context, { userId, userName }: Account, details: Details): void {
  const { CompanyName: Name, StoreName, FullName, MobileCell, CountryCode, TimeZone, ResellerId } = details;
  const context = { ...service, companyId: randomUUID() };
  // Code 61 with cell 412 345 gives "+61 412 345". Without a code the number stays as typed, and
  // regionOf can then read a country from it only if it was typed with its own plus sign.
  const Phone = CountryCode ? `+${CountryCode} ${MobileCell}` : MobileCell;

  companies.create(context, { CompanyId: context.companyId, Name, ResellerId, CacheContacts: true });
  // The contact takes the company's id as its own, so one id leads to both records.
  saveContact(atVendor(context), {
    ContactId: context.companyId,
    DisplayName: Name,
    Email: userName,
    Phones: JSON.stringify([{ Name: 'Mobile', Number: Phone, EnableTextMessage: true }]),
  });
  const store = createEmptyStore(context, {
    Name: StoreName || Name,
    CountryCode,
    TimeZoneId: TimeZone ? listedZoneFor(TimeZone) : null,
    ...regionOf(CountryCode, Phone),
  });
  const roleIds = new Map(STAFF_ROLES.map((role) => [role, createRole(context, role)]));

  // The first word is the first name and the rest the last name, which a single word leaves empty.
  const [FirstName, ...lastNames] = FullName.split(/\s+/);
  joinCompany(context, userId);
  users.create(context, {
    UserId: userId,
    DisplayName: FullName,
    FirstName,
    LastName: lastNames.join(' '),
    Email: userName,
    Phone,
    ProductionCapacity: 100,
    PayStructure: EMPTY_GUID,
  });
  // A store user belongs to a store, so this context needs the store's id too.
  storeUsers.create(
    { ...context, storeId: store.StoreId },
    { UserId: userId, RoleId: roleIds.get('owner'), Pin: '', TimeOutSecs: 0, DefaultPage: 'transact' },
  );
}
