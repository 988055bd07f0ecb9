import type { OutgoingHttpHeaders } from 'node:http';
import type { FastifyInstance } from 'fastify';
import { isAccount } from '../frame/callers';
import type { Services } from '../frame/context';
import type { RealtimeMessage } from './realtime-hub';

export const STREAM_PATH = '/api/realtime/Companies/:companyId';

const RECONNECT_MS = 1000;

/** All that the public pay pages, which have no token, may hear. */
const PUBLIC_MESSAGES = ['authorization', 'iframPaymentSuccessful'];

/**
 * Stands in for the realtime document, as server-sent events: on each connection one "snapshot" event with the
 * document as it stands (or null), then a "message" event for each write. `?token=` may be expired, since an
 * `EventSource` reconnects with the address it began with.
 */
export function serveEventStream(app: FastifyInstance, { tokens, realtime }: Services): void {
  app.get<{ Params: { companyId: string }; Querystring: { token?: string } }>(STREAM_PATH, async (request, reply) => {
    const companyId = request.params.companyId.toLowerCase();
    const claims = await tokens.verifyEvenIfExpired(request.query.token ?? '');
    const isMember = isAccount(claims) && claims.CompanyId === companyId;
    const mayHear = (message: RealtimeMessage) => isMember || PUBLIC_MESSAGES.includes(message.functionId);

    const stream = reply.hijack().raw;
    if (stream.destroyed) return;
    const send = (event: string, data: unknown) => stream.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`);
    const headers = reply.getHeaders() as OutgoingHttpHeaders;
    stream.writeHead(200, { ...headers, 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
    stream.write(`retry: ${RECONNECT_MS}\n\n`);

    const standing = realtime.document(companyId);
    send('snapshot', standing && mayHear(standing) ? standing : null);
    const stopListening = realtime.listen(companyId, (message) => {
      if (mayHear(message)) send('message', message);
    });
    stream.on('close', stopListening);
  });
}
