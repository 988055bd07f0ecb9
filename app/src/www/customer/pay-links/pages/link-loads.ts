import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { Utilities } from '@core/utilities/utilities';
import { Busy } from '@shared/busy/busy';
import { EMPTY, filter, map, type Observable, startWith, switchMap, tap } from 'rxjs';
import { LinkedDocument, type PageReply } from '../linked-document';

/** The reply for the id in the address, anew whenever that changes or `reloads` asks. Overtaken replies are dropped. */
export function linkLoads(
  page: 'view' | 'payment',
  reloads: Observable<void> = EMPTY,
): Observable<PageReply | undefined> {
  const [busy, document, log] = [inject(Busy), inject(LinkedDocument), inject(LogProvider)];
  return inject(ActivatedRoute).paramMap.pipe(
    map((params) => Utilities.normalizeGuidParam(params.get(`${document.path}Id`) ?? '')),
    tap((id) => log.log(`${document.name} Id: ${id}`)),
    filter(Boolean),
    switchMap((id) =>
      reloads.pipe(
        startWith(undefined),
        switchMap(() => busy.during(document.fetch(page, id))),
      ),
    ),
    takeUntilDestroyed(),
  );
}
