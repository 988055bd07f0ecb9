import type { HttpInterceptorFn } from '@angular/common/http';
import { inject, InjectionToken } from '@angular/core';
import { timeout } from 'rxjs';

export const DEFAULT_TIMEOUT = new InjectionToken<number>('defaultTimeout', { factory: () => 300_000 });

/** Fails a request whose reply takes longer than its "timeout" header, in milliseconds, or the default. */
export const TimeoutInterceptor: HttpInterceptorFn = (request, next) => {
  const limit = Number(request.headers.get('timeout')) || inject(DEFAULT_TIMEOUT);
  return next(request).pipe(timeout(limit));
};
