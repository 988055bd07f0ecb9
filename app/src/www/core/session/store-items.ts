import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import type { Store } from '@model/store/store';
import { firstValueFrom, merge } from 'rxjs';
import { LogProvider } from '../log/log-provider';
import { joinRoute } from '../routing/join-route';
import { StateProvider } from '../state/state-provider';
import { StorageProvider } from '../storage/storage-provider';
import { Menus } from './menus';

const LOCAL_COPY_REFRESH_MS = 300_000;

type ItemsReply = Pick<Store, 'Items' | 'Images'>;

/** Completes a store that has just come from the back-end, and keeps it for starts without a connection. */
@Injectable({ providedIn: 'root' })
export class StoreItems {
  readonly #logProvider = inject(LogProvider);
  readonly #menus = inject(Menus);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #storageProvider = inject(StorageProvider);

  async complete(store: Store, keptImages: Store['Images']): Promise<void> {
    if (store.Items.length === 0) {
      const reply = await this.#fetch();
      // A copy without its items must not replace a good one; and the user may have left meanwhile.
      if (!reply || this.#stateProvider.Store !== store) return;
      this.#receive(store, reply, keptImages);
      setTimeout(() => this.#keepLocalCopy(store), LOCAL_COPY_REFRESH_MS);
    }
    this.#keepLocalCopy(store);
  }

  async #fetch(): Promise<ItemsReply | null> {
    const state = this.#stateProvider;
    this.#logProvider.log('Items length is zero. loadding items');
    state.IsLoadingItemsAndImages = true;
    try {
      const query = `loadImages=${!state.imageLibraryLoaded}`;
      return await firstValueFrom(this.#storageProvider.getCollection<ItemsReply>('Items', '', query));
    } finally {
      state.IsLoadingItemsAndImages = false;
    }
  }

  #receive(store: Store, reply: ItemsReply, keptImages: Store['Images']): void {
    const state = this.#stateProvider;
    this.#logProvider.log('Items loaded, updating store items...');
    store.updateItems(reply, state.imageLibraryLoaded ? keptImages : []);
    this.#logProvider.log('Items initialized:');
    this.#logProvider.log(store.Items);

    this.#logProvider.log('Initializing layouts...');
    for (const layout of store.Layouts) layout.updateItems();
    this.#logProvider.log('done.');
    state.itemsLoaded.next(reply.Items);

    if (store.Items.length > 0 && state.mainMenuLinks.some(({ Url }) => Url.includes('wizard'))) {
      void this.#router.navigateByUrl(joinRoute(state.appRoot, state.currentStoreUser?.DefaultPage ?? 'transact'));
    }
    this.#menus.updateMenus();
  }

  #keepLocalCopy(store: Store): void {
    const { Store, Company } = this.#stateProvider;
    if (Store !== store || !Company) return;
    merge(store.updateLocalDb(), Company.updateLocalDb()).subscribe({
      error: (error: unknown) => this.#logProvider.handleError(error),
    });
  }
}
