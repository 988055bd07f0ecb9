import { inject, Injectable } from '@angular/core';
import { catchError, defer, EMPTY, firstValueFrom, map, type Observable, of } from 'rxjs';
import { ToastProvider } from '../dialogs/toast-provider';
import { LogProvider } from '../log/log-provider';
import { portalOf } from '../session/portal-of';
import { isOutOfRoom } from '../utilities/error-message';
import { Utilities } from '../utilities/utilities';
import { LocalKey } from './local-key';
import { SESSION_DATABASE } from './schemas';

export interface TokenClaims {
  /** How long the token lasts from the moment it is stored. */
  ExpiryMins: number | string;
  Role: string;
  UserId: string;
  StoreId?: string;
  CompanyId?: string;
  /** Of a reseller's user: the JSON text of the claims. */
  Auth?: string;
}

export interface TrustedDeviceRecord {
  CompanyId: string;
  DeviceId?: string;
  DeviceName?: string;
}

type KeyValue = [LocalKey, unknown];

const SECRET_KEYS = [LocalKey.Jwt, LocalKey.RefreshToken];
/** Without these nothing can be sold, so a full device keeps them in memory. */
const LOG_IN_KEYS = [
  ...SECRET_KEYS,
  LocalKey.TokenExpiry,
  LocalKey.Role,
  LocalKey.StoreId,
  LocalKey.CompanyId,
  LocalKey.ResellerUserId,
];
const FULL = 'This device is full. You can go on selling online, but please free up some space soon.';

/** The values that outlive a reload on this device. The streams are lazy: nothing happens until they are subscribed. */
@Injectable({ providedIn: 'root' })
export class LocalStorageProvider {
  readonly #table = inject(SESSION_DATABASE).Local;
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);
  /** What this window goes by, beside what was stored then: a full device may take no more, or not even be read. */
  readonly #known = new Map<LocalKey, { value: unknown; stored: unknown }>();

  /** The claims of the current token. */
  Token: TokenClaims | null = null;
  /** Where this window works: a store, or what one customer or reseller sees. The device's log-in may be elsewhere. */
  #workplace = '';

  constructor() {
    if (typeof Storage === 'undefined') alert('Cannot Continue');
  }

  /** Completes without a value when the write fails. */
  setItem(key: LocalKey, value: unknown): Observable<LocalKey> {
    return defer(() => this.#orInMemory([[key, value]], () => this.#write(key, value))).pipe(
      map(() => key),
      catchError((error: unknown) => {
        console.error(error);
        return EMPTY;
      }),
    );
  }

  /** An emptied key delivers "", a deleted or unreadable one undefined: treat both as nothing. */
  getItem<T = string>(key: LocalKey, log = false): Observable<T | undefined> {
    return defer(() => {
      if (log) this.#log.log(`Getting item from indexed db with key: ${LocalKey[key]}`);
      return this.#read<T>(key);
    }).pipe(catchError(() => of(undefined)));
  }

  /** Empties the value; the row stays. */
  removeItem(key: LocalKey): Observable<void> {
    return this.#remove(key, '', () => this.#table.put({ Key: key, Value: '' }));
  }

  deleteItem(key: LocalKey): Observable<void> {
    return this.#remove(key, undefined, () => this.#table.delete(key));
  }

  /** Stores a new token with its expiry and claims, all or none; false when that failed. */
  async refreshJWT(token: string): Promise<boolean> {
    this.#log.log('Access token: ');
    try {
      const claims = getJsonToken(token);
      if (!claims) return false;
      const values = sessionValues(token, claims);
      const write = () => Promise.all(values.map(([key, value]) => this.#write(key, value)));
      await this.#changeLogIn(workplaceOf(claims), values, write);
      this.Token = claims;
      return true;
    } catch (error) {
      this.#log.handleError(error);
      return false;
    }
  }

  getJwt(): Observable<TokenClaims | null> {
    return defer(() => this.#readToken()).pipe(catchError(() => of(null)));
  }

  /**
   * The stored token, or "" without one. Undefined once another window has taken the log-in to where this one does not work.
   * @param options `isAtWork`: the window takes up the log-in that it finds, if it has none yet
   */
  async ownToken(options: { isAtWork: boolean }): Promise<string | undefined> {
    // This window may have changed the log-in itself while the token was read.
    return (await this.#readOwnToken(options)) ?? this.#readOwnToken(options);
  }

  /** Whether another window has taken the log-in away from where this one works, or has logged out. */
  async isLogInLost(): Promise<boolean> {
    const isLost = async () => !!this.#workplace && this.#workplace !== workplaceOf(await this.#readToken());
    return (await isLost()) && isLost();
  }

  /** The windows of a device share one log-in, which another may have taken to another store or company. */
  async isLoggedInTo(id: string | undefined, claim: 'StoreId' | 'CompanyId' = 'StoreId'): Promise<boolean> {
    const current = (await firstValueFrom(this.getJwt()))?.[claim];
    return !id || !current || current.toLowerCase() === id.toLowerCase();
  }

  isJwtTokenMissing(): Observable<boolean> {
    return defer(async () => {
      const [expiry, trustedDevice] = await Promise.all([this.#read(LocalKey.TokenExpiry), this.getTrustedDevice()]);
      if (!expiry) return true;
      if (Number(expiry) > Date.now() || trustedDevice) return false;
      await firstValueFrom(this.removeItem(LocalKey.TokenExpiry));
      return true;
    }).pipe(catchError(() => of(true)));
  }

  /** This device's record, when it is trusted by the company of the current token. */
  async getTrustedDevice(): Promise<TrustedDeviceRecord | undefined> {
    const [device, token] = await Promise.all([
      this.#read<TrustedDeviceRecord>(LocalKey.TrustedDevice),
      this.#readToken(),
    ]);
    return token?.CompanyId && device?.CompanyId === token.CompanyId ? device : undefined;
  }

  async #readOwnToken({ isAtWork }: { isAtWork: boolean }): Promise<string | undefined> {
    const token = (await this.#read(LocalKey.Jwt)) ?? '';
    const workplace = workplaceOf(getJsonToken(token));
    if (isAtWork) this.#workplace ||= workplace;
    return [workplace, ''].includes(this.#workplace) || !token ? token : undefined;
  }

  /** In one transaction, so that no read of the token falls between the two. */
  async #changeLogIn(workplace: string, values: KeyValue[], write: () => Promise<unknown>): Promise<void> {
    const change = async () => {
      await write();
      this.#workplace = workplace;
    };
    const isStored = await this.#orInMemory(values, () => this.#table.db.transaction('rw', this.#table, change));
    if (!isStored) this.#workplace = workplace;
  }

  /** A full device leaves the log-in in memory, where it counts until another window replaces what is stored. */
  async #orInMemory(values: KeyValue[], write: () => Promise<unknown>): Promise<boolean> {
    const isLogIn = values.every(([key]) => LOG_IN_KEYS.includes(key));
    try {
      await write();
      for (const [key] of values) this.#known.delete(key);
      return true;
    } catch (error) {
      if (!isLogIn || !isOutOfRoom(error)) throw error;
      await Promise.all(values.map(([key]) => this.#read(key)));
      for (const [key, value] of values) this.#known.set(key, { value, stored: this.#known.get(key)?.stored });
      this.#toasts.toastError(FULL, 'OK', 0);
      return false;
    }
  }

  async #readToken(): Promise<TokenClaims | null> {
    this.Token = getJsonToken(await this.#read(LocalKey.Jwt));
    return this.Token;
  }

  async #read<T = string>(key: LocalKey): Promise<T | undefined> {
    const row = await this.#table.get(key).catch((error: unknown) => {
      if (!isOutOfRoom(error)) throw error;
      return { Value: this.#known.get(key)?.stored };
    });
    const stored = row?.Value;
    const known = this.#known.get(key);
    const value = known && known.stored === stored ? known.value : stored;
    this.#known.set(key, { value, stored });
    return value as T | undefined;
  }

  #write(key: LocalKey, value: unknown): Promise<LocalKey> {
    const isRecord = typeof value === 'object';
    const shown = SECRET_KEYS.includes(key) || isRecord ? '' : (value as string | number | boolean);
    this.#log.log(`Setting item on indexed db with key: ${LocalKey[key]}and value of: ${shown}`);
    return this.#table.put({ Key: key, Value: isRecord ? Utilities.getObjectCopy(value) : value });
  }

  #remove(key: LocalKey, left: '' | undefined, removal: () => Promise<unknown>): Observable<void> {
    return defer(async () => {
      this.#log.log(`Removing item from indexed db with key: ${LocalKey[key]}`);
      const values: KeyValue[] = [[key, left]];
      const removed = key === LocalKey.Jwt ? this.#changeLogIn('', values, removal) : this.#orInMemory(values, removal);
      await removed.catch((error: unknown) => this.#log.handleError(error));
    });
  }
}

function getJsonToken(token: string | undefined): TokenClaims | null {
  const payload = token?.split('.')[1]?.replaceAll('-', '+').replaceAll('_', '/');
  return Utilities.parseJson<TokenClaims>(Utilities.decodeBase64(payload));
}

function workplaceOf(claims: TokenClaims | null): string {
  if (!claims) return '';
  const portal = portalOf(claims.Role);
  return [portal, portal && claims.UserId, claims.StoreId?.toLowerCase()].join('/');
}

function sessionValues(token: string, claims: TokenClaims): KeyValue[] {
  const values: KeyValue[] = [
    [LocalKey.Jwt, token],
    [LocalKey.TokenExpiry, String(Date.now() + Number(claims.ExpiryMins) * 60_000)],
    [LocalKey.Role, claims.Role],
  ];
  if (claims.StoreId) values.push([LocalKey.StoreId, claims.StoreId], [LocalKey.CompanyId, claims.CompanyId]);
  return values;
}
