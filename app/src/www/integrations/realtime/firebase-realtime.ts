import { inject, Injectable } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { settings } from '@www/environments/settings';
import { catchError, defer, NEVER, type Observable, of, switchMap } from 'rxjs';
import type * as FirebaseStreams from './firebase-streams';
import { Realtime, type RealtimeMessage } from './realtime';

/** Without a project in the settings there are no messages, and the browser's own network state decides alone. */
@Injectable()
export class FirebaseRealtime extends Realtime {
  readonly #logProvider = inject(LogProvider);
  readonly #isConfigured = Boolean(settings.realtime.projectId);

  connected(): Observable<boolean> {
    return this.#isConfigured ? this.#open((firebase) => firebase.connectionState()) : of(true);
  }

  document(companyId: string): Observable<RealtimeMessage | null> {
    return this.#isConfigured ? this.#open((firebase) => firebase.companyDocument(companyId)) : NEVER;
  }

  #open<T>(stream: (firebase: typeof FirebaseStreams) => Observable<T>): Observable<T> {
    return defer(() => import('./firebase-streams')).pipe(
      switchMap(stream),
      catchError((error: unknown) => {
        this.#logProvider.handleError(error);
        return NEVER;
      }),
    );
  }
}
