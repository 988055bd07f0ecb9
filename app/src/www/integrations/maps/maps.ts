import type { MapSurface } from './map-surface';

export interface Position {
  lat: number;
  lng: number;
}

export interface GeocoderResult {
  address_components?: { types: string[]; short_name: string; long_name: string }[];
  geometry: { location: { lat(): number; lng(): number } };
}

export type GeocoderRequest = { address: string } | { location: Position } | { placeId: string };

export interface Prediction {
  description: string;
  place_id?: string;
}

export interface PredictionRequest {
  input: string;
  /** Groups the searches that lead to one pick. */
  sessionToken?: object;
  /** Places inside it come first. The radius is in metres. */
  circle?: { center: Position; radius: number };
}

/** The status is "OK", "ZERO_RESULTS", or the service's name for what went wrong. */
export interface MapsAnswer<T> {
  status: string;
  results: T[];
}

export interface MapOptions {
  center: Position;
  zoom: number;
}

export interface RouteRequest {
  origin: Position;
  destination: Position;
  stops: readonly Position[];
  /** The service may change the order of the stops. */
  optimized: boolean;
}

/** The service's own account of a route, which only its maps can draw. */
export type DrivingRoute = object;

export interface RouteAnswer {
  status: string;
  /** There when the status is "OK". */
  route?: DrivingRoute | null;
}

/** Geocoding, place search, maps and routes. Ask only once `whenReady` has resolved, which is never without maps. */
export abstract class Maps {
  abstract whenReady(): Promise<void>;
  abstract geocode(request: GeocoderRequest): Promise<MapsAnswer<GeocoderResult>>;
  abstract predict(request: PredictionRequest): Promise<MapsAnswer<Prediction>>;
  abstract newSessionToken(): object;
  /** The element needs a size, and must be positioned. */
  abstract createMap(element: HTMLElement, options: MapOptions): Promise<MapSurface>;
  abstract route(request: RouteRequest): Promise<RouteAnswer>;
  /** Nothing when the device refuses or cannot tell. It may be asked at any time. */
  abstract devicePosition(): Promise<Position | undefined>;
}
