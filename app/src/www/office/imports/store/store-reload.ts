import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { AuthProvider } from '@core/session/auth-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom } from 'rxjs';

/** Takes up a store that the back-end has just set up, without sending its user to the PIN pad. */
@Injectable({ providedIn: 'root' })
export class StoreReload {
  readonly #auth = inject(AuthProvider);
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /** Tells whether the store is loaded. */
  async openCart(): Promise<boolean> {
    const state = this.#state;
    // While the wizard is listed, the arrival of the items would send the user to the default page.
    state.mainMenuLinks = state.mainMenuLinks.filter(({ Url }) => !Url.includes('wizard'));
    state.imageLibraryLoaded = false;
    if (!(await firstValueFrom(this.#globals.loadStore(this.#factory, this.#auth, false)))) return false;
    await this.#router.navigateByUrl(`${state.appRoot}transact/cart`);
    return true;
  }
}
