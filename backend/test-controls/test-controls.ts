/*
 * Serves the routes by which tests create companies and run controls on them. Creating or resuming
 * a company puts its description and a new line in a map in memory; the control route and the
 * hooks of interceptCalls both look there, so a fault set through the one is met by the other. A
 * control runs with the owner's ids and that line in its context.
 */
import { randomUUID } from 'node:crypto';
import cors from '@fastify/cors';
import type { FastifyInstance } from 'fastify';
import { staffClaims } from '../accounts/accounts';
import { cardControls } from '../cards/card-controls';
import { generateCompany } from '../demo/generate-company';
import { addReseller } from '../demo/reseller';
import { contextOf, type Services } from '../frame/context';
import { envelopeSchema, sendJson } from '../frame/proxy';
import type { Router } from '../frame/router';
import type { CompanyDescription, CompanyOptions } from '../testing/controls-types';
import { CompanyLine } from './company-line';
import type { Control } from './control';
import { interceptCalls } from './faults';
import { lineControls } from './line-controls';
import { recordControls } from './record-controls';
import { timeControls } from './time-controls';

/** Reached as POST /api/test/companies/<id>/<name>; `backend/testing/controls-client.ts` is their client. */
const CONTROLS: Record<string, Control> = { ...cardControls, ...lineControls, ...recordControls, ...timeControls };

/**
 * Random, to keep the mail addresses of different companies apart; ".example" is a reserved ending
 * that belongs to no real domain.
 */
const newDomain = () => `${randomUUID().slice(0, 8)}.example`;

export async function serveTestControls(app: FastifyInstance, services: Services, router: Router): Promise<void> {
  const companies = new Map<string | undefined, CompanyDescription & { line: CompanyLine }>();
  // Chosen once per server, so the companies generated by it share a password.
  const password = randomUUID().slice(0, 8);

  // Answers through the matched route directly and not over HTTP, so the hooks do not see the
  // call: it is neither logged nor faulted. An unknown path throws.
  const call: Control = async ({ tokens, companyId, userId, storeId }, input) => {
    const { method, url, body } = envelopeSchema.parse(input);
    const match = router.match(method, url);
    if (!match) throw new Error(`Unknown path: ${method} ${url}`);
    const bearer = await tokens.issue(staffClaims(companyId, userId, storeId));
    return match.route.answer(services, { bearer, params: match.params, body });
  };

  // Tells whether the router has a route for the call, without running it.
  const knows: Control = (_, input) => {
    const { method, url } = envelopeSchema.parse(input);
    return Promise.resolve(!!router.match(method, url));
  };

  await app.register(cors, { origin: true, maxAge: 3600 });
  // The map is searched anew for each request, so companies added later are found too.
  interceptCalls(app, services, (companyId) => companies.get(companyId)?.line);

  app.post<{ Body: CompanyOptions }>('/api/test/companies', async ({ body }) => {
    const description = await generateCompany(services, { ...body, password, mailDomain: newDomain() });
    if (body.reseller)
      description.reseller = await addReseller(services, description, {
        mailDomains: [newDomain(), newDomain()],
        secondClient: { orders: body.orders, workedDays: body.workedDays },
      });
    // A company becomes known only here, after its rows and any reseller have been generated; if
    // either fails, it gets no line.
    companies.set(description.companyId, { ...description, line: new CompanyLine() });
    return description;
  });

  app.post<{ Body: CompanyDescription }>('/api/test/resume', ({ body }, reply) => {
    // Generates nothing. A company that is already known gets a fresh line in place of its old
    // one.
    companies.set(body.companyId, { ...body, line: new CompanyLine() });
    return sendJson(reply, 200, null);
  });

  app.post<{ Params: { companyId: string; name: string }; Body: { storeId?: string } }>(
    '/api/test/companies/:companyId/:name',
    async ({ params: { companyId, name }, body }, reply) => {
      const company = companies.get(companyId);
      // "call" and "knows" are added here because they need this server's router.
      const run = { ...CONTROLS, call, knows }[name];
      if (!company || !run) return sendJson(reply, 404, 'No such test company or control.');
      // The body may name another store; otherwise the control works in the company's first.
      const owner = { companyId, storeId: body.storeId ?? company.storeId, userId: company.users.owner.userId };
      return sendJson(reply, 200, await run({ ...contextOf(services), ...owner, line: company.line }, body));
    },
  );
}
