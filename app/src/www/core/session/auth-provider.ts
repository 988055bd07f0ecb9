import { inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { firstValueFrom, forkJoin, map, type Observable, of } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { DialogProvider } from '../dialogs/dialog-provider';
import { type BackendCall, LOG_IN_PATIENCE_MS, toQuery } from '../http/backend-call';
import { CHECK_CONNECTION, replyOrError } from '../http/call-outcome';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { joinRoute } from '../routing/join-route';
import { StateProvider } from '../state/state-provider';
import { Utilities } from '../utilities/utilities';
import type { VisitorInfo } from '../visitor/visitor-info';

export interface LogInRecord {
  UserName: string;
  Password: string;
  CurrentStoreId: string;
}

export interface LogInReply {
  access_token?: string;
  error?: 'InvalidUser' | 'NotSetup' | 'InactiveUser' | 'WrongDomain' | 'CustomerBelongsToAnotherCompany';
  /** With "NotSetup": the short link of the set-up. */
  url?: { UrlId: string };
  /** With "WrongDomain": where the account belongs. */
  domain?: string;
}

const CREDENTIAL_KEYS = [
  LocalKey.Jwt,
  LocalKey.RefreshToken,
  LocalKey.TokenExpiry,
  LocalKey.StoreId,
  LocalKey.ResellerUserId,
];
/** Lets the page that is being left finish with the user it shows. */
const FORGET_USER_AFTER_MS = 500;

/** The gateway to the account service: log-in, sign-up and log-out. */
@Injectable({ providedIn: 'root' })
export class AuthProvider {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #state = inject(StateProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #router = inject(Router);
  readonly #log = inject(LogProvider);

  /** The credentials of the log-in in progress, until the store's token has been fetched with them. */
  userLoggingIn: LogInRecord | undefined;
  readonly #isLoggedIn = signal(false);

  constructor() {
    this.#state.logoutRequest.pipe(takeUntilDestroyed()).subscribe((isForced) => {
      // A kiosk has nobody to log in again, and finds its way back by itself.
      if (isForced && !this.#state.isWithStaff) return location.reload();
      void this.logOut();
      if (isForced)
        alert('The wait time is more than usual. You are logged out. Please close and re-open the app to login again.');
    });
  }

  get IsLoggedIn(): boolean {
    return this.#isLoggedIn();
  }

  set IsLoggedIn(isLoggedIn: boolean) {
    this.#isLoggedIn.set(isLoggedIn);
  }

  login(UserName: string, Password: string, CurrentStoreId = ''): Observable<LogInReply | null> {
    this.userLoggingIn = { UserName, Password, CurrentStoreId };
    if (!Password) return of({ error: 'InvalidUser' });
    return this.#call({
      method: 'POST',
      path: 'jwt/login',
      body: this.userLoggingIn,
      withAuth: false,
      reportFailure: false,
      patienceMs: LOG_IN_PATIENCE_MS,
    });
  }

  /** Null when the back-end could not be asked: the name may well be taken. */
  userNameExist(userName: string): Observable<boolean | null> {
    const path = `jwt?${toQuery({ userName })}`;
    const flags = { withAuth: false, checkToken: false, reportFailure: false, patienceMs: LOG_IN_PATIENCE_MS };
    return this.#http
      .send({ method: 'GET', path, ...flags })
      .pipe(map(({ kind, reply }) => (kind === 'notReached' ? null : kind === 'answered' && !!reply)));
  }

  /** Notes in the state's visitor record who is signing up, and gives the record. */
  visitorNamed(Email: string): VisitorInfo {
    return (this.#state.currentVisitorInfo = { ...this.#visitor(), BaseUrl: Utilities.getBaseUrl(), Email });
  }

  sendVerificationEmail<T = unknown>(email: string): Observable<T | null> {
    const body = this.visitorNamed(email);
    return this.#call({ method: 'POST', path: 'jwt/SendVerificationEmail', body, retryOnFailure: false });
  }

  createUser(
    urlId: string,
    verificationCode: string,
    password: string,
  ): Observable<{ error?: string; urlId?: string } | null> {
    const path = `jwt/CreateUser?${toQuery({ urlId, verificationCode })}`;
    const body = { ...this.#visitor(), Password: password };
    return this.#http
      .send<{ urlId?: string }>({ method: 'POST', path, body, checkToken: false, retryOnFailure: false })
      .pipe(map((outcome) => (outcome.kind === 'notReached' ? { error: CHECK_CONNECTION } : replyOrError(outcome))));
  }

  /** A session that runs out offline goes on until the line is back: before that, nobody could log in again. */
  checkLogInStatus(): Observable<boolean> {
    const goesOn = () => this.IsLoggedIn && !!this.#keys.Token && !this.#connection.IsOnline;
    return this.#keys.isJwtTokenMissing().pipe(map((isMissing) => !isMissing || goesOn()));
  }

  /**
   * Ends the session on this device; it needs no back-end and never fails. A guard waits for it, so that the page which it
   * refuses gives up its place in the browser's history. Otherwise every Back would lead to that page, and forward again.
   */
  async logOut(path = '', forgetDevice = false): Promise<void> {
    this.#state.showLiveChat.next(false);
    this.#log.log('logging out...');
    const keys = forgetDevice ? [...CREDENTIAL_KEYS, LocalKey.TrustedDevice] : CREDENTIAL_KEYS;
    await firstValueFrom(forkJoin(keys.map((key) => this.#keys.removeItem(key))));
    this.#log.log('Removed all tokens, navigating to login page...');
    this.IsLoggedIn = false;
    this.#dialogs.closeAll();

    const refused = this.#router.currentNavigation();
    const replaceUrl = refused?.trigger === 'popstate' || refused?.extras.replaceUrl;
    const navigation = this.#router.navigateByUrl(path || joinRoute(this.#state.appRoot, 'start'), {
      replaceUrl,
      // The address has changed, even where the page shows already.
      ...(replaceUrl && { onSameUrlNavigation: 'reload' }),
    });
    this.#state.Stores = undefined;
    this.#state.Store = undefined;
    await navigation.catch((error: unknown) => this.#log.handleError(error));
    setTimeout(() => {
      this.#state.currentStoreUser = undefined;
      if (!path) this.#state.currentStoreId = undefined;
    }, FORGET_USER_AFTER_MS);
  }

  /** The state has no record until the location look-up has answered, and it may never. A new store takes its time zone. */
  #visitor(): VisitorInfo {
    const known = this.#state.currentVisitorInfo;
    const TimeZone = known?.TimeZone ?? Intl.DateTimeFormat().resolvedOptions().timeZone;
    return { ResellerId: this.#state.resellerId, ...known, TimeZone };
  }

  /** Nobody is signed in yet, so there is no token to check. */
  #call<T>(call: BackendCall): Observable<T | null> {
    return this.#http.send<T>({ ...call, checkToken: false }).pipe(map((outcome) => outcome.reply));
  }
}
