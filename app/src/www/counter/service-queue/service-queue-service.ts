/*
 * Fetches the waiting service requests and reduces the reply to rows or null.
 */
import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { Row } from '@core/storage/row';
import type { QueuedServiceRequest } from '@model/kiosk/queued-service-request';
import { map, type Observable } from 'rxjs';

/**
 * Without a root registration, it must be listed among the providers of whatever uses it.
 */
@Injectable()
export class ServiceQueueService {
  readonly #http = inject(HttpServiceProvider);

  /** The store's waiting customers, the longest first. Null when the call failed. */
  getServiceQueueRequests(): Observable<Row<QueuedServiceRequest>[] | null> {
    // An empty queue stays [], which callers can tell from the null of a reply that is no list.
    return this.#http
      .get<Row<QueuedServiceRequest>[]>('QueuedServiceRequests/GetRequests')
      .pipe(map((rows) => (Array.isArray(rows) ? rows : null)));
  }
}
