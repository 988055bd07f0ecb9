/*
 * Opens UrlPage on the empty path, with UrlService provided by the route around it.
 */
import type { Routes } from '@angular/router';
import { UrlPage } from './url-page';
import { UrlService } from './url-service';

export const URL_ROUTES: Routes = [{ path: '', providers: [UrlService], children: [{ path: '', component: UrlPage }] }];
