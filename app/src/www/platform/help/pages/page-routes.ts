/*
 * Routes the list of help pages and the editor of a single one; the guard on their parent checks
 * both.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { IsAuthorGuard } from './is-author-guard';
import { PageEdit } from './page-edit';
import { PageList } from './page-list';

export const PAGE_ROUTES: Routes = [
  {
    path: '',
    providers: SHARED_PROVIDERS,
    canActivateChild: [IsAuthorGuard],
    children: [
      { path: '', component: PageList },
      { path: ':permalink/edit', component: PageEdit },
    ],
  },
];
