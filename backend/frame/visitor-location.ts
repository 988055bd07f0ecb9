import type { FastifyInstance } from 'fastify';

/** Answers as a plain IP look-up service does. Without a geographic database it knows only the address and the zone. */
export function serveVisitorLocation(app: FastifyInstance): void {
  app.get('/api/visitor/json', (request) => ({
    ip: request.ip,
    time_zone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  }));
}
