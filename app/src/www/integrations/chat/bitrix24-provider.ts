/*
 * Puts the staff chat's back-end actions behind methods that share one private call. That call
 * unwraps the outcome, so callers see the reply itself or null and not the kind of outcome.
 */
import { inject, Injectable } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { map, type Observable, of } from 'rxjs';

export interface SupportAgent {
  status?: string;
}

/** Asks the back-end about the staff chat. A failed call gives null. */
@Injectable({ providedIn: 'root' })
export class Bitrix24Provider {
  readonly #connectionStatusProvider = inject(ConnectionStatusProvider);
  readonly #httpServiceProvider = inject(HttpServiceProvider);

  GetDepartmentUsers(): Observable<SupportAgent[] | null> {
    // Being offline gives an empty list without a request, which callers can tell from the null of
    // a failed call. The connection is checked when the method is called, not on subscription.
    return this.#connectionStatusProvider.IsOnline ? this.#get('GetDepartmentUsers?activateChat=true') : of([]);
  }

  /** Whether the staff chat can be offered. */
  CheckServerCertificate(): Observable<boolean | null> {
    return this.#get('CheckServerCertificate');
  }

  CreateUser(userId: string): Observable<unknown> {
    return this.#get(`CreateChatUser?${toQuery({ userId })}`);
  }

  /**
   * The action goes into the path as it stands, so a caller adds any query itself.
   */
  #get<T>(action: string): Observable<T | null> {
    return this.#httpServiceProvider
      .send<T>({ method: 'GET', path: `Bitrix24/${action}`, retryOnFailure: false })
      .pipe(map((outcome) => (outcome.kind === 'answered' ? outcome.reply : null)));
  }
}
