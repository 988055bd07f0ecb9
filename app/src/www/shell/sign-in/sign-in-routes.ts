/*
 * Maps the start page's addresses to one component, which tells them apart by the mode in the
 * route data. In production the empty address redirects to 'storeowner'; elsewhere it opens the
 * general mode.
 */
import type { Route, Routes } from '@angular/router';
import { environment } from '@www/environments/environment';
import { StartComponent, type StartMode } from './start/start';

const startPage = (path: string, mode: StartMode): Route => ({ path, component: StartComponent, data: { mode } });

export const START_ROUTES: Routes = [
  environment.production ? { path: '', pathMatch: 'full', redirectTo: 'storeowner' } : startPage('', 'general'),
  startPage('customer', 'customer'),
  startPage('storeowner', 'storeowner'),
  startPage('storeowner/:email', 'storeowner'),
];
