import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { Services } from '../frame/context';
import { envelopeSchema, PROXY_PATH, sendJson } from '../frame/proxy';
import { STREAM_PATH } from '../realtime/event-stream';
import type { Fault, LoggedCall } from '../testing/controls-types';
import { companyOfCaller } from './caller';
import type { CompanyLine } from './company-line';

type FindLine = (companyId: string | undefined) => CompanyLine | undefined;

/** Puts each test company's line between its clients and the routes. */
export function interceptCalls(app: FastifyInstance, services: Services, findLine: FindLine): void {
  const underWay = new WeakMap<FastifyRequest, { line: CompanyLine; call: LoggedCall; fault?: Fault }>();

  app.addHook<{ Params: { companyId: string } }>('preHandler', async (request, reply) => {
    if (request.routeOptions.url !== STREAM_PATH) return;
    const line = findLine(request.params.companyId.toLowerCase());
    if (line?.isDown) breakConnection(reply.hijack());
    else line?.watchStream(reply.raw);
  });

  app.addHook('preHandler', async (request, reply) => {
    const envelope = request.routeOptions.url === PROXY_PATH && envelopeSchema.safeParse(request.body).data;
    const line = envelope && findLine(await companyOfCaller(services, request));
    if (!envelope || !line) return;

    const [path = '', query = ''] = envelope.url.replace(/^\/+/, '').split('?');
    const call: LoggedCall = { method: envelope.method, path, query, body: envelope.body, outcome: 'pending' };
    const fault = line.receive(call);
    underWay.set(request, { line, call, fault });
    if (fault?.kind === 'fail') await sendJson(reply, fault.status ?? 500, fault.body);
    if (fault?.kind === 'cut') {
      call.outcome = 'cut';
      breakConnection(reply.hijack());
    }
  });

  app.addHook('onSend', async (request, reply) => {
    const { line, call, fault } = underWay.get(request) ?? {};
    if (!line || !call) return;
    if (fault?.kind === 'hold') {
      call.outcome = 'held';
      await line.released(fault);
    }
    const isLost = fault?.kind === 'drop' || line.isDown;
    call.outcome = isLost ? 'dropped' : reply.statusCode;
    if (isLost) breakConnection(reply);
  });
}

/**
 * Browsers silently resend a request whose connection just closes; a malformed answer fails it at once. The reply itself
 * has no socket yet while the one before it on the same connection is being finished.
 */
function breakConnection({ request }: FastifyReply): void {
  request.raw.socket.end('HTTP/1.1 200 OK\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n');
}
