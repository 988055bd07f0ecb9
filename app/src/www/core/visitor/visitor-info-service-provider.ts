/*
 * Asks one geolocation service where the device is and emits the answer as a VisitorInfo.
 * getVisitorInfo chooses between the MaxMind lookup and a plain GET request, both of which drop an
 * empty answer, and then lets mapInfo translate with the same provider value, since that value
 * decides which keys are read.
 */
import { inject, Injectable } from '@angular/core';
import { settings } from '@www/environments/settings';
import { CityLookup } from '@www/integrations/visitor-location/city-lookup';
import { catchError, defer, EMPTY, filter, map, type Observable, tap } from 'rxjs';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { GeoIpProvider, mapInfo } from './map-info';
import type { VisitorInfo } from './visitor-info';

@Injectable({ providedIn: 'root' })
export class VisitorInfoServiceProvider {
  readonly #cityLookup = inject(CityLookup);
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #logProvider = inject(LogProvider);

  /** Emits once, or not at all when the service gives no answer. */
  getVisitorInfo(provider: GeoIpProvider): Observable<VisitorInfo> {
    const answers = provider === GeoIpProvider.MaxMind ? this.#askMaxMind() : this.#askPlainService(provider);
    return answers.pipe(map((answer) => mapInfo(answer, provider)));
  }

  #askMaxMind(): Observable<object> {
    // defer holds the lookup back until someone subscribes and repeats it for each subscriber; it
    // also turns an exception thrown by the call itself into an error that catchError below can
    // see.
    return defer(() => this.#cityLookup.city()).pipe(
      filter((answer) => !!answer),
      tap(({ traits }) => {
        this.#logProvider.log(['ip info:', traits]);
      }),
      catchError((error: unknown) => {
        this.#logProvider.handleError(error);
        // Completes without a value, so a failed lookup looks to the subscriber like an empty
        // answer.
        return EMPTY;
      }),
    );
  }

  #askPlainService(provider: GeoIpProvider): Observable<object> {
    const { freeGeoIpUrl, ipApiUrl } = settings.visitorLocation;
    // Any provider other than FreeGeoIp gets the IpApi address, the same split that mapInfo makes
    // for its keys.
    const address = provider === GeoIpProvider.FreeGeoIp ? freeGeoIpUrl : ipApiUrl;
    return this.#httpServiceProvider
      .send<object>({
        method: 'GET',
        path: address,
        viaProxy: false,
        withAuth: false,
        checkToken: false,
        retryOnFailure: false,
      })
      .pipe(
        map(({ reply }) => reply),
        filter((answer) => !!answer),
      );
  }
}
