/*
 * Serves the merge page at an empty path, shares one MergeService below it, and lets leave()
 * decide each exit.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { MergePage } from './merge-page';
import { MergeService } from './merge-service';

export const MERGE_ROUTES: Routes = [
  {
    path: '',
    providers: [SHARED_PROVIDERS, MergeService],
    children: [{ path: '', component: MergePage, canDeactivate: [(page: MergePage) => page.leave()] }],
  },
];
