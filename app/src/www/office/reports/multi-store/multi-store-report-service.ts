import { inject, Injectable, signal } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { momentIn } from '@core/state/store-times';
import { TransactionType } from '@core/state/transaction-type';
import { ContactType } from '@model/contact/contact-type';
import { map, type Observable, Subject } from 'rxjs';
import type { NewCustomerRule } from '../customers/new-or-returning/new-vs-returning-customers-report-service';
import { type Days, queryDays } from '../frame/report-range';
import { type Grouping, ReportInterval } from '../periods/periods';
import type { DebtRecord, StoreDebts, StoreVisits, VisitsReply } from './customers/customer-figures';
import type { CompanyProductivity, CompanyProductivityReply } from './employees/company-productivity';
import type { PeriodsReply, StoreSeries } from './periods/store-series';

export const REPORTS = ['Transactions', 'Payments', 'Customers', 'Employees'] as const;
export type ReportName = (typeof REPORTS)[number];
export type CustomerReportType = 'New vs returning' | 'Accounts Receivable';

/** One card of a report: a store's, or for the employees a company's. */
export type ReportBlock = StoreSeries | StoreVisits | StoreDebts | CompanyProductivity;

/** The report's choices, its figures and its calls. The customer settings outlive a visit to the page. */
@Injectable()
export class MultiStoreReportService {
  readonly Controller = 'MultiStoreReports/';

  readonly activeReport = signal<ReportName>('Transactions');
  readonly customerReportType = signal<CustomerReportType>('New vs returning');
  readonly transactionType = signal(TransactionType.Invoice);
  readonly newCustomerRule = signal<NewCustomerRule>({ defineNew: 0, groupDailyVisits: false });
  readonly excludePaid = signal(true);
  readonly contactType = signal<ContactType | ''>(ContactType.Customer);

  /** Each block knows what it was loaded for, so that it is never read by a choice made since. */
  readonly data = signal<readonly ReportBlock[]>([]);
  /** A view asks the page to load again. */
  readonly updateReport = new Subject<void>();

  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  constructor() {
    inject(LogProvider).log('Getting MultiStoreReports data...');
  }

  /** Those of the user who is at the counter now. */
  get stores(): string[] {
    return (this.#state.userStoreList ?? []).map(({ StoreId }) => StoreId);
  }

  blocks<Kind extends ReportBlock['kind']>(kind: Kind) {
    return this.data().filter((block): block is ReportBlock & { kind: Kind } => block.kind === kind);
  }

  /** Of all the stores, by day, week or month. */
  getPeriods(report: 'Transactions' | 'Payments', days: Days, { interval, firstDayOfWeek }: Grouping) {
    const type = this.transactionType();
    const query = {
      ...queryDays(days),
      ...(interval === ReportInterval.Weekly && { firstDayOfWeek }),
      ...(report === 'Transactions' && { transactionType: type === TransactionType.All ? null : type }),
    };
    return this.#call<PeriodsReply>(`Get${ReportInterval[interval]}${report}`, query, this.stores);
  }

  getNewVsReturningCustomers(days: Days, storeId: string, reportType: ReportInterval) {
    const query = { ...queryDays(days), includeUsers: true, reportType, ...this.newCustomerRule() };
    return this.#call<VisitsReply>('GetNewVsReturningCustomers', query, [storeId]);
  }

  getAccountsReceivable({ from, to }: Days, storeId: string) {
    const transactionType = this.transactionType();
    return this.#call<DebtRecord[]>('GetAccountsReceivable', {
      fromDate: momentIn(this.#state, storeId, from).toISOString(),
      toDate: momentIn(this.#state, storeId, to).toISOString(),
      excludePaid: this.excludePaid(),
      contactType: this.contactType(),
      storeId,
      ...(transactionType !== TransactionType.All && { transactionType }),
    });
  }

  getCompanyProductivity(days: Days, storeIds: string[]) {
    const query = { ...queryDays(days), includeUsers: true };
    return this.#call<CompanyProductivityReply>('GetProductivityByStoreIds', query, storeIds);
  }

  /** A POST when it names stores in its body. Null when it fails or is refused. */
  #call<Reply>(action: string, values: object, body?: string[]): Observable<Reply | null> {
    const query = Object.entries(values).map(([name, value]) => `${name}=${value}`);
    return this.#http
      .send<Reply>({ method: body ? 'POST' : 'GET', path: `${this.Controller}${action}?${query.join('&')}`, body })
      .pipe(map(({ kind, reply }) => (kind === 'answered' ? reply : null)));
  }
}
