import { afterAll, beforeAll } from 'vitest';
import { contextOf } from '../frame/context';
import { createServer } from '../server';
import { createTestCompany, type Row } from './controls-client';
import type { CompanyOptions } from './controls-types';

/** Calls the proxy route as the interface does. */
export function clientOf(host: string, bearer = '') {
  const send = (method: string, url: string, body: unknown = null) =>
    fetch(`${host}/proxy/route`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: `Bearer ${bearer}` },
      body: JSON.stringify({ url: `/${url}`, method, body }),
    });
  const reader =
    (method: string) =>
    async <Reply = Row>(url: string, body?: unknown) => {
      const response = await send(method, url, body);
      if (!response.ok) throw new Error(`${method} ${url} was answered ${response.status}`);
      return (await response.json()) as Reply;
    };
  return { send, get: reader('GET'), post: reader('POST'), put: reader('PUT'), delete: reader('DELETE') };
}

/** Runs a back-end in memory for the tests of one file. `open` makes a company, with a client signed in as its owner. */
export function useBackend() {
  const backend = {
    url: '',
    /** For what no test company owns, such as the mails of a sign-up. */
    context: async () => contextOf((await server).services),
    async open(this: void, options?: CompanyOptions) {
      const company = await createTestCompany(backend.url, options);
      return { company, client: clientOf(company.host, await company.token()) };
    },
  };
  const server = createServer({ dataFile: ':memory:', testControls: true });
  beforeAll(async () => {
    const { app, services } = await server;
    await app.listen({ port: 0, host: '127.0.0.1' });
    backend.url = services.publicUrl();
  });
  afterAll(async () => (await server).app.close());
  return backend;
}
