import { inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { toQuery } from '@core/http/backend-call';
import { Utilities } from '@core/utilities/utilities';
import { defer, distinctUntilChanged, filter, map, Observable, repeat, ReplaySubject, share, switchMap } from 'rxjs';
import { Realtime, type RealtimeMessage } from '../realtime/realtime';

const RECONNECT_MS = 1000;

/** Each connection begins with a `snapshot` of the standing document. */
type StreamEvent = { kind: 'snapshot' | 'message'; json: string } | { kind: 'lost' };

/** Listens to the local back-end's event stream. */
@Injectable()
export class LocalRealtime extends Realtime {
  readonly #localStoreProvider = inject(LocalStorageProvider);
  readonly #streams = new Map<string, Observable<StreamEvent>>();

  connected(companyId: string): Observable<boolean> {
    return this.#stream(companyId).pipe(
      map(({ kind }) => kind !== 'lost'),
      distinctUntilChanged(),
    );
  }

  document(companyId: string): Observable<RealtimeMessage | null> {
    return defer(() => {
      let standing: string | undefined;
      return this.#stream(companyId).pipe(
        filter((event) => event.kind !== 'lost'),
        // After a reconnect the document is news only if it was written meanwhile.
        filter(({ kind, json }) => kind === 'message' || json !== standing),
        map(({ json }) => JSON.parse((standing = json)) as RealtimeMessage | null),
      );
    });
  }

  /** One for each window: a browser has six connections to a host, and its windows share them. */
  #stream(companyId: string): Observable<StreamEvent> {
    const key = companyId.toUpperCase();
    const stream = this.#streams.get(key) ?? this.#open(key);
    this.#streams.set(key, stream);
    return stream;
  }

  #open(companyId: string): Observable<StreamEvent> {
    return this.#localStoreProvider.getItem(LocalKey.Jwt).pipe(
      switchMap((token) => listen(`${Utilities.getServerUrl()}realtime/Companies/${companyId}?${toQuery({ token })}`)),
      repeat({ delay: RECONNECT_MS }),
      share({ connector: () => new ReplaySubject(1) }),
    );
  }
}

/** One connection; it ends when it is lost. */
function listen(address: string): Observable<StreamEvent> {
  return new Observable((events) => {
    const source = new EventSource(address);
    for (const kind of ['snapshot', 'message'] as const) {
      source.addEventListener(kind, ({ data }: MessageEvent<string>) => events.next({ kind, json: data }));
    }
    source.onerror = () => {
      events.next({ kind: 'lost' });
      events.complete();
    };
    return () => source.close();
  });
}
