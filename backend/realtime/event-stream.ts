import type { OutgoingHttpHeaders } from 'node:http';
import type { FastifyInstance } from 'fastify';
import { isAccount } from '../frame/callers';
import type { Services } from '../frame/context';
import { pick } from '../storage/fields';
import type { RealtimeMessage } from './realtime-hub';

export const STREAM_PATH = '/api/realtime/Companies/:companyId';

const RECONNECT_MS = 1000;

/** All that the public pay pages may hear. `paymentRef` is not among it: that GUID opens the page of what was paid. */
function forStrangers({ functionId, payload }: RealtimeMessage): RealtimeMessage | null {
  if (functionId !== 'authorization' || !payload) return null;
  const notice = pick(JSON.parse(payload) as object, ['requestRef', 'success', 'pspReference', 'reason']);
  return { functionId, payload: JSON.stringify(notice) };
}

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
    const audible = (message: RealtimeMessage) => (isMember ? message : forStrangers(message));

    const stream = reply.hijack().raw;
    if (stream.destroyed) return;
    const send = (event: string, data: unknown) => stream.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`);
    const headers = reply.getHeaders() as OutgoingHttpHeaders;
    stream.writeHead(200, { ...headers, 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
    stream.write(`retry: ${RECONNECT_MS}\n\n`);

    const standing = realtime.document(companyId);
    send('snapshot', standing && audible(standing));
    const stopListening = realtime.listen(companyId, (message) => {
      const heard = audible(message);
      if (heard) send('message', heard);
    });
    stream.on('close', stopListening);
  });
}
