import type { FastifyInstance } from 'fastify';
import { z } from 'zod';
import { placesMatching, placesNear } from './gazetteer';

const QUERY = z.union([z.object({ text: z.string() }), z.object({ lat: z.coerce.number(), lng: z.coerce.number() })]);

/** Stands in for a geocoder, over the streets that the demo's customers live in. */
export function servePlaces(app: FastifyInstance): void {
  app.get('/api/maps/places', (request) => {
    const query = QUERY.safeParse(request.query).data;
    if (!query) return [];
    return 'text' in query ? placesMatching(query.text) : placesNear(query.lat, query.lng);
  });
}
