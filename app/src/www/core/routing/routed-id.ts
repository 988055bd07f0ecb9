import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { map, type Observable } from 'rxjs';

/** The `:id` of the page's address, for as long as the page lives. Call it in a constructor or a field. */
export function routedId(): Observable<string | null> {
  return inject(ActivatedRoute).paramMap.pipe(
    map((parameters) => parameters.get('id')),
    takeUntilDestroyed(),
  );
}
