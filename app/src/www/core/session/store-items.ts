import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import type { Store } from '@model/store/store';
import { firstValueFrom } from 'rxjs';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { toQuery } from '../http/backend-call';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { joinRoute } from '../routing/join-route';
import { StateProvider } from '../state/state-provider';
import { StoreCopy } from '../storage/store-copy';
import { nextTask } from '../utilities/slices';
import { NEVER_STARTED, stopwatch } from '../utilities/stopwatch';
import { Menus } from './menus';

const LOCAL_COPY_REFRESH_MS = 300_000;
/** New items are announced, while one that was deleted goes unheard. Thousands of items are not asked for at every PIN. */
const MAX_AGE_MS = 900_000;

type ItemsReply = Pick<Store, 'Items' | 'Images'>;

/** Completes a store that has just come from the back-end, and keeps it for starts without a connection. */
@Injectable({ providedIn: 'root' })
export class StoreItems {
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #menus = inject(Menus);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #storeCopy = inject(StoreCopy);
  #unfinished: Store | undefined;
  #sinceFetch = NEVER_STARTED;
  #fetching: Promise<void> | undefined;

  async complete(store: Store, keptImages: Store['Images']): Promise<void> {
    this.#sinceFetch = stopwatch();
    if (store.Items.length === 0) {
      const reply = await this.#load(store, keptImages);
      if (this.#stateProvider.Store !== store) return;
      // A copy without its items must not replace a good one.
      if (!reply) return this.#makeDoWithCopy(store);
      this.#unfinished = undefined;
      this.#publish(store, reply.Items);
      setTimeout(() => this.#keepLocalCopy(store), LOCAL_COPY_REFRESH_MS);
      await nextTask();
    }
    this.#keepLocalCopy(store);
  }

  /** For the items that came with the store, as those of the device's copy do. */
  async takeOver(store: Store, items: Store['Items']): Promise<void> {
    const state = this.#stateProvider;
    // Meanwhile the store must not pass for a whole one.
    state.IsLoadingItemsAndImages = true;
    try {
      if (await this.#build(store, items)) fillLayouts(store);
    } finally {
      state.IsLoadingItemsAndImages = false;
    }
  }

  /** After a change to the store or its staff, so that a start without a connection knows it too. */
  refreshLocalCopy(): void {
    const { Store, IsLoadingItemsAndImages } = this.#stateProvider;
    if (Store?.Items.length && !IsLoadingItemsAndImages) this.#keepLocalCopy(Store);
  }

  /** Its items may be missing, or may have changed unheard. */
  completeLater(store: Store): void {
    this.#unfinished = store;
  }

  /** Neither the back-end nor the device's copy had items, so nothing can be sold. */
  get areMissing(): boolean {
    return this.areDue && !this.#stateProvider.Store?.Items.length;
  }

  /** The store has no items yet, or what may be old ones: the device's copy, or those from before the line was cut. */
  get areDue(): boolean {
    const { Store, IsLoadingItemsAndImages } = this.#stateProvider;
    return !!Store && Store === this.#unfinished && !IsLoadingItemsAndImages;
  }

  /** For a store that has been open for long. */
  async refresh(): Promise<void> {
    const { Store } = this.#stateProvider;
    if (Store && this.#sinceFetch() > MAX_AGE_MS) this.completeLater(Store);
    if (this.areDue) await this.fetchMissing();
  }

  /** Once the connection is back, fetches what the store lacks, and the prices that have changed since. */
  fetchMissing(): Promise<void> {
    return (this.#fetching ??= this.#fetchMissing().finally(() => (this.#fetching = undefined)));
  }

  async #fetchMissing(): Promise<void> {
    const store = this.#stateProvider.Store;
    if (!store || store !== this.#unfinished || !(await this.#isFor(store))) return;
    if (this.areMissing) return this.complete(store, store.Images);

    const lacksPictures = () => store.Items.some((item) => item.ImageId && !item.Image);
    const loadsPictures = lacksPictures();
    // What is announced from now on may be missing in the reply.
    this.#unfinished = undefined;
    if (!(await this.#replaceItems(store, { loadImages: loadsPictures }))) this.completeLater(store);
    else if (!loadsPictures && lacksPictures()) await this.#replaceItems(store, { loadImages: true });
  }

  async #replaceItems(store: Store, options: { loadImages: boolean }): Promise<boolean> {
    const held = [...store.Items];
    const reply = await this.#fetch(options);
    if (!reply?.Items || !(await this.#isFor(store))) return false;
    if (options.loadImages) store.updateItems({ Images: reply.Images });
    if (!(await this.#build(store, reply.Items, held))) return false;
    this.#sinceFetch = stopwatch();
    fillLayouts(store);
    this.#stateProvider.itemsLoaded.next(store.Items);
    this.#keepLocalCopy(store);
    return true;
  }

  async #fetch(options: { loadImages: boolean }): Promise<ItemsReply | null> {
    const call = { method: 'GET', path: `Items?${toQuery(options)}`, isLong: true, reportFailure: false } as const;
    return (await firstValueFrom(this.#http.send<ItemsReply>(call))).reply;
  }

  /** The line was cut after the store had come, and before its items had. */
  async #makeDoWithCopy(store: Store): Promise<void> {
    this.completeLater(store);
    const items = (await this.#storeCopy.read(store.StoreId))?.Items ?? [];
    if (!items.length || this.#stateProvider.Store !== store) return;
    await this.takeOver(store, items);
    this.#publish(store, items);
  }

  /** The PIN pad is in use while a large catalogue is built. */
  async #load(store: Store, keptImages: Store['Images']): Promise<ItemsReply | null> {
    const state = this.#stateProvider;
    this.#logProvider.log('Items length is zero. loadding items');
    state.IsLoadingItemsAndImages = true;
    try {
      const reply = await this.#fetch({ loadImages: !state.imageLibraryLoaded });
      if (!reply || !(await this.#isFor(store))) return null;

      this.#logProvider.log('Items loaded, updating store items...');
      store.updateItems({ Images: reply.Images }, state.imageLibraryLoaded ? keptImages : []);
      return (await this.#build(store, reply.Items)) ? reply : null;
    } finally {
      state.IsLoadingItemsAndImages = false;
    }
  }

  /** The user may have left the store meanwhile, or another window has switched the device's log-in to another one. */
  async #isFor(store: Store): Promise<boolean> {
    return (await this.#keys.isLoggedInTo(store.StoreId)) && this.#stateProvider.Store === store;
  }

  /** False when the user has left the store meanwhile. */
  #build(store: Store, items: Store['Items'], held?: Store['Items']): Promise<boolean> {
    return store.takeItems(items, () => this.#stateProvider.Store === store, held);
  }

  #publish(store: Store, rows: Store['Items']): void {
    const state = this.#stateProvider;
    this.#logProvider.log(['Items initialized:', store.Items]);

    this.#logProvider.log('Initializing layouts...');
    fillLayouts(store);
    this.#logProvider.log('done.');
    state.itemsLoaded.next(rows);

    if (store.Items.length > 0 && state.mainMenuLinks.some(({ Url }) => Url.includes('wizard'))) {
      void this.#router.navigateByUrl(joinRoute(state.appRoot, state.currentStoreUser?.DefaultPage ?? 'transact'));
    }
    this.#menus.updateMenus();
  }

  #keepLocalCopy(store: Store): void {
    const state = this.#stateProvider;
    const isOpen = () => state.Store === store && !!state.Company;
    const keep = async () => {
      await this.#storeCopy.write(store, isOpen);
      if (isOpen() && state.Company) await firstValueFrom(state.Company.updateLocalDb());
    };
    keep().catch((error: unknown) => this.#logProvider.handleError(error));
  }
}

function fillLayouts(store: Store): void {
  for (const layout of store.Layouts) {
    layout.ItemsCollection = [];
    layout.updateItems();
  }
}
