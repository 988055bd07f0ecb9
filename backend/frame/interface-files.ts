import { relative, resolve } from 'node:path';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance } from 'fastify';

/** Files that the build names by their content, so that a browser never has to ask for them again. */
const HASHED = /^(chunk|main|styles|worker|media[\\/].+)-[\w-]{8}\.\w+(\.br)?$/;

/** Serves the built interface. A page address that is no file is one of its routes, and gets its index page. */
export async function serveInterface(app: FastifyInstance, directory: string): Promise<void> {
  const root = resolve(directory);
  await app.register(fastifyStatic, {
    root,
    preCompressed: true,
    setHeaders: (reply, path) => {
      if (HASHED.test(relative(root, path))) reply.header('cache-control', 'public, max-age=31536000, immutable');
    },
  });
  app.setNotFoundHandler((request, reply) => {
    const wantsPage = request.method === 'GET' && request.headers.accept?.includes('text/html');
    return wantsPage ? reply.sendFile('index.html') : reply.code(404).send();
  });
}
