/*
 * Puts the bulk invoices report at 'list' and provides its service and invoice actions on the
 * parent route, so both are shared beneath it.
 */
import type { Routes } from '@angular/router';
import { BulkInvoicesReport } from './bulk-invoices-report';
import { BulkInvoicesReportService } from './bulk-invoices-report-service';
import { InvoiceActions } from './invoice-actions';

const BulkInvoicesReportRoutes: Routes = [{ path: 'list', component: BulkInvoicesReport }];

export const BULK_INVOICES_REPORT_ROUTES: Routes = [
  { path: '', providers: [BulkInvoicesReportService, InvoiceActions], children: BulkInvoicesReportRoutes },
];
