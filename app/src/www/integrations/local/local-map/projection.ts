import { boundsOf, toRadians } from '../../maps/geometry';
import type { Position } from '../../maps/maps';

export interface Pixel {
  x: number;
  y: number;
}

const TILE = 256;
const CLOSEST_FIT = 16;

/** Web Mercator: where a position lies on the whole world's picture at that zoom. */
export function project({ lat, lng }: Position, zoom: number): Pixel {
  const size = TILE * 2 ** zoom;
  return { x: size * (lng / 360 + 0.5), y: size * (0.5 - Math.asinh(Math.tan(toRadians(lat))) / (2 * Math.PI)) };
}

export function unproject({ x, y }: Pixel, zoom: number): Position {
  const size = TILE * 2 ** zoom;
  return { lat: (Math.atan(Math.sinh((0.5 - y / size) * 2 * Math.PI)) * 180) / Math.PI, lng: (x / size - 0.5) * 360 };
}

/** The closest zoom at which the points fit into the room. */
export function zoomToFit(points: readonly Position[], room: Pixel): number {
  const { south, north, west, east } = boundsOf(points);
  const [first, last] = [project({ lat: north, lng: west }, 0), project({ lat: south, lng: east }, 0)];
  const scale = Math.min(Math.max(room.x, 1) / (last.x - first.x), Math.max(room.y, 1) / (last.y - first.y));
  return Math.min(Math.log2(scale), CLOSEST_FIT);
}
