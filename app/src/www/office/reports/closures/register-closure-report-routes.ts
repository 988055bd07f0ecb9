/*
 * Serves the closure report at an empty path, under a parent route whose providers are created for
 * this branch and reach the report through its injector.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { PaymentsReportProviders } from '@www/counter/closing/payments-list/payments-report-providers';
import { RegisterClosureReport } from './register-closure-report';

const RegisterClosureReportRoutes: Routes = [{ path: '', component: RegisterClosureReport }];

export const REGISTER_CLOSURE_REPORT_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, PaymentsReportProviders], children: RegisterClosureReportRoutes },
];
