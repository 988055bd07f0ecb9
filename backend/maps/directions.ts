import { metresBetween } from '@www/integrations/maps/geometry';
import type { Position, RouteRequest } from '@www/integrations/maps/maps';
import { placesNear } from './gazetteer';

/** Straight legs from stop to stop. Free to reorder, it drives to the nearest stop that is left. */
export function directions({ origin, destination, stops, optimized }: RouteRequest) {
  if ([origin, destination, ...stops].some(({ lat, lng }) => !placesNear(lat, lng).length)) {
    return { status: 'ZERO_RESULTS' };
  }
  return { status: 'OK', route: { origin, destination, stops: optimized ? nearestFirst(origin, stops) : stops } };
}

function nearestFirst(from: Position, stops: readonly Position[]): Position[] {
  if (!stops.length) return [];
  const [next, ...rest] = stops.toSorted((a, b) => metresBetween(from, a) - metresBetween(from, b));
  return [next, ...nearestFirst(next, rest)];
}
