/*
 * Maps the empty path to the dashboard, beneath a parent that supplies the shared providers.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { Dashboard } from './dashboard';

export const DASHBOARD_ROUTES: Routes = [
  { path: '', providers: SHARED_PROVIDERS, children: [{ path: '', component: Dashboard }] },
];
