import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { StateProvider } from '../state/state-provider';
import { AuthProvider } from './auth-provider';
import { GlobalsProvider } from './globals-provider';

/** Takes up a store that the back-end has just set up or reset, without sending its user to the PIN pad. */
@Injectable({ providedIn: 'root' })
export class StoreReload {
  readonly #auth = inject(AuthProvider);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /** Tells whether the store is loaded. */
  async load(): Promise<boolean> {
    const state = this.#state;
    state.imageLibraryLoaded = false;
    if (!(await firstValueFrom(this.#globals.loadStore(this.#factory, this.#auth, false)))) return false;
    this.#openSellingRegister();
    // Changes to the staff reach only the records of the store that is loaded now.
    const atCounter = state.currentStoreUser?.StoreUserId;
    state.currentStoreUser = state.Store?.StoreUsers.find(({ StoreUserId }) => StoreUserId === atCounter);
    return true;
  }

  /** The register of an empty store has no layout, so it leaves its place to one that came with an import. */
  #openSellingRegister(): void {
    const { currentRegister, Store } = this.#state;
    if (currentRegister?.RegisterLayouts.length) return;
    const register = Store?.Registers.findLast(({ RegisterLayouts }) => RegisterLayouts.length);
    if (!register) return;
    this.#state.currentRegister = register;
    this.#keys.setItem(LocalKey.CurrentRegisterId, register.RegisterId).subscribe();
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
