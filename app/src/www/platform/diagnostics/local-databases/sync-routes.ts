/*
 * Maps the empty path to the sync page, beneath a parent that supplies the shared providers.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { SyncComponent } from './sync';

export const SYNC_ROUTES: Routes = [
  { path: '', providers: SHARED_PROVIDERS, children: [{ path: '', component: SyncComponent }] },
];
