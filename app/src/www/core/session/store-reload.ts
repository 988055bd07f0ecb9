import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom } from 'rxjs';
import { StateProvider } from '../state/state-provider';
import { AuthProvider } from './auth-provider';
import { GlobalsProvider } from './globals-provider';

/** Takes up a store that the back-end has just set up or reset, without sending its user to the PIN pad. */
@Injectable({ providedIn: 'root' })
export class StoreReload {
  readonly #auth = inject(AuthProvider);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /** Tells whether the store is loaded. */
  async load(): Promise<boolean> {
    const state = this.#state;
    state.imageLibraryLoaded = false;
    if (!(await firstValueFrom(this.#globals.loadStore(this.#factory, this.#auth, false)))) return false;
    // Changes to the staff reach only the records of the store that is loaded now.
    const atCounter = state.currentStoreUser?.StoreUserId;
    state.currentStoreUser = state.Store?.StoreUsers.find(({ StoreUserId }) => StoreUserId === atCounter);
    return true;
  }

  async openCart(): Promise<boolean> {
    const state = this.#state;
    // While the wizard is listed, the arrival of the items would send the user to the default page.
    state.mainMenuLinks = state.mainMenuLinks.filter(({ Url }) => !Url.includes('wizard'));
    if (!(await this.load())) return false;
    // Back must not offer once more what has just been done.
    await this.#router.navigateByUrl(`${state.appRoot}transact/cart`, { replaceUrl: true });
    return true;
  }
}
