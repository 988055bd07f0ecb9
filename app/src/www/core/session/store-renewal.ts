import { inject, Injectable } from '@angular/core';
import type { Tax } from '@model/catalogue/tax';
import type { Company } from '@model/company/company';
import { type Entity, fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { STORE_COLLECTIONS } from '@model/store/store-collections';
import { firstValueFrom } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { ConnectionStatusProvider } from '../http/connection-status-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { StoreCopy } from '../storage/store-copy';
import { type CompanyAndStore, StoreLoader } from '../storage/store-loader';
import { useRegionOf } from '../utilities/region';
import { Utilities } from '../utilities/utilities';
import { StandingCustomers } from './standing-customers';
import { StoreItems } from './store-items';

export interface RenewalOptions {
  patienceMs: number;
  /** Asked once the reply is there. */
  isWelcome?: () => boolean;
}

/**
 * Brings the open store up to date with what was changed elsewhere. Unlike a load it leaves everything in place that is
 * in use: the sale in hand, the items, this device's register.
 */
@Injectable({ providedIn: 'root' })
export class StoreRenewal {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #copy = inject(StoreCopy);
  readonly #factory = inject(ModelFactory);
  readonly #items = inject(StoreItems);
  readonly #keys = inject(LocalStorageProvider);
  readonly #loader = inject(StoreLoader);
  readonly #log = inject(LogProvider);
  readonly #standingCustomers = inject(StandingCustomers);
  readonly #state = inject(StateProvider);
  readonly #report = (error: unknown) => this.#log.handleError(error);

  /** Tells whether the store is now as the back-end has it. New items follow in the background. */
  async renew({ patienceMs, isWelcome = () => true }: RenewalOptions): Promise<boolean> {
    const store = this.#state.Store;
    if (!store || !this.#connection.IsOnline) return false;
    const reply = await this.#loader.latest(patienceMs);
    // The user may have left the store meanwhile, or another window has switched the device's log-in to another one.
    if (reply?.Store?.StoreId !== store.StoreId || this.#state.Store !== store || !isWelcome()) return false;
    let gone: Tax[];
    try {
      gone = await this.#take(reply, store);
    } catch (error) {
      this.#report(error);
      return false;
    }
    this.#keep(store).catch(this.#report);
    this.#refreshItems(store, gone).catch(this.#report);
    return true;
  }

  /** Once taxes were merged, the items name others, and are sold with those from before until they have been read again. */
  async #refreshItems(store: Store, goneTaxes: readonly Tax[]): Promise<void> {
    if (goneTaxes.length) this.#items.completeLater(store);
    await this.#items.refresh();
    if (!goneTaxes.length || this.#items.areDue) return;
    store.Taxes.splice(0, store.Taxes.length, ...store.Taxes.filter((tax) => !goneTaxes.includes(tax)));
    this.#items.refreshLocalCopy();
  }

  /** Gives the taxes that are no longer listed. They stay for now. */
  async #take(reply: CompanyAndStore, store: Store): Promise<Tax[]> {
    const state = this.#state;
    const taxes = [...store.Taxes];
    const { currentRegister: register } = state;
    const { DefaultCustomer, DefaultCustomerId } = register ?? {};
    const keepMethodsInUse = this.#methodsInUse(store);
    // Its many lines would push what led to a fault out of the log.
    this.#log.muted(() => {
      if (state.Company) renewCompany(state.Company, reply.Company);
      store.updateWithoutCollections(reply.Store);
      // In their order, since registers find their payment methods in the store.
      for (const [name, create] of STORE_COLLECTIONS)
        renewList<typeof name, Entity>(store, name, fillAll<Entity>(this.#factory[create], reply.Store[name]));
      keepMethodsInUse();
      if (reply.PaymentProcessors)
        state.PaymentProcessors = fillAll(this.#factory.createPaymentProcessor, reply.PaymentProcessors);
      if (reply.SubscribedCustomer)
        state.SubscribedCustomer = filled(this.#factory.createContact(), reply.SubscribedCustomer);
    });
    // Those of a sister store came with an order that was looked at.
    const named = new Set(store.Items.flatMap(({ ItemTaxes }) => ItemTaxes));
    const goneTaxes = taxes.filter((tax) => named.has(tax.TaxId) && !store.Taxes.includes(tax));
    store.Taxes.push(...goneTaxes);
    if (state.Company) Utilities.initFields(state.Company);

    const now = store.Registers.find(({ RegisterId }) => RegisterId === register?.RegisterId) ?? store.Registers.at(0);
    // On a new device, the customers come after the store.
    if (now && DefaultCustomer && now.DefaultCustomerId === DefaultCustomerId) now.DefaultCustomer = DefaultCustomer;
    else await this.#standingCustomers.findUsual(now);
    state.currentRegister = now;

    this.#keys.setItem(LocalKey.Culture, store.Culture).subscribe();
    await useRegionOf(store, { isTill: true }).catch(this.#report);
    state.refreshCompany();
    state.refreshStore();
    if (store.Items.length) state.itemsLoaded.next(store.Items);
    return goneTaxes;
  }

  /** A payment that a card was charged for must go on counting as one, until its sale is saved. Gives what puts them back. */
  #methodsInUse({ PaymentMethods: methods }: Store): () => void {
    const paidBy = this.#state.currentTransaction?.Payments.map(({ PaymentMethodId }) => PaymentMethodId) ?? [];
    const inUse = methods.filter(({ PaymentMethodId }) => paidBy.includes(PaymentMethodId));
    const before = inUse.map((method) => ({ ...method }));
    return () => {
      for (const [index, method] of inUse.entries()) Object.assign(method, before[index]);
      methods.push(...inUse.filter((method) => !methods.includes(method)));
    };
  }

  /** So that whoever is let in without a connection is let in by the same rules. */
  async #keep(store: Store): Promise<void> {
    await this.#copy.renew(store);
    if (this.#state.Store === store && this.#state.Company) await firstValueFrom(this.#state.Company.updateLocalDb());
  }
}

/**
 * Makes the owner's list what it is now. The list, and each record that it holds already, stay the same objects: the
 * pages that stay in memory, a running save and the sale in hand refer to them.
 */
function renewList<Name extends string, T extends Entity>(
  owner: Record<Name, T[]>,
  name: Name,
  records: readonly T[],
): void {
  const held = owner[name];
  const keyOf = (record: T) => Reflect.get(record, Utilities.getKeyName(name)) as string;
  const known = new Map(held.map((record) => [keyOf(record), record]));
  held.splice(0, held.length, ...records.map((record) => Object.assign(known.get(keyOf(record)) ?? record, record)));
}

function renewCompany(company: Company, row: object): void {
  const { Users, Roles, Stores, StoreUsers, ExtraFields } = company;
  const held = { Users, Roles, Stores, StoreUsers, ExtraFields };
  company.updateFrom(row);
  for (const name of Object.keys(held) as (keyof typeof held)[])
    renewList<typeof name, Entity>(held, name, company[name]);
  Object.assign(company, held);
}
