import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import type { ModelFactory } from '@model/model-factory';
import { defer, Observable } from 'rxjs';
import type { MenuId } from '../configuration/configuration';
import { LogProvider } from '../log/log-provider';
import { joinRoute } from '../routing/join-route';
import { StateProvider } from '../state/state-provider';
import type { MenuLink, ThemeType } from '../state/state-records';
import { TransactionType } from '../state/transaction-type';
import type { AuthProvider } from './auth-provider';
import { changeTransactionType } from './change-transaction-type';
import { Menus } from './menus';
import { StoreChooser } from './store-chooser';
import { StoreSession } from './store-session';
import { Themes } from './themes';

/** Turns a signed-in user into a working store session, and starts each new sale in it. */
@Injectable({ providedIn: 'root' })
export class GlobalsProvider {
  readonly #logProvider = inject(LogProvider);
  readonly #menus = inject(Menus);
  readonly #router = inject(Router);
  readonly #stateProvider = inject(StateProvider);
  readonly #storeChooser = inject(StoreChooser);
  readonly #storeSession = inject(StoreSession);
  readonly #themes = inject(Themes);

  /** Emits true when the store session is ready. With `navigate` the user goes on to the PIN pad. */
  loadStore(modelFactory: ModelFactory, authProvider: AuthProvider, navigate = true): Observable<boolean | null> {
    return defer(() => this.#storeSession.loadStore(modelFactory, authProvider, navigate));
  }

  loadCompanyStores(authProvider: AuthProvider): Observable<false | null> {
    return defer(() => this.#storeChooser.loadCompanyStores(authProvider));
  }

  initializeTheme(): Promise<void> {
    return this.#themes.initializeTheme();
  }

  setTheme(theme: string, type: ThemeType, persist = false): void {
    this.#themes.setTheme(theme, type, persist);
  }

  getMenu(menuId: MenuId): MenuLink[] {
    return this.#menus.getMenu(menuId);
  }

  updateMenus(): void {
    this.#menus.updateMenus();
  }

  addServiceQueu(count = 0): void {
    this.#menus.addServiceQueu(count);
  }

  /**
   * Emits once the new sale is in place; completes without a value when the old one could not be dropped, or another has
   * taken its place meanwhile.
   */
  cancelAndPrepareForNewTransaction(modelFactory: ModelFactory, navigate = true): Observable<void> {
    return new Observable((caller) => {
      const replaceSale = async () => {
        const sale = this.#stateProvider.currentTransaction;
        await sale?.removeModifiedFromIdb();
        if (this.#stateProvider.currentTransaction !== sale) return;
        this.#startSale(modelFactory);
        // The caller may fill in the new sale before anybody else hears of it.
        caller.next();
        this.#announceCancellation(navigate);
      };
      replaceSale()
        .catch((error: unknown) => this.#logProvider.handleError(error))
        .finally(() => caller.complete());
    });
  }

  setTransactionType(type: TransactionType): void {
    const state = this.#stateProvider;
    this.#logProvider.log(`Setting the transaction type to: ${TransactionType[type]}`);
    state.currentTransactionType = type;
    const sale = state.currentTransaction;
    if (!sale) return;

    changeTransactionType(sale, type, state.currentRegister);
    sale.keepLocally();
    state.refreshTransaction();
    if (type === TransactionType.Invoice) return;
    // A due-date picker that is still on screen may write its value back during this turn.
    setTimeout(() => {
      sale.DueDateTime = null;
      state.refreshTransaction();
    });
  }

  /** Keeps `contactGroups`, and whom the register gives to each new sale, in step with a contact that was just saved. */
  updateContactGroups(contact: Contact): void {
    const state = this.#stateProvider;
    const others = state.contactGroups.filter(({ ContactId }) => ContactId !== contact.ContactId);
    const isListed = others.length < state.contactGroups.length;
    const isGroup = contact.ContactType === ContactType.Group && !contact.IsDeleted;
    // Sales are priced by them, and the contact may still be edited on screen.
    const copy = contact.remade(contact);
    if (isListed || isGroup) state.contactGroups = isGroup ? [...others, copy] : others;
    const register = state.currentRegister;
    if (register?.DefaultCustomerId === contact.ContactId) register.DefaultCustomer = contact.IsDeleted ? null : copy;
  }

  #startSale(modelFactory: ModelFactory): void {
    const state = this.#stateProvider;
    const sale = modelFactory.createTransaction();
    if (state.Store) sale.StoreId = state.Store.StoreId;
    state.putInHand({ currentTransaction: sale });
    this.setTransactionType(TransactionType.Invoice);
  }

  #announceCancellation(navigate: boolean): void {
    if (navigate) void this.#router.navigateByUrl(joinRoute(this.#stateProvider.appRoot, 'transact/cart'));
    this.#logProvider.log('Transaction cancelled');
    this.#stateProvider.transactionCancelled.next(true);
  }
}
