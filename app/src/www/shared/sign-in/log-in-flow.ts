/*
 * Carries a sign-in from the typed name and password, or a chosen store, to the page where the
 * user starts work. Both ways run inside `step`, ask the backend for a token, hand it to `#keep`
 * and go on to `#enter`, which picks the destination by the role in the stored token. A log-in
 * reply that yields no usable token goes to `#explain`, which turns its error into a message, a
 * redirect or an offer to sign up. The page shows progress from `isBusy` and listens to
 * `signupWanted`.
 */
import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LOG_IN_PATIENCE_MS, toQuery } from '@core/http/backend-call';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { AuthProvider, type LogInReply } from '@core/session/auth-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { StoreSummary } from '@core/state/state-records';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom, Subject } from 'rxjs';
import { portalOf } from '@core/session/portal-of';

/** At a shop's own log-in. Its customers know of no administrator. */
const CUSTOMER_CLOSED = 'This account has been closed. Please create a new one, or ask the store.';

/** The log-in and the store choice of one sign-in page, which provides it. */
@Injectable()
export class LogInFlow {
  readonly #auth = inject(AuthProvider);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #translate = inject(TranslateService);

  readonly isBusy = signal(false);
  /** A customer of another company wants an account with this one. */
  readonly signupWanted = new Subject<void>();

  /** Runs one step at a time, with the page's progress bar. */
  async step(work: () => Promise<unknown>): Promise<void> {
    // A second call during a running step is dropped, not queued, and its promise resolves at
    // once.
    if (this.isBusy()) return;
    this.isBusy.set(true);
    try {
      await work();
    } catch (error) {
      // Errors of the work end here in the log, so a caller cannot tell from the promise whether
      // the step succeeded.
      this.#log.handleError(error);
    } finally {
      this.isBusy.set(false);
    }
  }

  login(userName: string, password: string): Promise<void> {
    return this.step(async () => {
      const state = this.#state;
      // The id may hold the word itself as text, which would otherwise be sent as a store id.
      if (state.currentStoreId === 'undefined') state.currentStoreId = undefined;
      const reply = await firstValueFrom(this.#auth.login(userName.trim(), password, state.currentStoreId));
      // A reply without a usable token is explained by its error; no reply at all is reported as a
      // connection problem.
      if (await this.#keep(reply?.access_token)) await this.#enter();
      else if (reply) await this.#explain(reply);
      else this.#toasts.toastError(CHECK_CONNECTION);
    });
  }

  selectStore({ StoreId }: StoreSummary): Promise<void> {
    return this.step(async () => {
      const body = this.#auth.userLoggingIn;
      // The store call sends the pending user again as its body. With none there is nothing to
      // send, and the user is logged out.
      if (!body) return this.logOut('login.component-> selectStore function');

      this.#log.log('Store selected, loading store...');
      const path = `jwt/GetToken?${toQuery({ storeId: StoreId })}`;
      const { reply } = await firstValueFrom(
        this.#http.send<LogInReply>({ method: 'POST', path, body, checkToken: false, patienceMs: LOG_IN_PATIENCE_MS }),
      );
      if (await this.#keep(reply?.access_token)) return this.#enter();
      this.#toasts.toastError('The store could not be opened. Please try again.');
      // The user has seen the toast by now; throwing makes `step` log the failure too.
      throw new Error('No token came for the chosen store');
    });
  }

  logOut(place: string): Promise<void> {
    this.#log.log(`Calling authprovider.logOut from ${place}`);
    return this.#auth.logOut();
  }

  openSignUp(): void {
    const storeId = this.#state.currentStoreId;
    void this.#router.navigate(storeId ? ['/customerapp/signup', storeId] : ['/signup']);
  }

  /** A token that names no store must not meet the one of whoever was logged in before. */
  async #keep(token: string | undefined): Promise<boolean> {
    // Without a token the stored store id is left as it was.
    if (!token) return false;
    await firstValueFrom(this.#keys.removeItem(LocalKey.StoreId));
    return this.#keys.refreshJWT(token);
  }

  async #enter(): Promise<void> {
    const state = this.#state;
    this.#auth.IsLoggedIn = true;
    // The role comes from the token that `#keep` has just stored, so this must run after it.
    const portal = portalOf(this.#keys.Token?.Role);
    if (!portal) {
      // Without a store, the guard loads the one that the new token names.
      state.Store = state.Stores = undefined;
      await this.#busy.during(this.#router.navigateByUrl(state.appRoot));
    } else {
      // Only the customer area takes a second segment: store 42 gives `/customerapp/42`, no store
      // gives `/customerapp/storeid`, a placeholder that `namesStore` does not accept as a store.
      const page = portal === 'customerapp' ? [state.currentStoreId ?? 'storeid'] : [];
      await this.#busy.during(this.#router.navigate(['/', portal, ...page]));
    }
  }

  async #explain({ error, url, domain }: LogInReply): Promise<void> {
    switch (error) {
      case 'NotSetup':
        this.#log.log('Store not setup. Redireting to setup url...');
        await this.#router.navigate(['/url', url?.UrlId ?? '']);
        break;
      case 'InactiveUser':
        // A current store id means a shop's own log-in, hence the wording for customers.
        this.#toasts.toast(this.#state.currentStoreId ? CUSTOMER_CLOSED : this.#text('LOGIN.INACTIVEUSER'));
        break;
      case 'WrongDomain':
        this.#toasts.toast(this.#text('LOGIN.WRONGDOMAIN', { domain }), '', 0);
        break;
      case 'CustomerBelongsToAnotherCompany':
        this.#offerNewAccount();
        break;
      default:
        this.#toasts.toast(this.#text('LOGIN.USERPASSINCORRECT'));
        // `InvalidUser` is an ordinary refusal. Any other error, or none, shows the same message
        // but is also thrown, so that `step` logs it.
        if (error !== 'InvalidUser') throw new Error('The log-in call failed');
    }
  }

  #offerNewAccount(): void {
    const question = 'Your login belongs to a different company. Would you like to create a new account?';
    // The answer is not awaited: the step ends, and the page is no longer busy, while the question
    // is still open.
    this.#dialogs.showYesNo('Incorrect login', question, 'Create new account', 'Cancel').subscribe((isWanted) => {
      if (isWanted) this.signupWanted.next();
    });
  }

  #text(key: string, values?: object): string {
    return this.#translate.instant(key, values) as string;
  }
}
