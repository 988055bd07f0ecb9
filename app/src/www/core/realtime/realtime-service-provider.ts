import { inject, Injectable } from '@angular/core';
import type { Item } from '@model/catalogue/item';
import type { Contact } from '@model/contact/contact';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { getObjectCopy } from '../utilities/json';

interface CompanyMessage {
  companyId: string | undefined;
  functionId: 'updateItems' | 'updateContact';
  payload: unknown;
}

/** Posts to a company's realtime document, which all of its devices listen to. */
@Injectable({ providedIn: 'root' })
export class RealtimeServiceProvider {
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);

  /** Tells the device that started a card payment that it went through. `payload` is JSON text. */
  iframPaymentSuccessful(companyId: string, payload: string): void {
    const message = { companyId, functionId: 'iframPaymentSuccessful', payload };
    // The pay frame has no token. The back-end relays the notice only for a session that was paid.
    this.#httpServiceProvider
      .send({ method: 'POST', path: 'Realtime/MessageToCompany', body: message, withAuth: false, checkToken: false })
      .subscribe();
  }

  updateItems(items: readonly Item[]): void {
    this.#announce('updateItems', getObjectCopy(items));
  }

  updateContact(contact: Contact): void {
    this.#announce('updateContact', contact);
  }

  /** Posts nothing: the back-end announces items and contacts as it stores them, and devices would hear it twice. */
  sendMessage({ functionId }: CompanyMessage): void {
    this.#logProvider.log(`The back-end announces ${functionId} itself`, true);
  }

  #announce(functionId: CompanyMessage['functionId'], payload: unknown): void {
    this.sendMessage({ companyId: this.#stateProvider.Store?.CompanyId, functionId, payload });
  }
}
