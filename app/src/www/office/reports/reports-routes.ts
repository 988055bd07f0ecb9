import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { PaymentsReportProviders } from '@www/counter/closing/payments-list/payments-report-providers';
import { ReportsMenu } from './menu/reports-menu';
import { ReportsPage } from './reports-page';

const ReportsRoutes: Routes = [
  {
    path: '',
    component: ReportsPage,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'menu' },
      { path: 'menu', component: ReportsMenu },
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
    ],
  },
];

export const REPORTS_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, PaymentsReportProviders], children: ReportsRoutes },
];
