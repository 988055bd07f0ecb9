import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { stores, users } from '../stores/store-records';

// The users of a till share one token, so the requests name the user and the store. Both must be the company's.

export function ownUser(context: CompanyContext, userId: string): string {
  if (!users.find(context, userId)) throw new Refusal('The user is not one of the company.');
  return userId;
}

export function ownStore(context: CompanyContext, storeId: string): string {
  if (!stores.find(context, storeId)) throw new Refusal('The store is not one of the company.');
  return storeId;
}
