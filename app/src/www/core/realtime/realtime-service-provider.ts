import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '../http/http-service-provider';

/**
 * Posts to a company's realtime document, which all of its devices listen to. Changes to items and
 * contacts are not posted from here: the back-end announces them itself when it stores them.
 */
@Injectable({ providedIn: 'root' })
export class RealtimeServiceProvider {
  readonly #httpServiceProvider = inject(HttpServiceProvider);

  /** Tells the device that started a card payment that it went through. `payload` is JSON text. */
  iframPaymentSuccessful(companyId: string, payload: string): void {
    const message = { companyId, functionId: 'iframPaymentSuccessful', payload };
    // The pay frame has no token. The back-end relays the notice only for a session that was paid.
    this.#httpServiceProvider
      .send({ method: 'POST', path: 'Realtime/MessageToCompany', body: message, withAuth: false, checkToken: false })
      .subscribe();
  }
}
