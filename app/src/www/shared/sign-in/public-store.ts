/*
 * Fetches the store and company that an address names, without a log-in, and puts them into the
 * shared state. `load` decides whether a call is needed and `install` turns the reply into model
 * objects; a caller that already has such a reply can use `install` directly.
 */
import { inject, Injectable } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import { useRegionOf } from '@core/utilities/region';
import type { Company } from '@model/company/company';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { firstValueFrom } from 'rxjs';

/** What a customer-app address holds when it names no store. */
const NO_STORE = ['storeid', 'undefined'];

export interface StoreReply {
  Store: Row<Store>;
  Company: Row<Company>;
}

/**
 * Also narrows the type, so after a true result the id is a string. The texts `storeid` and
 * `undefined` count as no store, just like an empty id.
 */
export function namesStore(storeId: string | undefined): storeId is string {
  return !!storeId && !NO_STORE.includes(storeId);
}

/** Gives a customer's page the store of its address, with that store's theme and culture. */
@Injectable({ providedIn: 'root' })
export class PublicStore {
  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  /** Does nothing when a store is loaded already. */
  async load(storeId: string | undefined): Promise<void> {
    if (!namesStore(storeId) || this.#state.Store) return;
    const path = `CustomerApp/GetThemeAndFeatures?${toQuery({ storeId })}`;
    const { reply } = await firstValueFrom(
      this.#http.send<StoreReply>({ method: 'GET', path, withAuth: false, checkToken: false, reportFailure: false }),
    );
    // A reply without a store leaves the state, theme and region untouched.
    if (reply?.Store) await this.install(reply);
  }

  async install(reply: StoreReply): Promise<Store> {
    // Awaited first, so the state changes only once the region has been dealt with.
    await useRegionOf(reply.Store);
    const company = filled(this.#factory.createCompany(), reply.Company);
    const store = this.#factory.createStore();
    // Both objects are in the state before the store is filled, so code that runs during
    // `updateFrom` can find them there.
    Object.assign(this.#state, { Company: company, Store: store });
    store.updateFrom(reply.Store);
    this.#globals.setTheme(company.CustomerAppSettings.Theme, company.CustomerAppSettings.ThemeType);
    return store;
  }
}
