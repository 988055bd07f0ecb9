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
    // The run may take minutes.
    const flags = {
      withAuth: false,
      checkToken: false,
      retryOnFailure: false,
      logRequest: false,
      waitsForAnswer: true,
    };
    inject(ActivatedRoute)
      .paramMap.pipe(
        filter((parameters) => parameters.get('api') === 'recurring'),
        mergeMap(() => httpServiceProvider.send({ method: 'GET', path: 'Recurrings', ...flags })),
        takeUntilDestroyed(),
      )
      .subscribe();
  }
}
