/*
 * Opens the items report at its parent's own path and provides its service on the route.
 */
import type { Routes } from '@angular/router';
import { ItemsReport } from './items-report';
import { ItemsReportService } from './items-report-service';

const ItemsReportRoutes: Routes = [{ path: '', component: ItemsReport }];

export const ITEMS_REPORT_ROUTES: Routes = [{ path: '', providers: [ItemsReportService], children: ItemsReportRoutes }];
