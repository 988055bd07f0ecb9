import { ApplicationRef, createComponent, inject, Injectable } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';
import type { MapSurface } from '../maps/map-surface';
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
} from '../maps/maps';
import type { Suburb } from './local-map/local-map';

type Place = Required<Prediction> & Pick<GeocoderResult, 'address_components'> & Position;

/** Asks the local back-end, which knows the streets of the demo's customers. */
@Injectable()
export class LocalMaps implements Maps {
  readonly #application = inject(ApplicationRef);

  whenReady(): Promise<void> {
    return Promise.resolve();
  }

  async geocode(request: GeocoderRequest): Promise<MapsAnswer<GeocoderResult>> {
    const { status, results } = await findPlaces(queryOf(request));
    return {
      status,
      results: results.map(({ address_components, lat, lng }) => ({
        address_components,
        geometry: { location: { lat: () => lat, lng: () => lng } },
      })),
    };
  }

  predict({ input }: PredictionRequest): Promise<MapsAnswer<Prediction>> {
    return findPlaces({ text: input });
  }

  newSessionToken(): object {
    return {};
  }

  async createMap(element: HTMLElement, { center, zoom }: MapOptions): Promise<MapSurface> {
    const [{ LocalMap }, suburbs] = await Promise.all([import('./local-map/local-map'), ask<Suburb[]>('suburbs')]);
    const component = createComponent(LocalMap, { environmentInjector: this.#application.injector });
    const map = Object.assign(component.instance, { remove: () => component.destroy() });
    map.suburbs.set(suburbs ?? []);
    map.zoom.set(zoom);
    map.setCenter(center);
    element.append(component.location.nativeElement as HTMLElement);
    this.#application.attachView(component.hostView);
    return map;
  }

  async route(request: RouteRequest): Promise<RouteAnswer> {
    const call = { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(request) };
    return (await ask<RouteAnswer>('directions', call)) ?? { status: 'UNKNOWN_ERROR' };
  }

  /** A test refuses the position by blocking this request. */
  devicePosition(): Promise<Position | undefined> {
    return ask('position');
  }
}

function queryOf(request: GeocoderRequest): Record<string, string> {
  if ('location' in request) return { lat: String(request.location.lat), lng: String(request.location.lng) };
  // A local place's id is its whole description.
  return { text: 'address' in request ? request.address : request.placeId };
}

async function findPlaces(query: Record<string, string>): Promise<MapsAnswer<Place>> {
  const results = await ask<Place[]>(`places?${new URLSearchParams(query)}`);
  if (!results) return { status: 'UNKNOWN_ERROR', results: [] };
  return { status: results.length ? 'OK' : 'ZERO_RESULTS', results };
}

async function ask<Reply>(path: string, call?: RequestInit): Promise<Reply | undefined> {
  const reply = await fetch(`${Utilities.getServerUrl()}maps/${path}`, call).catch(() => null);
  return reply?.ok ? ((await reply.json()) as Reply) : undefined;
}
