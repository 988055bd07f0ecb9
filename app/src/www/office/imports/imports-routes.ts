/*
 * Routes of the import pages, each loaded when it is first opened. Older paths redirect to the
 * present ones.
 */
import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';

/** The choice is kept in memory only, so a reload or a typed address has none. */
const hasChosenBusiness: CanActivateFn = () => {
  const { importingDemoBusiness, appRoot } = inject(StateProvider);
  // Returning a URL instead of false sends the user to the menu, where the choice can be made.
  return !!importingDemoBusiness || inject(Router).parseUrl(`${appRoot}settings/imports/store`);
};

/**
 * The empty path needs a full match, since as a prefix it would match every address and redirect
 * it.
 */
const ImportRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'store' },
  { path: 'store', loadComponent: async () => (await import('./store/imports-menu')).ImportsMenuComponent },
  {
    path: 'fromstore',
    canActivate: [hasChosenBusiness],
    loadComponent: async () => (await import('./store/getting-started')).GettingStartedComponent,
  },
  { path: 'customers', loadComponent: async () => (await import('./customers/customers-from-csv')).CustomersFromCsv },
  { path: 'items', loadComponent: async () => (await import('./items/items-from-csv')).ItemsFromCsvComponent },
  {
    path: 'customersfromvendaro',
    loadComponent: async () =>
      (await import('./previous-service/customers-from-vendaro')).CustomersFromVendaroComponent,
  },
  { path: 'customersfromcsv', redirectTo: 'customers' },
  { path: 'itemsfromcsv', redirectTo: 'items' },
];

/**
 * The outer route has no path of its own; it gives all the pages the same shared providers.
 */
export const IMPORTS_ROUTES: Routes = [{ path: '', providers: SHARED_PROVIDERS, children: ImportRoutes }];
