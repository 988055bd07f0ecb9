import { inject, Injectable } from '@angular/core';
import { HELP_HOME } from '@core/dialogs/help-screens';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { Row } from '@core/storage/row';
import { getBaseUrl } from '@core/utilities/addresses';
import { filled } from '@model/entity';
import type { Page } from '@model/links/page';
import { ModelFactory } from '@model/model-factory';
import { map, type Observable, of } from 'rxjs';

export type FoundPage = Pick<Page, 'Title' | 'Permalink'>;

/** Where anybody can read a page. */
export function helpAddress(permalink: string): string {
  return `${getBaseUrl()}${HELP_HOME}/${encodeURIComponent(permalink)}`;
}

/** Reads the service's pages, which needs no session. */
@Injectable({ providedIn: 'root' })
export class PublishedPages {
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);

  /** Null when there is no such page, or the call fails. */
  get(permalink: string): Observable<Page | null> {
    // No encoding keeps a segment of dots from leading out of the path.
    if (/^\.*$/.test(permalink)) return of(null);
    return this.#read<Row<Page>>(`getpage/${encodeURIComponent(permalink)}`).pipe(
      map((row) => row && filled(this.#factory.createPage(), row)),
    );
  }

  search(searchText: string): Observable<FoundPage[]> {
    return this.#read<FoundPage[]>(`Search?${toQuery({ searchText })}`).pipe(map((rows) => rows ?? []));
  }

  #read<T>(action: string): Observable<T | null> {
    return this.#http
      .send<T>({ method: 'GET', path: `pages/${action}`, withAuth: false, checkToken: false, retryOnFailure: false })
      .pipe(map((outcome) => (outcome.kind === 'answered' ? outcome.reply : null)));
  }
}
