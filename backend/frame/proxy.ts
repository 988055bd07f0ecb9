import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Services } from './context';
import { Refusal, Unauthorized } from './errors';
import { GUEST_BODY_LIMIT, TOO_MUCH } from './guests';
import { JsonRows } from './json-rows';
import type { Router } from './router';

export const PROXY_PATH = '/proxy/route';

export const envelopeSchema = z.object({ url: z.string(), method: z.string(), body: z.unknown().optional() });

export function bearerOf(request: FastifyRequest): string {
  return request.headers.authorization?.replace(/^Bearer\s*/, '') ?? '';
}

/** A push of a long offline day, or a closure with all its payments, is large. */
const BODY_LIMIT = 100 * 1024 * 1024;

/** The one address that the client calls: it unwraps `{url, method, body}` and hands it to the route that matches. */
export function serveProxy(app: FastifyInstance, services: Services, router: Router): void {
  // Before the body is read. A large one of unknown origin may be a till's whose token has expired.
  const refuseLargeGuests = async (request: FastifyRequest, reply: FastifyReply) => {
    if (Number(request.headers['content-length']) <= GUEST_BODY_LIMIT) return;
    const claims = await services.tokens.verify(bearerOf(request));
    if (!claims) return sendJson(reply, 401, null);
    if (claims.Role === 'Customer') return sendJson(reply, 200, { Error: TOO_MUCH });
  };

  app.post(PROXY_PATH, { bodyLimit: BODY_LIMIT, onRequest: refuseLargeGuests }, async (request, reply) => {
    const envelope = envelopeSchema.safeParse(request.body);
    if (!envelope.success) return sendJson(reply, 400, { Error: 'Expected {url, method, body}.' });

    const { url, method, body } = envelope.data;
    const match = router.match(method, url);
    if (!match) {
      const message = `Unknown path: ${method} ${url.replace(/\?.*/s, '')}`;
      request.log.error(message);
      return sendJson(reply, 404, { Error: message });
    }

    try {
      const sender = { ip: request.ip, domain: String(request.headers['domain'] ?? '') };
      const call = { sender, bearer: bearerOf(request), params: match.params, body };
      return sendJson(reply, 200, await match.route.answer(services, call));
    } catch (error) {
      if (error instanceof Refusal) return sendJson(reply, 200, { [error.field]: error.message });
      if (error instanceof Unauthorized) return sendJson(reply, 401, null);
      throw error;
    }
  });
}

/** Left to itself Fastify sends a bare string as plain text, and nothing for `undefined`. */
export function sendJson(reply: FastifyReply, status: number, value: unknown): FastifyReply {
  return reply
    .code(status)
    .type('application/json')
    .send(value instanceof JsonRows ? value.stream() : JSON.stringify(value ?? null));
}
