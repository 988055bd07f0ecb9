/*
 * Puts the timesheet page at an empty path and provides `TimesheetService` on the route, since
 * that service is not provided in root.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { EmployeeTimesheet } from './employee-timesheet';
import { TimesheetService } from './timesheet-service';

export const TIMESHEET_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, TimesheetService], children: [{ path: '', component: EmployeeTimesheet }] },
];
