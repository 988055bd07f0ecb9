/*
 * Provides UrlService and the shared providers on a parent route, where UrlPage finds them when it
 * is created.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { UrlPage } from './url-page';
import { UrlService } from './url-service';

export const URL_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, UrlService], children: [{ path: '', component: UrlPage }] },
];
