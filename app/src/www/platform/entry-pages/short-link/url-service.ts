import { inject, Injectable } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { map, type Observable } from 'rxjs';

@Injectable()
export class UrlService {
  readonly #httpServiceProvider = inject(HttpServiceProvider);

  /** The link's record as the back-end sends it; null for an unknown link or a failed call. */
  getUrlInfo(urlId: string): Observable<object | null> {
    return this.#httpServiceProvider
      .send<object>({
        method: 'GET',
        path: `Urls?${toQuery({ urlId })}`,
        withAuth: false,
        checkToken: false,
        retryOnFailure: false,
      })
      .pipe(map(({ reply }) => reply));
  }
}
