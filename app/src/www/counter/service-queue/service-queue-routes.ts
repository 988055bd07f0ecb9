/*
 * Provides the queue's service on a parent route, so that the page below it gets an instance from
 * the route's injector.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { ServiceQueue } from './service-queue';
import { ServiceQueueService } from './service-queue-service';

export const SERVICE_QUEUE_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, ServiceQueueService], children: [{ path: '', component: ServiceQueue }] },
];
