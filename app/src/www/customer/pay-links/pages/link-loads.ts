import { inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { Utilities } from '@core/utilities/utilities';
import { filter, map, type Observable, startWith, Subject, switchMap, tap } from 'rxjs';
import { LinkedDocument, type PageReply } from '../linked-document';

/** The loads of one page: for the id in its address, or in `ids`. Overtaken replies are dropped. */
export class LinkLoads {
  /** There was no answer, and so there is nothing to show. */
  readonly hasFailed = signal(false);
  readonly replies: Observable<PageReply | 'unknown'>;
  readonly #reloads = new Subject<void>();

  constructor(page: 'view' | 'payment', ids = idsInAddress()) {
    const [busy, document, log] = [inject(Busy), inject(LinkedDocument), inject(LogProvider)];
    this.replies = ids.pipe(
      tap((id) => log.log(`${document.name} Id: ${id}`)),
      filter(Boolean),
      switchMap((id) => {
        let isShown = false;
        return this.#reloads.pipe(
          startWith(undefined),
          tap(() => this.hasFailed.set(false)),
          switchMap(() => busy.during(document.fetch(page, id))),
          // A reload that fails leaves the page as it is, with the card that is being typed.
          tap((reply) => this.hasFailed.set(!(isShown ||= !!reply))),
          filter((reply) => reply !== null),
        );
      }),
      takeUntilDestroyed(),
    );
  }

  reload(): void {
    this.#reloads.next();
  }
}

function idsInAddress(): Observable<string> {
  const { path } = inject(LinkedDocument);
  return inject(ActivatedRoute).paramMap.pipe(
    map((params) => Utilities.normalizeGuidParam(params.get(`${path}Id`) ?? '')),
  );
}
