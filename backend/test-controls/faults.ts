/*
 * Two preHandler hooks and an onSend hook make the line of a test company misbehave. The first
 * looks after the event stream. The second logs a proxied call on its line and applies the faults
 * that strike before the route has run; it leaves line, call and fault in a WeakMap, where onSend
 * finds them and applies those that strike once the reply is ready. A request for which no line is
 * found passes untouched.
 */
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import type { Services } from '../frame/context';
import { envelopeSchema, PROXY_PATH, sendJson } from '../frame/proxy';
import { STREAM_PATH } from '../realtime/event-stream';
import type { Fault, LoggedCall } from '../testing/controls-types';
import { companyOfCaller } from './caller';
import type { CompanyLine } from './company-line';

/**
 * Two Content-Length headers that disagree make the answer invalid, so the client has to reject
 * it.
 */
const MALFORMED = 'HTTP/1.1 200 OK\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n';
/**
 * Promises 99 bytes and delivers six, so the client sees a 200 and then fails while reading the
 * body. It is written straight to the socket, past the cors plugin, and so carries its own
 * Allow-Origin header.
 */
const HALF_A_REPLY =
  'HTTP/1.1 200 OK\r\nAccess-Control-Allow-Origin: *\r\nContent-Type: application/json\r\nContent-Length: 99\r\n\r\n{"Id":';
const FOREIGN_PAGE = '<!doctype html><title>Guest network</title><h1>Log in to use this network</h1>';

type FindLine = (companyId: string | undefined) => CompanyLine | undefined;

/** Puts each test company's line between its clients and the routes. */
export function interceptCalls(app: FastifyInstance, services: Services, findLine: FindLine): void {
  const underWay = new WeakMap<FastifyRequest, { line: CompanyLine; call: LoggedCall; fault?: Fault }>();

  app.addHook<{ Params: { companyId: string } }>('preHandler', async (request, reply) => {
    if (request.routeOptions.url !== STREAM_PATH) return;
    const line = findLine(request.params.companyId.toLowerCase());
    if (line?.isDown) breakConnection(reply.hijack());
    else if (line?.isSilent) line.watchStream(reply.hijack().raw);
    else line?.watchStream(reply.raw);
  });

  app.addHook('preHandler', async (request, reply) => {
    const envelope = request.routeOptions.url === PROXY_PATH && envelopeSchema.safeParse(request.body).data;
    const line = envelope && findLine(await companyOfCaller(services, request));
    if (!envelope || !line) return;

    // "/Items/List?page=2" is logged with the path "Items/List" and the query "page=2".
    const [path = '', query = ''] = envelope.url.replace(/^\/+/, '').split('?');
    const call: LoggedCall = { method: envelope.method, path, query, body: envelope.body, outcome: 'pending' };
    const fault = line.receive(call);
    // Has to come before the replies below: they pass through onSend too, which looks the call up
    // here to record its status.
    underWay.set(request, { line, call, fault });
    if (fault?.kind === 'fail') await sendJson(reply, fault.status ?? 500, fault.body);
    if (fault?.kind === 'foreignPage') await reply.type('text/html').send(FOREIGN_PAGE);
    if (fault?.kind === 'swallow') {
      call.outcome = 'swallowed';
      // Once hijacked, the request goes no further in Fastify, so the route does no work and
      // onSend does not run.
      reply.hijack();
    }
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
    if (line.isSilent) {
      call.outcome = 'swallowed';
      // A promise that never settles keeps this reply back for good, even if the line recovers
      // later.
      await new Promise(() => undefined);
    }
    // Read after any hold has ended, so a line that went down in the meantime loses the held reply
    // as well.
    const isLost = fault?.kind === 'drop' || fault?.kind === 'half' || line.isDown;
    call.outcome = isLost ? 'dropped' : reply.statusCode;
    if (isLost) breakConnection(reply, fault?.kind === 'half' ? HALF_A_REPLY : undefined);
  });
}

/**
 * Browsers silently resend a request whose connection just closes; a malformed answer fails it at once. The reply itself
 * has no socket yet while the one before it on the same connection is being finished.
 */
function breakConnection({ request }: FastifyReply, answer = MALFORMED): void {
  request.raw.socket.end(answer);
}
