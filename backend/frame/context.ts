import type { Tokens } from '../accounts/tokens';
import type { RealtimeHub } from '../realtime/realtime-hub';
import type { Database } from '../storage/database';

/** What lives as long as the server. */
export interface Services {
  db: Database;
  tokens: Tokens;
  realtime: RealtimeHub;
  /** The address in front of the links that messages carry. */
  publicUrl: () => string;
}

/** What any piece of work is given. Everything that one call writes bears the same time. */
export interface Context extends Services {
  now: string;
}

export interface CompanyContext extends Context {
  companyId: string;
}

/** A user at work in a store, as the token names them. */
export interface StoreContext extends CompanyContext {
  storeId: string;
  userId: string;
}

export function contextOf({ db, tokens, realtime, publicUrl }: Services): Context {
  return { db, tokens, realtime, publicUrl, now: new Date().toISOString() };
}
