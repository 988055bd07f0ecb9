/*
 * Shows the subscriptions report and provides its service, which is not registered in root.
 */
import type { Routes } from '@angular/router';
import { SubscriptionsReport } from './subscriptions-report';
import { SubscriptionsReportService } from './subscriptions-report-service';

export const SUBSCRIPTIONS_REPORT_ROUTES: Routes = [
  { path: '', providers: [SubscriptionsReportService], component: SubscriptionsReport },
];
