/*
 * Keeps the reseller, the user's claims and the client companies in signals, and makes the
 * back-end calls around them. Plain reads pass through `#read`, which folds every failure into
 * null. Calls that must tell one failure from another look at the outcome themselves or go through
 * `#write`. Loading companies also rewrites the shared StateProvider, so that code working with a
 * current company and its stores finds the reseller's clients there.
 */
import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { type BackendCall, toQuery } from '@core/http/backend-call';
import { CHECK_CONNECTION, replyOrError } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { useRegionOf } from '@core/utilities/region';
import type { VisitorInfo } from '@core/visitor/visitor-info';
import type { Company } from '@model/company/company';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Reseller } from '@model/reseller/reseller';
import type { ResellerUserRole } from '@model/reseller/reseller-user-role';
import type { LoadStatus } from '@shared/load-state/load-state';
import { defer, firstValueFrom, map, type Observable, switchMap, tap } from 'rxjs';
import { type CompanySetupReply, companySetupText, phoneOf } from '../sign-up/company-setup/company-setup-data';
import { claimsText } from './users/claims';

const REFUSAL_MS = 5000;
/**
 * The default step of `getCompanies`: skip 0 asks for the first 100 companies, skip 100 for the
 * next 100.
 */
const PAGE_SIZE = 100;

export interface ResellerUser {
  Id: string;
  Email: string;
  UserName: string;
}

type NewCompany = Record<
  'email' | 'password' | 'companyName' | 'storeName' | 'fullName' | 'countryCode' | 'phoneNumber',
  string
>;

interface Balances {
  companyTextMessageBalance?: number;
  resellerTextMessageBalance?: number;
}

/** What the portal holds, and its calls. A call that failed gives null; a refused write gives its `error`. */
@Injectable()
export class ResellerAppService {
  readonly #auth = inject(AuthProvider);
  readonly #busy = inject(Busy);
  readonly #configuration = inject(ConfigurationProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  readonly currentReseller = signal<Reseller | undefined>(undefined);
  /** The claims of the user who is signed in. */
  readonly resellerUserRole = signal<ResellerUserRole | undefined>(undefined);
  readonly companies = signal<Company[]>([]);
  /** Tells a reseller without clients from a list that did not come. */
  readonly companiesStatus = signal<LoadStatus>('loading');

  /**
   * With `logIn` false the new user is created and whoever is signed in stays so. Unreached and
   * refused calls end in a toast, and without any outcome the method ends silently. In all three
   * cases no log-in follows.
   */
  async createNewReseller(reseller: Reseller, password: string, logIn = true): Promise<void> {
    const path = `ResellerApp/CreateResellerAppUser?${toQuery({ password })}`;
    // The path carries the password, so the request is sent with its logging off. Failures are not
    // reported centrally either, since the lines below show their own toasts.
    const flags = { checkToken: false, logRequest: false, reportFailure: false };
    const outcome = await this.#busy.during(
      this.#http.send<object>({ method: 'POST', path, body: reseller, ...flags }),
    );
    if (outcome?.kind === 'notReached') return void this.#toasts.toastError(CHECK_CONNECTION);
    const reply = outcome && replyOrError(outcome);
    if (!reply) return;
    if (reply.error) return void this.#toasts.toast(reply.error, 'OK', REFUSAL_MS);
    this.#toasts.toast(logIn ? 'You have successfully signed up. Logging you in...' : 'User created successfully.');
    if (logIn) await this.login(reseller.Email ?? '', password);
  }

  /**
   * The checks run from left to right, so `refreshJWT` is called only for a token that came
   * without an error. A false result from it counts as a failed log-in, like a wrong password.
   */
  async login(userName: string, password: string): Promise<void> {
    const reply = await this.#busy.during(this.#auth.login(userName, password));
    if (!reply?.access_token || reply.error || !(await this.#keys.refreshJWT(reply.access_token))) {
      this.#toasts.toast(this.#configuration.text('LOGIN.USERPASSINCORRECT'));
      this.#log.log(`The reseller's log-in failed: ${reply?.error ?? 'no token'}`);
      return;
    }
    this.#auth.IsLoggedIn = true;
    // The role is read from the stored token, so this must come after `refreshJWT`. A user with
    // another role is logged in but stays on the current page.
    if (this.#keys.Token?.Role === 'Reseller') await this.#busy.during(this.#router.navigateByUrl('/resellerapp/'));
  }

  /** Fills `currentReseller`. */
  getReseller(): Observable<object | null> {
    // A failed read leaves the reseller that was loaded before in place. The signal is filled only
    // when somebody subscribes.
    return this.#read<object>('ResellerApp/GetResellerApp').pipe(
      tap((reply) => {
        if (reply) this.currentReseller.set(filled(this.#factory.createReseller(), reply));
      }),
    );
  }

  getUsers(): Observable<ResellerUser[] | null> {
    return this.#read('jwt/GetResellerUsers');
  }

  /** JSON texts, of which the first counts. */
  getAuthorizationClaims(userId: string): Observable<string[] | null> {
    return this.#read(`jwt/GetAuthorizationClaims?${toQuery({ userId })}`);
  }

  /**
   * Unlike the other writes, this one hands out the whole outcome, because UsersComponent closes
   * its dialog only on the kind 'answered'.
   */
  saveResellerAuthorization(userId: string, claims: ResellerUserRole) {
    const path = `jwt/SaveAuthorizationClaims?${toQuery({ userId })}`;
    return this.#http.send<object>({ method: 'POST', path, body: claimsText(claims) });
  }

  /**
   * The result has four forms: a string when the name is taken, an object with `error` for a
   * refusal, null when it is unknown whether the company exists, and otherwise the reply. Because
   * of `defer` nothing is sent before a subscription, and each further subscription would run all
   * the steps again.
   */
  createCompany(form: NewCompany): Observable<CompanySetupReply | string | null> {
    return defer(async () => {
      // Three answers: null means that the question did not get through, so no user is created on
      // a guess.
      const isTaken = await this.#isTaken(form.email);
      if (isTaken === null) return { error: CHECK_CONNECTION };
      if (isTaken) return 'User name is taken. Please enter another user name.';
      const visitor = this.#auth.visitorNamed(form.email);
      const user = await firstValueFrom(this.#auth.createUser('', '', form.password));
      if (user?.error) return user;
      // Without an id there is no user to attach the company to.
      if (!user?.urlId) return null;

      // `phoneOf` spreads in both CountryCode and MobileCell: '0412 345 678' with '61' becomes
      // '61' and '412 345 678'. The id of the new user fills UserId as well as UrlId.
      const Data = companySetupText({
        UserId: user.urlId,
        FullName: form.fullName,
        CompanyName: form.companyName,
        StoreName: form.storeName,
        ...phoneOf(form.phoneNumber, form.countryCode),
        UrlId: user.urlId,
      });
      // A copy: the state's record goes into error reports.
      const ResellerId = this.currentReseller()?.ResellerId;
      const setUp = this.setupNewCompany({ ...visitor, Data, ResellerId, Password: form.password });
      // Without a reply, a name that is now taken shows that the company stands.
      return (await firstValueFrom(setUp)) ?? ((await this.#isTaken(form.email)) ? { result: true } : null);
    });
  }

  /**
   * Not repeated on failure: if only the reply was lost, a second request would meet the company
   * that the first one made. `createCompany` looks the name up instead.
   */
  setupNewCompany(body: VisitorInfo): Observable<CompanySetupReply | null> {
    return this.#write({ method: 'POST', path: 'jwt/setupNewCompany', body, checkToken: false, retryOnFailure: false });
  }

  /** Fills `companies`, and makes the state describe one company that has the stores of them all. */
  getCompanies(skip = 0, pageSize = PAGE_SIZE): Observable<object[] | null> {
    // Deferred, so that the log entry, the reset and the 'loading' status belong to the
    // subscription and not to the call.
    return defer(() => {
      this.#log.log('Getting companies...');
      // Only a first page empties the list. Later pages are appended to it by `#takeCompanies`.
      if (skip === 0) this.companies.set([]);
      this.companiesStatus.set('loading');
      return this.#read<object[]>(`ResellerApp/GetCompanies?${toQuery({ skip, pageSize })}`);
    }).pipe(
      switchMap(async (rows) => {
        if (rows) await this.#takeCompanies(rows);
        // Set after the rows are stored, so 'ready' means that `companies` and the state are
        // filled. An empty list of rows is 'ready' too, and only null is 'failed'.
        this.companiesStatus.set(rows ? 'ready' : 'failed');
        return rows;
      }),
    );
  }

  /** Sent once: the back-end cannot tell a repeat from a second transfer. */
  addTextMessage(companyId: string, quantity: string) {
    const path = `ResellerApp/AddTextMessage?${toQuery({ companyId, quantity })}`;
    return this.#write<Balances>({ method: 'GET', path, retryOnFailure: false });
  }

  getCompanyRoles(companyId: string): Observable<object[] | null> {
    return this.#read(`ResellerApp/GetCompanyRoles?${toQuery({ companyId })}`);
  }

  getStoreUsersByRoleId(storeId: string, roleId: string): Observable<object[] | null> {
    return this.#read(`ResellerApp/getStoreUsersByRoleId?${toQuery({ roleId, storeId })}`);
  }

  async #takeCompanies(rows: object[]): Promise<void> {
    const state = this.#state;
    this.#log.log(['List of companies: ', rows]);
    // `allClients` is the object that was just put into the state, so the stores assigned to it
    // below turn up there.
    const allClients = (state.Company = this.#factory.createCompany());
    // The factory's methods are handed over without their object, so `createCompany` and
    // `createStore` must work without `this`.
    const companies = fillAll(this.#factory.createCompany, rows);
    // Two companies with two stores and one store give a list of three.
    const stores = companies.flatMap(({ Stores }) => Stores);
    allClients.Stores = fillAll(this.#factory.createStore, stores);
    state.userStoreList = stores;
    // Undefined when no company has a store. The region is then left as it is.
    state.Store = stores.at(0);
    this.companies.update((loaded) => [...loaded, ...companies]);
    // Awaited, so the status turns 'ready' only after the region of the first store is in use.
    if (state.Store?.Culture) await useRegionOf(state.Store);
  }

  /** Null when the back-end could not be asked. */
  async #isTaken(userName: string): Promise<boolean | null> {
    // Asks through `send` and not `#read`, which would give null for a refusal as well as for a
    // lost connection. Here a refusal or an empty reply means that the name is free.
    const call = { method: 'GET', path: `jwt?${toQuery({ userName })}`, reportFailure: false } as const;
    const { kind, reply } = await firstValueFrom(this.#http.send(call));
    return kind === 'notReached' ? null : kind === 'answered' && !!reply;
  }

  /**
   * The outcome's kind is dropped here, so callers cannot tell why they got null.
   */
  #read<T>(path: string): Observable<T | null> {
    return this.#http
      .send<T>({ method: 'GET', path })
      .pipe(map(({ kind, reply }) => (kind === 'answered' ? reply : null)));
  }

  #write<T extends object>(call: BackendCall) {
    return this.#http.send<T>(call).pipe(map(replyOrError));
  }
}
