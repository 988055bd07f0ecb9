import { inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import type { Contact } from '@model/contact/contact';
import type { PageTemplate } from '@model/templates/page-template';
import type { StoreReply } from '@shared/sign-in/public-store';
import { firstValueFrom } from 'rxjs';

export interface CustomerAppReply extends StoreReply {
  Customer: Row<Contact>;
  PageTemplate?: Row<PageTemplate>;
}

const NOTICE_MS = 10_000;

/** The sign-in of a store's customer. */
@Injectable({ providedIn: 'root' })
export class CustomerSession {
  readonly #auth = inject(AuthProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #keys = inject(LocalStorageProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  async isCustomer(): Promise<boolean> {
    const [isLoggedIn, role] = await Promise.all([
      firstValueFrom(this.#auth.checkLogInStatus()),
      firstValueFrom(this.#keys.getItem(LocalKey.Role)),
    ]);
    this.#log.log('Checking login status');
    this.#auth.IsLoggedIn = isLoggedIn;
    return isLoggedIn && role === 'Customer';
  }

  /** As a customer of the company that is loaded. */
  async isCustomerLoggedIn(): Promise<boolean> {
    return (await this.isCustomer()) && this.#keys.Token?.CompanyId === this.#state.Company?.CompanyId;
  }

  /** An account that the store has closed leads to the log-in: with its token, every call would be refused. */
  async fetchAccount(): Promise<CustomerAppReply | null> {
    const call = { method: 'GET', path: 'CustomerApp/GetCustomerApp', reportFailure: false } as const;
    const outcome = await firstValueFrom(this.#http.send<CustomerAppReply>(call));
    if (outcome.kind === 'refused' && typeof outcome.error === 'string') {
      this.#toasts.toastError(outcome.error, 'OK', NOTICE_MS);
      await this.logOut();
    }
    return outcome.reply?.Customer ? outcome.reply : null;
  }

  /** Whether a customer was here last, and did not log off. */
  async isLeftOpen(): Promise<boolean> {
    const [token, role] = await Promise.all([
      firstValueFrom(this.#keys.getJwt()),
      firstValueFrom(this.#keys.getItem(LocalKey.Role)),
    ]);
    return role === 'Customer' && (!!token || this.#auth.IsLoggedIn);
  }

  /** A log-in lasts some hours. */
  sayExpired(): void {
    this.#toasts.toast('You have been away for a while. Please log in again to go on.', 'OK', NOTICE_MS);
  }

  /** Whoever comes next to this browser finds nothing of the customer. */
  logOut(): Promise<void> {
    this.#state.putInHand({ currentContact: undefined, currentTransaction: undefined });
    // A page that was refused its first call has loaded no store.
    const storeId = this.#state.currentStoreId ?? this.#keys.Token?.StoreId;
    return this.#auth.logOut(`/customerapp/login/${storeId}`);
  }
}
