/*
 * Offers two sources to copy from, the reseller's businesses and the user's other stores. Both end
 * in importStore(), which leaves the choice in StateProvider and opens the import page. A store of
 * the user's own is first wrapped as a business, so that the import page handles one type only.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { ResellerDemoBusiness } from '@model/reseller/reseller';
import type { Store } from '@model/store/store';
import { KIT } from '@shared/kit';
import { BusinessCard } from './business-card';
import { DemoBusinesses } from './demo-businesses';

/** The choice of the business or sister store to copy from. */
@Component({
  selector: 'imports-menu',
  imports: [BusinessCard, KIT],
  templateUrl: './imports-menu.html',
  styleUrl: './business-cards.scss',
  host: { class: 'page' },
})
export class ImportsMenuComponent {
  readonly #factory = inject(ModelFactory);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  /**
   * Constructed in a field initializer, where inject() is allowed.
   */
  protected readonly resellerDemoBusinesses = new DemoBusinesses();
  /**
   * The current store is left out, as it cannot be copied into itself.
   */
  protected readonly otherStores = computed(
    () => this.#state.userStoreList?.filter(({ StoreId }) => StoreId !== this.#state.Store?.StoreId) ?? [],
  );
  protected readonly pickedStore = signal<Store | undefined>(undefined);

  protected importStore(business: ResellerDemoBusiness): void {
    // Must precede the navigation: GettingStartedComponent reads the title while it is being
    // created.
    this.#state.importingDemoBusiness = business;
    void this.#router.navigateByUrl(`${this.#state.appRoot}settings/imports/fromstore`);
  }

  protected importFromOwnStore(store: Store | undefined): void {
    const fields = { Title: store?.Name, Subtitle: '(your own store)', StoreId: store?.StoreId };
    this.importStore(filled(this.#factory.createResellerDemoBusiness(), fields));
  }
}
