import { resolve } from 'node:path';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance } from 'fastify';

/** Serves the built interface. A page address that is no file is one of its routes, and gets its index page. */
export async function serveInterface(app: FastifyInstance, directory: string): Promise<void> {
  await app.register(fastifyStatic, { root: resolve(directory), preCompressed: true });
  app.setNotFoundHandler((request, reply) => {
    const wantsPage = request.method === 'GET' && request.headers.accept?.includes('text/html');
    return wantsPage ? reply.sendFile('index.html') : reply.code(404).send();
  });
}
