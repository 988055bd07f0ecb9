import { Injectable } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';
import type {
  GeocoderRequest,
  GeocoderResult,
  Maps,
  MapsAnswer,
  Position,
  Prediction,
  PredictionRequest,
} from '../maps/maps';

type Place = Required<Prediction> & Pick<GeocoderResult, 'address_components'> & Position;

/** Asks the local back-end, which knows the streets of the demo's customers. */
@Injectable()
export class LocalMaps implements Maps {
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
}

function queryOf(request: GeocoderRequest): Record<string, string> {
  if ('location' in request) return { lat: String(request.location.lat), lng: String(request.location.lng) };
  // A local place's id is its whole description.
  return { text: 'address' in request ? request.address : request.placeId };
}

async function findPlaces(query: Record<string, string>): Promise<MapsAnswer<Place>> {
  const reply = await fetch(`${Utilities.getServerUrl()}maps/places?${new URLSearchParams(query)}`).catch(() => null);
  if (!reply?.ok) return { status: 'UNKNOWN_ERROR', results: [] };
  const results = (await reply.json()) as Place[];
  return { status: results.length ? 'OK' : 'ZERO_RESULTS', results };
}
