/*
 * Places the employee report tabs as child routes of the EmployeesReport page, under a parent that
 * provides their services. The page reads the active child's path to tell which controls to offer,
 * so a path changed here must change in its CONTROLS table too.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { TimesheetService } from '@www/office/staff/timesheet/timesheet-service';
import { EmployeesReport } from './employees-report';
import { EmployeesReportService } from './employees-report-service';
import { EmployeeComparison } from './output/employee-comparison';
import { EmployeeProcessesReport } from './output/employee-processes-report';
import { EmployeeTransactionsReport } from './output/employee-transactions-report';
import { EmployeeProductivity } from './productivity/employee-productivity';
import { EmployeeTimesheetsReport } from './timesheets/employee-timesheets-report';

const EmployeeReportRoutes: Routes = [
  {
    path: '',
    component: EmployeesReport,
    children: [
      { path: 'productivity', component: EmployeeProductivity },
      { path: 'emptransactions', component: EmployeeTransactionsReport },
      { path: 'empprocesses', component: EmployeeProcessesReport },
      { path: 'emptimesheets', component: EmployeeTimesheetsReport },
      { path: 'empcomparison', component: EmployeeComparison },
    ],
  },
];

/**
 * EmployeesReportService is not provided in root, so this route is what makes it injectable in the
 * page and its tabs, which share one instance.
 */
export const EMPLOYEES_REPORT_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, EmployeesReportService, TimesheetService], children: EmployeeReportRoutes },
];
