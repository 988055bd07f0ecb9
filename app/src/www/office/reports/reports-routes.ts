/*
 * Lays out the addresses of the reports as a tree. The exported outer route supplies the services,
 * `ReportsPage` inside it holds the outlet, and the menu and the reports are its children. The
 * menu and the frame are imported at once, while the code of each report is fetched by a dynamic
 * import when its route is first needed.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { PaymentsReportProviders } from '@www/counter/closing/payments-list/payments-report-providers';
import { ReportsMenu } from './menu/reports-menu';
import { ReportsPage } from './reports-page';
import { TransactionsReportService } from './transactions/transactions-report-service';

/**
 * Serves two paths, `subscriptions` and `recurring`. The component behind both tells them apart by
 * the address, so renaming either path can change what it shows.
 */
const subscriptionRoutes = async () =>
  (await import('./subscriptions/subscriptions-report-routes')).SUBSCRIPTIONS_REPORT_ROUTES;

/**
 * An empty path is a prefix of every address, so the redirect to the menu needs `pathMatch:
 * 'full'` to apply only when nothing follows.
 */
const ReportsRoutes: Routes = [
  {
    path: '',
    component: ReportsPage,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'menu' },
      { path: 'menu', component: ReportsMenu },
      {
        path: 'customers',
        loadChildren: async () => (await import('./customers/customers-report-routes')).CUSTOMERS_REPORT_ROUTES,
      },
      {
        path: 'invoices',
        loadChildren: async () => (await import('./invoices/bulk-invoices-report-routes')).BULK_INVOICES_REPORT_ROUTES,
      },
      {
        path: 'transactions',
        // A single page without routes of its own, so it is loaded as a component and takes its
        // route-level services from the outer route.
        loadComponent: async () => (await import('./transactions/transactions-report-page')).TransactionsReportPage,
      },
      {
        path: 'payments',
        loadComponent: async () => (await import('./payments/payments-report-page')).PaymentsReportPage,
      },
      {
        path: 'registerclosure',
        loadChildren: async () =>
          (await import('./closures/register-closure-report-routes')).REGISTER_CLOSURE_REPORT_ROUTES,
      },
      {
        path: 'employees',
        loadChildren: async () => (await import('./employees/employees-report-routes')).EMPLOYEES_REPORT_ROUTES,
      },
      {
        path: 'multistore',
        loadChildren: async () => (await import('./multi-store/multi-store-report-routes')).MULTI_STORE_REPORT_ROUTES,
      },
      { path: 'items', loadChildren: async () => (await import('./items/items-report-routes')).ITEMS_REPORT_ROUTES },
      {
        path: 'surchargediscount',
        loadChildren: async () =>
          (await import('./discounts/surcharges-discounts-routes')).SURCHARGES_DISCOUNTS_REPORT_ROUTES,
      },
      { path: 'subscriptions', loadChildren: subscriptionRoutes },
      { path: 'recurring', loadChildren: subscriptionRoutes },
    ],
  },
];

/**
 * Providers here live in one injector above the menu and the reports, so they share the same
 * service instances.
 */
export const REPORTS_ROUTES: Routes = [
  {
    path: '',
    providers: [SHARED_PROVIDERS, PaymentsReportProviders, TransactionsReportService],
    children: ReportsRoutes,
  },
];
