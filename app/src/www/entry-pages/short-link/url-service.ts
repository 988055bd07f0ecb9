import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import type { Observable } from 'rxjs';

@Injectable()
export class UrlService {
  readonly #httpServiceProvider = inject(HttpServiceProvider);

  /** The link's record as the back-end sends it; null for an unknown link or a failed call. */
  getUrlInfo(urlId: string): Observable<object | null> {
    return this.#httpServiceProvider.get<object>('Urls', `urlId=${encodeURIComponent(urlId)}`, {
      withAuth: false,
      checkToken: false,
      retryOnFailure: false,
    });
  }
}
