import type { Position } from './maps';

const EARTH_RADIUS_METRES = 6_378_137;
const METRES_PER_PIXEL_AT_ZOOM_0 = 156_543.03392;

export const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** Along the surface of the earth. */
export function metresBetween(a: Position, b: Position): number {
  const haversine = (degrees: number) => Math.sin(toRadians(degrees) / 2) ** 2;
  const half =
    haversine(b.lat - a.lat) + Math.cos(toRadians(a.lat)) * Math.cos(toRadians(b.lat)) * haversine(b.lng - a.lng);
  return 2 * EARTH_RADIUS_METRES * Math.asin(Math.sqrt(half));
}

export function metresPerPixel({ lat }: Position, zoom: number): number {
  return (METRES_PER_PIXEL_AT_ZOOM_0 * Math.cos(toRadians(lat))) / 2 ** zoom;
}

export function boundsOf(points: readonly Position[]) {
  const [lats, lngs] = [points.map(({ lat }) => lat), points.map(({ lng }) => lng)];
  return { south: Math.min(...lats), north: Math.max(...lats), west: Math.min(...lngs), east: Math.max(...lngs) };
}

export function centreOf(points: readonly Position[]): Position {
  const { south, north, west, east } = boundsOf(points);
  return { lat: (south + north) / 2, lng: (west + east) / 2 };
}
