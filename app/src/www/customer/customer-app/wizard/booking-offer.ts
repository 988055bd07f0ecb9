/*
 * Loads what a store offers for booking in two calls and puts it into the shared state. The first
 * call brings the store, its users, layouts and price book; the second sends the layout ids
 * gathered from it and brings the items. Prices from the book are laid over the items last, as
 * they need the items to be there. After each call it gives up if its injector was destroyed, so
 * that a closed wizard does not go on changing the state.
 */
import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Item } from '@model/catalogue/item';
import type { PriceBook } from '@model/catalogue/price-book';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { PublicStore, type StoreReply } from '@shared/sign-in/public-store';
import { firstValueFrom } from 'rxjs';

interface SetUpReply extends StoreReply {
  StoreUsers?: { User: object }[];
  Layouts?: object[];
  PriceBook?: object;
}

/** What a store offers for booking. It is put into the state, where the item list looks for it. */
@Injectable()
export class BookingOffer {
  readonly #destroyRef = inject(DestroyRef);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #publicStore = inject(PublicStore);
  readonly #state = inject(StateProvider);

  readonly layoutIds = signal<string[]>([]);
  readonly priceBook = signal<PriceBook | undefined>(undefined);

  /** The store with its items; "unknown" when there is no such store, and null when a call failed or the wizard was closed. */
  async load(action: 'GetBookingApp' | 'GetPickupDeliveryApp'): Promise<Store | 'unknown' | null> {
    const path = `CustomerApp/${action}?${toQuery({ storeId: this.#state.currentStoreId })}`;
    const { kind, reply } = await firstValueFrom(
      this.#http.send<SetUpReply>({ method: 'GET', path, withAuth: false, checkToken: false, reportFailure: false }),
    );
    // Only a call of kind "notReached" gives null, which the wizard shows as failed. Whatever else
    // comes back without a Store counts as an unknown store.
    if (!reply?.Store) return kind === 'notReached' ? null : 'unknown';
    if (this.#destroyRef.destroyed) return null;
    const subject = action === 'GetBookingApp' ? 'appointment' : 'pickup & delivery';
    this.#log.log([`Load ${subject} setup result: `, reply]);

    // Has to finish before the next call, whose body is the layoutIds that #install sets.
    const store = await this.#install(reply);
    const { reply: items } = await firstValueFrom(
      this.#http.send<Parameters<Store['updateItems']>[0]>({
        method: 'POST',
        path: 'CustomerApp/GetItemsByLayoutIds',
        body: this.layoutIds(),
        checkToken: false,
        reportFailure: false,
      }),
    );
    if (!items?.Items || this.#destroyRef.destroyed) return null;
    store.updateItems(items);
    this.#applyPriceBook(store);
    for (const layout of store.Layouts) layout.updateFrom(layout);
    return store;
  }

  /** The item that is booked without asking, because there is no other. */
  get onlyItem(): Item | undefined {
    const layouts = this.#state.Store?.Layouts ?? [];
    // With two layouts of one item each there is still a choice, so this gives undefined, as it
    // does before a store is loaded.
    return layouts.length === 1 && layouts[0].ItemsCollection.length === 1 ? layouts[0].ItemsCollection[0] : undefined;
  }

  async #install(reply: SetUpReply): Promise<Store> {
    const [factory, state] = [this.#factory, this.#state];
    const store = await this.#publicStore.install(reply);
    state.Company?.Users.push(
      ...fillAll(
        factory.createUser,
        reply.StoreUsers?.map(({ User }) => User),
      ),
    );
    this.#log.log(['Get booking app result:', reply.Layouts]);
    store.Layouts = fillAll(factory.createLayout, reply.Layouts);
    this.layoutIds.set(store.Layouts.map(({ LayoutId }) => LayoutId));
    this.priceBook.set(reply.PriceBook && filled(factory.createPriceBook(), reply.PriceBook));
    // The item list shows the layouts of the current register.
    state.currentRegister = Object.assign(factory.createRegister(), { RegisterLayouts: this.layoutIds() });
    return store;
  }

  #applyPriceBook(store: Store): void {
    const book = this.priceBook();
    for (const { ItemId, Price, Duration } of book?.PriceBookItems ?? []) {
      const item = store.getItem(ItemId);
      // A price book may list items that this store does not have; they are passed over.
      if (!item) continue;
      item.RetailPrice = Price;
      // A duration of 0 or none leaves the item's own turnaround time, whereas the price is taken
      // over even when it is 0.
      if (book?.UseDurations && Duration) item.TurnaroundTimeMinutes = Duration;
    }
  }
}
