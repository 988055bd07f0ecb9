import type { CompanyContext, Context } from '../frame/context';
import type { Fields } from '../storage/fields';
import { Collection } from '../storage/records';

/** A reseller stands above the companies, so its records are kept under its own id: see `atReseller`. */
export const resellers = new Collection<{ ResellerId: string; Name: string; TextMessageBalance: number }>({
  controller: 'Resellers',
  key: 'ResellerId',
  owner: 'company',
  twins: ['ResellerDemoBusinesses'],
  defaults: { TextMessageBalance: 0, MinimumSoftwareVersion: null },
});

/** The stores whose set-up a reseller's clients may copy. */
export const demoBusinesses = new Collection<{ StoreId: string; Title: string }>({
  controller: 'ResellerDemoBusinesses',
  key: 'ResellerDemoBusinessId',
  owner: 'company',
});

export function atReseller({ db, tokens, realtime, publicUrl, now }: Context, resellerId: string): CompanyContext {
  return { db, tokens, realtime, publicUrl, now, companyId: resellerId };
}

export function findReseller(context: Context, resellerId: string) {
  return resellers.find(atReseller(context, resellerId), resellerId);
}

export function createReseller(context: Context, fields: Fields & { ResellerId: string }) {
  return resellers.create(atReseller(context, fields.ResellerId), fields);
}
