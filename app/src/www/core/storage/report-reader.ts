import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { StorageProvider } from './storage-provider';

/** Reads the lists of the reports, which are never kept on the device. */
@Injectable({ providedIn: 'root' })
export class ReportReader {
  readonly #storage = inject(StorageProvider);

  /** The values go into the query as they are, in the order given. A failed or refused call delivers null. */
  list<Row>(controller: string, action: string, values: object): Observable<Row[] | null> {
    const query = Object.entries(values).map(([key, value]) => `${key}=${value}`);
    return this.#storage.getCollection<Row[]>(controller, action, query.join('&')).pipe(map(listOrNull));
  }
}

/** A refusal arrives as a record in place of the list. */
export function listOrNull<Row>(reply: Row[] | null): Row[] | null {
  return Array.isArray(reply) ? reply : null;
}
