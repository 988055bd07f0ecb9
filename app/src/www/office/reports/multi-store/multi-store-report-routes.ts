/*
 * Sets up the route of the multi-store report and the list of services it needs.
 */
import type { Provider } from '@angular/core';
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { TimesheetService } from '@www/office/staff/timesheet/timesheet-service';
import { EmployeesReportService } from '../employees/employees-report-service';
import { MultiStoreReport } from './multi-store-report';
import { MultiStoreReportService } from './multi-store-report-service';

/** Also for the reseller portal, which opens the page in a dialog. */
export const MULTI_STORE_REPORT_PROVIDERS: Provider[] = [
  MultiStoreReportService,
  EmployeesReportService,
  TimesheetService,
];

const MultiStoreReportRoutes: Routes = [{ path: '', component: MultiStoreReport }];

/**
 * The providers sit on the parent route, so the services belong to its injector and not to the
 * page component. That is what lets the settings held in the service outlive a visit to the page.
 */
export const MULTI_STORE_REPORT_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, MULTI_STORE_REPORT_PROVIDERS], children: MultiStoreReportRoutes },
];
