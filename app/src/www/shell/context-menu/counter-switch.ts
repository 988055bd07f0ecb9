/*
 * Switches the device to another store or register and brings the sale in hand into line with it.
 * A store switch checks for refusals, fetches a token for the new store, clears the old store's
 * state and goes to the PIN page, in that order, so that a refusal or a missing token leaves the
 * sale and the store as they were. A register switch stays in the store: it remembers the register
 * and passes it to applyDefaultCustomer. That method reads the database and then checks that the
 * sale may still be changed.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import type { LogInReply } from '@core/session/auth-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Register } from '@model/register/register';
import { setCustomer } from '@www/counter/contacts/moved-address';
import { reasonToRefuse } from '@www/counter/sale/payments/sale-change-guard';
import { UNSAVED_CARD_PAYMENT } from '@www/payments/charging/unsaved-card-payment';
import { firstValueFrom } from 'rxjs';
import { StoreLeaving } from '../pin/store-leaving';

/** Moves this device to another store or register. */
@Injectable({ providedIn: 'root' })
export class CounterSwitch {
  readonly #database = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #leaving = inject(StoreLeaving);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  async switchStore(storeId: string): Promise<void> {
    const state = this.#state;
    const { Store: store, currentTransaction: sale } = state;
    if (!store) return;
    // Yields a text to show, or a falsy value when nothing stands in the way. The active store is
    // checked first, so choosing it again gets that message even with a card payment in the sale.
    const refusal =
      storeId === store.StoreId
        ? `Store "${store.Name}" is already active`
        : sale?.HasUnsavedCardPayment && UNSAVED_CARD_PAYMENT;
    if (refusal) {
      this.#toasts.toast(refusal);
      return;
    }
    // Comes after the refusals above, so the user is not asked about a switch that cannot happen.
    if (!(await this.#leaving.isAgreed())) return;

    this.#log.log(state.userStoreList?.map(({ StoreId, Name }) => ({ StoreId, Name })));
    state.isNavigating = true;
    // Must run while currentStoreUser is still set, since the request carries that user's id.
    if (!(await this.#takeTokenOf(storeId))) {
      state.isNavigating = false;
      this.#toasts.toastError('The store could not be switched. Please try again.');
      return;
    }
    // Its copy on the device brings it back when the store is opened again.
    state.putInHand({ currentTransaction: undefined });
    // Sent after the sale has been put out of hand, so listeners that look at the state no longer
    // find it there.
    state.transactionCancelled.next(true);
    // The PIN page's guard finds no store, and loads the one that the new token names.
    store.StoreId = '';
    state.currentStoreUser = undefined;
    // By default the router ignores a navigation to the URL it already shows. With "reload" it
    // handles the navigation even when the switch starts on the PIN page.
    await this.#router.navigateByUrl(joinRoute(state.appRoot, 'pin'), { onSameUrlNavigation: 'reload' });
    // The empty sale was made with the old store's id and default customer; the cart starts the new store's own.
    state.putInHand({ currentTransaction: undefined, currentContact: undefined });
    this.#log.log('Navigated to app root...');
  }

  async switchRegister(registerId: string): Promise<void> {
    const state = this.#state;
    // An id that does not belong to the current store finds nothing, and the method ends without a
    // message.
    const register = state.Store?.Registers.find(({ RegisterId }) => RegisterId === registerId);
    if (!register) return;
    if (registerId === state.currentRegister?.RegisterId) {
      this.#toasts.toast(`Register "${register.Name}" is already active`);
      return;
    }
    // Stored on the device under the key that ShellSession reads at its start. The switch does not
    // wait for the write.
    this.#keys.setItem(LocalKey.CurrentRegisterId, registerId).subscribe();
    state.currentRegister = register;
    this.#toasts.toast(`Register "${register.Name}" has been activated`);
    await this.applyDefaultCustomer(register);
  }

  /** Gives the sale in hand the customer that the register gives to each new one. */
  async applyDefaultCustomer(register: Register): Promise<void> {
    // Noted before the database is read, so that isCartStill can tell afterwards whether the cart
    // is still the same.
    const inHand = this.#state.inHand();
    const row = await this.#database.findContactById(register.DefaultCustomerId ?? '');
    // A customer who is missing or deleted on this device becomes null, and setting null takes the
    // previous default off the sale.
    const customer = row && !row.IsDeleted ? filled(this.#factory.createContact(), row) : null;
    // Kept on the register even when the checks below leave the present sale alone.
    register.DefaultCustomer = customer;

    const { currentRegister, currentTransaction: sale } = this.#state;
    // The register may have been switched again during the read, in which case the later call
    // takes care of the sale. A sale with an Id or a reason to refuse, such as a payment by store
    // credit, keeps its customer.
    if (currentRegister !== register || !sale || sale.Id || reasonToRefuse(sale)) return;
    if (!this.#state.isCartStill(inHand)) return;
    setCustomer(sale, customer);
    // Cleared because it belonged to the customer just replaced.
    this.#state.customerDiscountUsage = undefined;
    // Follows the change of customer, so the copy kept on the device has the new one.
    sale.keepLocally();
    this.#state.refreshTransaction();
  }

  async #takeTokenOf(newStoreId: string): Promise<boolean> {
    const path = `jwt/SwitchStore?${toQuery({ userId: this.#state.currentStoreUser?.UserId, newStoreId })}`;
    const { reply } = await firstValueFrom(this.#http.send<LogInReply>({ method: 'GET', path, retryOnFailure: false }));
    // Without a token in the reply this is false at once, and the stored token is not touched.
    // Otherwise the result of refreshJWT decides.
    return !!reply?.access_token && this.#keys.refreshJWT(reply.access_token);
  }
}
