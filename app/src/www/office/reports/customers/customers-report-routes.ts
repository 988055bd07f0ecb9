/*
 * Places the four customer reports as child routes of one page, under a parent route that holds
 * their providers. The page and its tabs thus share one `CustomersReportUi`, through which the
 * title bar reaches the open tab.
 */
import type { Routes } from '@angular/router';
import { CustomersReportPage } from './customers-report-page';
import { CustomersReportUi } from './customers-report-ui';
import { CustomersList } from './list/customers-list';
import { NewCustomersReport } from './new-customers/new-customers-report';
import { NewCustomersReportService } from './new-customers/new-customers-report-service';
import { NewVsReturningCustomersReport } from './new-or-returning/new-vs-returning-customers-report';
import { NewVsReturningCustomersReportService } from './new-or-returning/new-vs-returning-customers-report-service';
import { AccountReceivables } from './receivable/account-receivables';

/**
 * These child paths must match the links in the page's list of tabs.
 */
const CustomersReportRoutes: Routes = [
  {
    path: '',
    component: CustomersReportPage,
    children: [
      { path: 'newcustomers', component: NewCustomersReport },
      { path: 'newvsreturningcustomers', component: NewVsReturningCustomersReport },
      { path: 'ar', component: AccountReceivables },
      { path: 'list', component: CustomersList },
    ],
  },
];

/**
 * `CustomersReportUi` and `NewCustomersReportService` are not provided in root, so they can be
 * injected only where a provider such as this one lists them.
 */
export const CUSTOMERS_REPORT_ROUTES: Routes = [
  {
    path: '',
    providers: [CustomersReportUi, NewCustomersReportService, NewVsReturningCustomersReportService],
    children: CustomersReportRoutes,
  },
];
