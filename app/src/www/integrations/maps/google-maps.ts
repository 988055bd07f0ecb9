import { inject, Injectable } from '@angular/core';
import type { MapSurface } from './map-surface';
import type {
  GeocoderRequest,
  GeocoderResult,
  MapOptions,
  Maps,
  MapsAnswer,
  Position,
  Prediction,
  PredictionRequest,
  RouteAnswer,
  RouteRequest,
} from './maps';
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

  async createMap(element: HTMLElement, options: MapOptions): Promise<MapSurface> {
    const { GoogleMapSurface } = await import('./google-map-surface');
    return GoogleMapSurface.create(element, options);
  }

  route({ origin, destination, stops, optimized }: RouteRequest): Promise<RouteAnswer> {
    const waypoints = stops.map((location) => ({ location, stopover: true }));
    const travelMode = google.maps.TravelMode.DRIVING;
    const request = { origin, destination, waypoints, optimizeWaypoints: optimized, travelMode };
    return new Promise((resolve) => {
      const asked = new google.maps.DirectionsService().route(request, (route, status) => resolve({ status, route }));
      Promise.resolve(asked).catch(() => undefined);
    });
  }

  devicePosition(): Promise<Position | undefined> {
    if (!navigator.geolocation) return Promise.resolve(undefined);
    return new Promise((resolve) =>
      navigator.geolocation.getCurrentPosition(
        ({ coords }) => resolve({ lat: coords.latitude, lng: coords.longitude }),
        () => resolve(undefined),
      ),
    );
  }
}
