import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { joinRoute } from '../routing/join-route';
import { StateProvider } from '../state/state-provider';
import { AuthProvider } from './auth-provider';

/** Takes a page that has obtained a store user's token into that store. The PIN page lets the user in unasked. */
@Injectable({ providedIn: 'root' })
export class HandOver {
  readonly #auth = inject(AuthProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /** Opens a route below the application root. False when there is no token, or it cannot be stored. */
  async enter(token: string | undefined, route: string): Promise<boolean> {
    if (!token || !(await this.#keys.refreshJWT(token))) return false;
    const state = this.#state;
    this.#auth.IsLoggedIn = true;
    // Without a store, the guard loads the one that the new token names.
    state.Store = state.Stores = state.currentStoreUser = undefined;
    state.putInHand({ currentContact: undefined });
    await this.#keep(LocalKey.RedirectPath, joinRoute(state.appRoot, route));
    await this.#keep(LocalKey.CurrentUserId, this.#keys.Token?.UserId);
    await this.#router.navigateByUrl(state.appRoot, { replaceUrl: true });
    return true;
  }

  #keep(key: LocalKey, value: unknown): Promise<unknown> {
    return firstValueFrom(this.#keys.setItem(key, value), { defaultValue: null });
  }
}
