/*
 * Puts the back-end together without starting it: opens the database, bundles it with the tokens
 * and the realtime hub into the services that the routes share, writes the first pages, and
 * registers the groups of routes on one Fastify app. The caller gets the app and the services back
 * and has to listen itself. Closing the app also closes the database.
 */
import Fastify, { type FastifyInstance } from 'fastify';
import { Tokens } from './accounts/tokens';
import { serveStripeConnect } from './cards/stripe-connect';
import { startClock } from './clock';
import { contextOf, type Services } from './frame/context';
import { serveInterface } from './frame/interface-files';
import { serveProxy } from './frame/proxy';
import { Router } from './frame/router';
import { serveVisitorLocation } from './frame/visitor-location';
import { writeFirstPages } from './help/pages';
import { servePlaces } from './maps/places';
import { servePictures } from './media/pictures';
import { serveEventStream } from './realtime/event-stream';
import { RealtimeHub } from './realtime/realtime-hub';
import { ROUTES } from './routes';
import { Database } from './storage/database';
import { withoutCompanyPrefix } from './test-controls/caller';
import { serveTestControls } from './test-controls/test-controls';

interface ServerOptions {
  dataFile: string;
  staticDir?: string;
  interfaceUrl?: string;
  /**
   * Switches three things together: the control routes are added, the company prefix is taken off
   * incoming URLs, and the clock isn't started.
   */
  testControls: boolean;
}

export async function createServer(options: ServerOptions): Promise<{ app: FastifyInstance; services: Services }> {
  const db = new Database(options.dataFile);
  const services = {
    db,
    tokens: new Tokens(db),
    realtime: new RealtimeHub(),
    // A function, because `app` is declared further down and has an origin only once it listens.
    // With an `interfaceUrl` the app isn't asked at all.
    publicUrl: (): string => options.interfaceUrl ?? app.listeningOrigin.replace('127.0.0.1', 'localhost'),
  };
  const router = new Router(ROUTES);
  db.transaction(() => writeFirstPages(contextOf(services)));

  const app = Fastify({
    // Closing the event streams is how the tills learn that the back-end is gone.
    forceCloseConnections: true,
    logger: { level: 'error', stream: process.stderr },
    routerOptions: { ignoreTrailingSlash: true },
    ...(options.testControls && { rewriteUrl: withoutCompanyPrefix }),
  });
  app.addHook('onClose', () => db.close());
  // Tests move the time themselves.
  if (!options.testControls)
    app.addHook(
      'onClose',
      startClock(services, (error) => app.log.error(error)),
    );

  if (options.testControls) await serveTestControls(app, services, router);
  serveProxy(app, services, router);
  serveEventStream(app, services);
  servePictures(app, services);
  serveStripeConnect(app, services);
  serveVisitorLocation(app);
  servePlaces(app);
  if (options.staticDir) await serveInterface(app, options.staticDir);
  return { app, services };
}
