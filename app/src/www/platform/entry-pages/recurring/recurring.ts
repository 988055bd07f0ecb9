import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { filter, mergeMap } from 'rxjs';

/** A page without content: opening "api/recurring" makes the back-end run what has fallen due. */
@Component({ selector: 'recurring', template: '' })
export class Recurring {
  constructor() {
    const httpServiceProvider = inject(HttpServiceProvider);
    const quietly = { withAuth: false, checkToken: false, retryOnFailure: false, logRequest: false };
    inject(ActivatedRoute)
      .paramMap.pipe(
        filter((parameters) => parameters.get('api') === 'recurring'),
        mergeMap(() => httpServiceProvider.send({ method: 'GET', path: 'Recurrings', ...quietly })),
        takeUntilDestroyed(),
      )
      .subscribe();
  }
}
