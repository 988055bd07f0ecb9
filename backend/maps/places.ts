/*
 * Answers the map requests from the gazetteer and from `directions`. The address search and the
 * directions check their input with a schema first, and input that fails it gets an empty list or
 * a status instead of an error.
 */
import type { FastifyInstance } from 'fastify';
import { z } from 'zod';
import { directions } from './directions';
import { placesMatching, placesNear, SHOP, SUBURBS } from './gazetteer';

const position = z.object({ lat: z.coerce.number(), lng: z.coerce.number() });
/**
 * Text is tried first, so a query that has both text and a position is searched by its text.
 */
const QUERY = z.union([z.object({ text: z.string() }), position]);
const ROUTE = z.object({
  origin: position,
  destination: position,
  stops: z.array(position).max(25),
  optimized: z.boolean(),
});

/** Stands in for a maps service, over the streets that the demo's customers live in. */
export function servePlaces(app: FastifyInstance): void {
  app.get('/api/maps/places', (request) => {
    const query = QUERY.safeParse(request.query).data;
    if (!query) return [];
    return 'text' in query ? placesMatching(query.text) : placesNear(query.lat, query.lng);
  });

  app.get('/api/maps/suburbs', () => SUBURBS);
  app.get('/api/maps/position', () => ({ lat: SHOP.lat, lng: SHOP.lng }));

  app.post('/api/maps/directions', (request) => {
    const route = ROUTE.safeParse(request.body).data;
    return route ? directions(route) : { status: 'INVALID_REQUEST' };
  });
}
