/*
 * Loads the company and store that the device's stored ids name, and turns the reply into the
 * models held in StateProvider. loadStore first fetches, then installs: models, current register,
 * items, theme and standing customers, in that order. Without ids or a reply it hands over to
 * StoreChooser, and any error on the way takes the store out of the state again. Items that did
 * not come with the store, and the customers, are still being read when it returns.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { fillAll, filled } from '@model/entity';
import type { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { firstValueFrom } from 'rxjs';
import { IndexedDbProvider } from '../databases/indexed-db-provider';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { LogProvider } from '../log/log-provider';
import { joinRoute } from '../routing/join-route';
import { StateProvider } from '../state/state-provider';
import { StorageProvider } from '../storage/storage-provider';
import type { CompanyAndStore } from '../storage/store-loader';
import { useRegionOf } from '../utilities/region';
import { Utilities } from '../utilities/utilities';
import type { AuthProvider } from './auth-provider';
import { LocalPreferenceProvider } from './local-preference-provider';
import { StandingCustomers } from './standing-customers';
import { StoreChooser } from './store-chooser';
import { StoreItems } from './store-items';
import { Themes } from './themes';

/** Builds the state of the store that the session keys name. */
@Injectable({ providedIn: 'root' })
export class StoreSession {
  readonly #connectionStatusProvider = inject(ConnectionStatusProvider);
  readonly #indexedDbProvider = inject(IndexedDbProvider);
  readonly #localPreferenceProvider = inject(LocalPreferenceProvider);
  readonly #localStoreProvider = inject(LocalStorageProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #standingCustomers = inject(StandingCustomers);
  readonly #storageProvider = inject(StorageProvider);
  readonly #storeChooser = inject(StoreChooser);
  readonly #storeItems = inject(StoreItems);
  readonly #themes = inject(Themes);
  readonly #report = (error: unknown) => this.#logProvider.handleError(error);

  /**
   * Gives true once the store is installed, and false after an error or when the chooser took
   * over. Null means that the chooser got no list of stores. `navigate` affects only the step to
   * the PIN pad.
   */
  async loadStore(modelFactory: ModelFactory, authProvider: AuthProvider, navigate: boolean): Promise<boolean | null> {
    const state = this.#stateProvider;
    this.#logProvider.log('Loading store ...');
    state.isNavigating = true;
    try {
      const reply = await this.#fetch();
      if (reply) await this.#install(reply, modelFactory);
      state.isNavigating = false;
      // The await keeps a rejection of the chooser inside this try, so that it is logged and leads
      // to the start page like a failed load.
      if (!reply) return await this.#storeChooser.loadCompanyStores(authProvider);
    } catch (error) {
      this.#report(error);
      // A store that is only half built must not pass for a session.
      state.Store = undefined;
      state.isNavigating = false;
      void this.#router.navigateByUrl(joinRoute(state.appRoot, 'start'));
      return false;
    }

    // The chooser needs these details to get a store's token, so they are dropped only after a
    // load that succeeded.
    authProvider.userLoggingIn = undefined;
    if (navigate && this.#localStoreProvider.Token) this.#goToPinPad().catch(this.#report);
    return true;
  }

  async #fetch(): Promise<CompanyAndStore | null> {
    this.#localPreferenceProvider.init();
    const [storeId, companyId] = await Promise.all([this.#read(LocalKey.StoreId), this.#read(LocalKey.CompanyId)]);
    // One id without the other is not enough: the company's names the database that is loaded
    // next, and a missing one sends the user to the chooser.
    if (!storeId || !companyId) {
      this.#logProvider.log('No storeid, getting all stores...');
      return null;
    }

    this.#logProvider.log('Loading company db');
    await this.#indexedDbProvider.loadGlobalDataBase(companyId);
    this.#logProvider.log('Store is available, loading store');
    const reply = await firstValueFrom(this.#storageProvider.getCompanyAndStore());
    this.#logProvider.log(['Company and store loaded: ', reply]);
    if (!reply) this.#logProvider.log('No compAndStr, getting all stores...');
    return reply;
  }

  async #install(reply: CompanyAndStore, modelFactory: ModelFactory): Promise<void> {
    const state = this.#stateProvider;
    const { Culture, StoreId } = reply.Store;
    // The region is awaited along with the register's id, so it is settled before any model is
    // built.
    const [registerId] = await Promise.all([
      this.#read(LocalKey.CurrentRegisterId),
      useRegionOf(reply.Store, { isTill: true }),
    ]);
    this.#localStoreProvider.setItem(LocalKey.Culture, Culture).subscribe();
    this.#indexedDbProvider.loadStoreDataBase(StoreId).catch(this.#report);

    // Has to be read before #buildModels, which puts a new store into the state. StoreItems falls
    // back on these pictures when the image library is loaded already and the items are fetched
    // without them.
    const keptImages = state.Store?.Images ?? [];
    const store = this.#buildModels(reply, modelFactory);
    // If the stored id is '7' and the store has registers '3' and '5', the first one, '3', is
    // taken. A store without registers leaves this undefined.
    const register = store.Registers.find(({ RegisterId }) => RegisterId === registerId) ?? store.Registers.at(0);
    // In the device's copy it is plain data.
    const usual = register?.DefaultCustomer;
    if (usual) register.DefaultCustomer = filled(modelFactory.createContact(), usual);
    state.currentRegister = register;

    // Awaited, because complete() goes by the number of items in the store: with some it just
    // writes the local copy, with none it fetches them from the back-end.
    if (reply.Store.Items?.length) await this.#storeItems.takeOver(store, reply.Store.Items);
    // Not awaited, so the user need not wait for the items. Offline, the store is marked as
    // unfinished, and a later fetchMissing() takes it up.
    if (this.#connectionStatusProvider.IsOnline) this.#storeItems.complete(store, keptImages).catch(this.#report);
    else this.#storeItems.completeLater(store);
    this.#themes.initializeTheme().catch(this.#report);
    // The groups of the store before must not count as known. A usual customer who belongs to a
    // group is thus announced only once read() has found that group, and read() in turn needs the
    // current register set above.
    state.contactGroups = [];
    void this.#standingCustomers.read();
  }

  /** Each model goes into the state before it is filled, because its children look their references up there. */
  #buildModels(reply: CompanyAndStore, modelFactory: ModelFactory): Store {
    const state = this.#stateProvider;
    const store = (state.Store = modelFactory.createStore());
    const company = (state.Company = modelFactory.createCompany());
    company.updateFrom(reply.Company);
    // The items are held back here, since #install has StoreItems build them once the register is
    // set.
    store.updateFrom({ ...reply.Store, Items: [] });
    // The device's copy holds the pictures too.
    if (reply.Store.Images?.length) store.updateItems({ Images: reply.Store.Images });
    this.#logProvider.log('Store updated successfully');

    Utilities.initFields(company);
    state.PaymentProcessors = fillAll(modelFactory.createPaymentProcessor, reply.PaymentProcessors);
    // The undefined matters: it clears the customer left by a store that was open before.
    state.SubscribedCustomer = reply.SubscribedCustomer
      ? filled(modelFactory.createContact(), reply.SubscribedCustomer)
      : undefined;
    return store;
  }

  async #goToPinPad(): Promise<void> {
    const state = this.#stateProvider;
    this.#logProvider.log(state.Company?.StoreUsers);
    await this.#router.navigateByUrl(joinRoute(state.appRoot, 'pin'));
    // Runs in a later task, after the navigation has settled.
    setTimeout(() => (state.showLeftSideNav = false));
  }

  #read(key: LocalKey): Promise<string | undefined> {
    return firstValueFrom(this.#localStoreProvider.getItem(key));
  }
}
