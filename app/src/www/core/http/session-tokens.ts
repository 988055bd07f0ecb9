import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom, forkJoin, timer } from 'rxjs';
import { environment } from '../../environments/environment';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { LogProvider } from '../log/log-provider';
import { Workplace } from '../session/workplace';
import { NEVER_STARTED, stopwatch } from '../utilities/stopwatch';
import type { BackendCall } from './backend-call';
import { LoggedOutError } from './call-outcome';
import { ConnectionStatusProvider } from './connection-status-provider';

export interface TokenPair {
  token: string;
  refreshToken: string;
}

/** Gives null when the back-end refuses, and fails when it is not reached. */
type TokenExchange = (expired: TokenPair) => Promise<TokenPair | null>;

const REFRESH_SERVES_FOR_MS = 10_000;
const WAIT_FOR_REFRESH_MS = 3000;
/** The guards lead on to the log-in. A closing slash would name a page that does not exist. */
const STAFF_ROOT = environment.appRoot.replace(/\/$/, '');
const CUSTOMERS_ROOT = '/customerapp';
const TOKEN_EXPIRED = 'Token expired, returning null to trigger a log off';

/** The HTTP client's side of the session: which token to send, and what to do when it has run out. */
@Injectable({ providedIn: 'root' })
export class SessionTokens {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #workplace = inject(Workplace);

  /** Looked up once for the life of the page. */
  readonly #trustedDevice = this.#keys.getTrustedDevice().catch(() => undefined);
  #sinceRefresh = NEVER_STARTED;
  #refreshing?: Promise<void>;

  /**
   * The token stored at this moment. Fails with `LoggedOutError` when another window has taken it to another store, or when
   * it is checked and has expired, but not offline, where nobody could log in again.
   */
  async current({ checkToken = true, withAuth = true }: Pick<BackendCall, 'checkToken' | 'withAuth'>): Promise<string> {
    const mustCheck = checkToken && !(await this.#trustedDevice);
    const isMissing = await firstValueFrom(this.#keys.isJwtTokenMissing());
    this.#log.log(`${mustCheck} JWT token result is exipred? ${isMissing}`);
    if (mustCheck && isMissing && this.#connection.IsOnline) this.#endSession(TOKEN_EXPIRED);
    // A page that anyone may open checks no token, and works in no store.
    return withAuth ? this.#ownToken({ isAtWork: checkToken }) : '';
  }

  /** One refresh serves all the calls that are answered 401 at about the same time; the others wait for it. */
  async refresh(exchange: TokenExchange): Promise<void> {
    const token = await this.#ownToken({ isAtWork: false });
    const refreshToken = await firstValueFrom(this.#keys.getItem(LocalKey.RefreshToken));
    if (!token) throw Object.assign(new Error('Cannot refresh token — missing credentials'), { status: 401 });
    if (!refreshToken) {
      await this.#removeTokens();
      this.#endSession('Token expired and no refresh token, returning null to trigger a log off');
    }
    if (this.#sinceRefresh() < REFRESH_SERVES_FOR_MS) {
      await Promise.all([firstValueFrom(timer(WAIT_FOR_REFRESH_MS)), this.#refreshing]);
      return;
    }
    this.#sinceRefresh = stopwatch();
    this.#refreshing = exchange({ token, refreshToken }).then(
      (renewed) => this.#store(renewed, token),
      (error: unknown) => {
        this.#sinceRefresh = NEVER_STARTED;
        throw error;
      },
    );
    await this.#refreshing;
  }

  async #ownToken(options: { isAtWork: boolean }): Promise<string> {
    const token = await this.#keys.ownToken(options);
    if (token !== undefined) return token;
    this.#workplace.leave();
    throw LoggedOutError;
  }

  async #store(renewed: TokenPair | null, exchanged: string): Promise<void> {
    // A log-out, or another log-in or refresh, has come in between, and stands.
    const stored = await firstValueFrom(this.#keys.getItem(LocalKey.Jwt));
    if (!stored) throw LoggedOutError;
    if (stored !== exchanged) return;
    if (!renewed?.token) {
      this.#log.log('"JWT/refresh" result is: null');
      this.#log.log('Therefore we should now trigger log off.');
      await this.#removeTokens();
      this.#endSession(TOKEN_EXPIRED);
    }
    await Promise.all([
      this.#keys.refreshJWT(renewed.token),
      firstValueFrom(this.#keys.setItem(LocalKey.RefreshToken, renewed.refreshToken)),
    ]);
  }

  async #removeTokens(): Promise<void> {
    const keys = [LocalKey.RefreshToken, LocalKey.Jwt, LocalKey.TokenExpiry];
    await firstValueFrom(forkJoin(keys.map((key) => this.#keys.deleteItem(key))));
  }

  #endSession(reason: string): never {
    const root = this.#router.url.startsWith(CUSTOMERS_ROOT) ? CUSTOMERS_ROOT : STAFF_ROOT;
    this.#router.navigateByUrl(root).catch((error: unknown) => this.#log.handleError(error));
    this.#log.log(reason);
    throw LoggedOutError;
  }
}
