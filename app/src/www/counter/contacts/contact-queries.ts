import { inject, Injectable } from '@angular/core';
import { toQuery, withQuery } from '@core/http/backend-call';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { firstValueFrom } from 'rxjs';

export type Query = Parameters<typeof toQuery>[0];

/** Reads the lists of the contact page, which shows by itself what could not be loaded. */
@Injectable({ providedIn: 'root' })
export class ContactQueries {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);

  /** Null when there is no answer. A query with a body is posted. */
  async ask<Reply>(path: string, query: Query, body?: unknown): Promise<Reply | null> {
    if (!this.#connection.IsOnline) return null;
    const call = { method: body ? 'POST' : 'GET', path: withQuery(path, toQuery(query)), body } as const;
    const { kind, reply } = await firstValueFrom(this.#http.send<Reply>({ ...call, reportFailure: false }));
    return kind === 'answered' ? reply : null;
  }
}
