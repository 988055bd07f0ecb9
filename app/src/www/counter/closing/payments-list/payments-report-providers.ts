import type { Provider } from '@angular/core';
import { PaymentsFilterSortPipe } from './payments-filter-sort-pipe';
import { PaymentsReportService } from './payments-report-service';

/** For the routes of every area that opens the payments list, which is then given the area's injector. */
export const PaymentsReportProviders: Provider[] = [PaymentsReportService, PaymentsFilterSortPipe];
