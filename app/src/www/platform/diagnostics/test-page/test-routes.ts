/*
 * Opens the test page at the empty path. Its parent supplies the shared providers and two further
 * services, within reach of all that the page injects.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { MapProvider } from '@www/counter/calendar/route/map-provider';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { TestPage } from './test-page';

export const TEST_ROUTES: Routes = [
  {
    path: '',
    providers: [SHARED_PROVIDERS, MapProvider, TransactionsListService],
    children: [{ path: '', component: TestPage }],
  },
];
