/*
 * Asks the back-end which stores a user may enter, and acts on the length of the list. An empty
 * list ends in a log-out, a single store is entered at once with a token of its own, and several
 * are put into the state to be chosen from. Without a list, the stored role and the kind of
 * failure decide between another area of the app and a fresh log-in. StoreSession calls this when
 * it has no store to build.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { ToastProvider } from '../dialogs/toast-provider';
import { LOG_IN_PATIENCE_MS, toQuery } from '../http/backend-call';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import type { StoreSummary } from '../state/state-records';
import type { AuthProvider } from './auth-provider';

const NO_STORES =
  'Your login is successful but your user account is not added to any stores. Please ask your administrator to add your user to a store in "Settings -> Stores"';
const NOT_OPENED = 'Your store could not be opened. Check your connection and log in again.';

/** Finds a store for a session that names none. */
@Injectable({ providedIn: 'root' })
export class StoreChooser {
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #localStoreProvider = inject(LocalStorageProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #toastProvider = inject(ToastProvider);

  /** No store is loaded afterwards, so the result is false; null when the back-end gave no list. */
  async loadCompanyStores(authProvider: AuthProvider): Promise<false | null> {
    const { kind, reply: stores } = await firstValueFrom(
      this.#httpServiceProvider.send<StoreSummary[]>({
        method: 'GET',
        path: 'Stores/GetStoresList',
        retryOnFailure: false,
        patienceMs: LOG_IN_PATIENCE_MS,
      }),
    );
    // An empty array is truthy and passes on to the next check. Only a missing reply ends here,
    // and `kind` tells an answer without a list from a call that failed.
    if (!stores) {
      await this.#leaveStaffArea(authProvider, { wasAnswered: kind === 'answered' });
      return null;
    }
    if (stores.length === 0) {
      alert(NO_STORES);
      void authProvider.logOut();
      return false;
    }

    this.#logProvider.log(['stores loaded: ', stores]);
    if (stores.length === 1) {
      // Even when the store is entered, the result stays false: the session is not built here, but
      // after the navigation to the app's root.
      await this.#enter(stores[0], authProvider);
    } else {
      this.#logProvider.log('user has access to multiple stores... Select your store now');
      this.#stateProvider.Stores = stores;
    }
    return false;
  }

  async #leaveStaffArea(authProvider: AuthProvider, { wasAnswered }: { wasAnswered: boolean }): Promise<void> {
    const role = await firstValueFrom(this.#localStoreProvider.getItem(LocalKey.Role));
    // With the role Customer the way leads to /customerapp, whether or not the call was answered.
    // Any other role, or none, goes to /signup after an answer without a list, and to a new log-in
    // after a failed call.
    const area = role === 'Customer' ? 'customerapp' : 'signup';
    // Whoever's call merely failed, or whose log-in has ended, has a shop, and must not be asked to sign up for one.
    const belongsThere = wasAnswered || role === 'Customer';
    if (belongsThere) void this.#router.navigateByUrl(`/${area}`);
    else this.#startOver(authProvider);
  }

  async #enter({ StoreId, CompanyId }: StoreSummary, authProvider: AuthProvider): Promise<void> {
    // StoreSession needs both ids to load a store, so both are written before the navigation below
    // can lead there.
    await firstValueFrom(this.#localStoreProvider.setItem(LocalKey.StoreId, StoreId));
    await firstValueFrom(this.#localStoreProvider.setItem(LocalKey.CompanyId, CompanyId));

    this.#logProvider.log('user has only access to one store... Getting the store token...');
    // The token is asked for with the log-in details that `userLoggingIn` still holds:
    // StoreSession drops them only once a store is loaded.
    const { reply } = await firstValueFrom(
      this.#httpServiceProvider.send<{ access_token?: string }>({
        method: 'POST',
        path: `jwt/GetToken?${toQuery({ storeId: StoreId })}`,
        body: authProvider.userLoggingIn,
        retryOnFailure: false,
        patienceMs: LOG_IN_PATIENCE_MS,
      }),
    );
    // A token in the reply is not enough; refreshJWT must accept it too, or the user is sent back
    // to log in.
    if (reply?.access_token && (await this.#localStoreProvider.refreshJWT(reply.access_token))) {
      void this.#router.navigateByUrl(this.#stateProvider.appRoot);
    } else {
      this.#startOver(authProvider);
    }
  }

  /** The guard lets nobody in without a store, so staying would leave an empty window. */
  #startOver(authProvider: AuthProvider): void {
    this.#toastProvider.toastError(NOT_OPENED, 'OK', 10_000);
    void authProvider.logOut();
  }
}
