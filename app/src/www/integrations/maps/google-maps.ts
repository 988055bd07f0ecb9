import { inject, Injectable } from '@angular/core';
import type { GeocoderRequest, GeocoderResult, Maps, MapsAnswer, Prediction, PredictionRequest } from './maps';
import { MapsScript } from './maps-script';

@Injectable()
export class GoogleMaps implements Maps {
  readonly #script = inject(MapsScript);

  whenReady(): Promise<void> {
    return this.#script.whenReady();
  }

  geocode(request: GeocoderRequest): Promise<MapsAnswer<GeocoderResult>> {
    return new Promise((resolve) => {
      const asked = new google.maps.Geocoder().geocode(request, (results, status) =>
        resolve({ status, results: results ?? [] }),
      );
      // The callback has the status; the promise would report the same failure once more.
      Promise.resolve(asked).catch(() => undefined);
    });
  }

  predict({ input, sessionToken, circle }: PredictionRequest): Promise<MapsAnswer<Prediction>> {
    const bounds = (circle && new google.maps.Circle(circle).getBounds()) ?? undefined;
    const request = { input, sessionToken, bounds };
    return new Promise((resolve) => {
      new google.maps.places.AutocompleteService().getQueryPredictions(request, (results, status) =>
        resolve({ status, results: results ?? [] }),
      );
    });
  }

  newSessionToken(): object {
    return new google.maps.places.AutocompleteSessionToken();
  }
}
