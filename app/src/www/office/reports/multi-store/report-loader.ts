/*
 * Loads whichever report is active and writes the result into MultiStoreReportService as blocks.
 * Sales and payments come in one call for all stores and replace the data in one go. Customers are
 * asked for store by store and employees company by company, each reply adding its block as it
 * arrives. Every load begins by cancelling the one before, and all calls run through #step, which
 * notes stores without a reply, and #inTurn, which queues them.
 */
import { inject, Injectable, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Store } from '@model/store/store';
import { concat, type Observable, Subject, takeUntil, tap, toArray } from 'rxjs';
import { EmployeesReportService } from '../employees/employees-report-service';
import { loadWithWeekBefore } from '../employees/timesheets/week-before';
import { CLIENT_COMPANIES, injectStaffRights } from '../frame/client-companies';
import type { Days } from '../frame/report-range';
import { type Grouping, ReportInterval } from '../periods/periods';
import { storeVisits } from './customers/customer-figures';
import { MultiStoreReportService, type ReportBlock } from './multi-store-report-service';
import { spanRefusal, storeSeries } from './periods/store-series';

/**
 * Stands in for a store id in the selection and means no narrowing.
 */
export const ALL_STORES = '0';

interface Choice {
  days: Days;
  interval: ReportInterval;
  /** Narrows the Employees report. */
  selectedStore: string;
}

/** Asks for the active report and turns the replies into the service's `data`. Only the newest load counts. */
@Injectable()
export class ReportLoader {
  readonly isLoading = signal(false);
  /** The stores of the last load whose figures did not come. */
  readonly missing = signal<string[]>([]);
  /** Why the last load was not even asked for. */
  readonly refusal = signal<string | undefined>(undefined);
  /** Names the export file. The accounts receivable have none of their own. */
  seriesName = 'Daily transactions';

  readonly #busy = inject(Busy);
  readonly #clients = inject(CLIENT_COMPANIES, { optional: true });
  readonly #employees = inject(EmployeesReportService);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #rights = injectStaffRights();
  readonly #service = inject(MultiStoreReportService);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #cancelled = new Subject<void>();

  /**
   * Cancelling comes first: ending the old chain sets isLoading to false, which would wipe out the
   * flag of a new chain already begun. The period reports return before the data is cleared, while
   * the others build their list block by block and must start from an empty one.
   */
  load({ days, interval, selectedStore }: Choice): void {
    this.cancel();
    const report = this.#service.activeReport();
    const grouping = { interval, firstDayOfWeek: this.#state.Store?.FirstDayOfWeek ?? 0 };
    if (report === 'Transactions' || report === 'Payments') return this.#loadPeriods(report, days, grouping);

    this.#service.data.set([]);
    if (report === 'Employees') this.#loadEmployees(days, selectedStore);
    else if (this.#service.customerReportType() === 'New vs returning') this.#loadVisits(days, grouping);
    else this.#loadDebts(days);
  }

  /**
   * Also clears the messages of the last load, so missing stores and a refusal never outlive the
   * load they belong to.
   */
  cancel(): void {
    this.#cancelled.next();
    this.isLoading.set(false);
    this.missing.set([]);
    this.refusal.set(undefined);
  }

  /** The figures on show stay until the new ones have come. */
  #loadPeriods(report: 'Transactions' | 'Payments', days: Days, grouping: Grouping): void {
    // A range over the limit sends no call. A daily range may span 100 days, while one of 101 is
    // refused with a toast and the message kept in `refusal`.
    const refusal = spanRefusal(days, grouping.interval);
    this.refusal.set(refusal);
    if (refusal) return void this.#toasts.toastError(refusal);

    const seriesName = `${ReportInterval[grouping.interval]} ${report.toLowerCase()}`;
    // Fixed when the load starts and copied into every series, so the figures keep the days and
    // type they were asked for.
    const loadedFor = { kind: report, seriesName, days, transactionType: this.#service.transactionType() };
    const stores = this.#stores;
    // One call covers all stores, so a null reply marks every one of them as missing. The series
    // name changes only along with the data, which keeps the export's file name true to the
    // figures still on show.
    const call = this.#step(stores, this.#service.getPeriods(report, days, grouping), (reply) => {
      this.#log.log([`multi-store ${seriesName} result: `, reply]);
      this.seriesName = seriesName;
      this.#service.data.set(storeSeries(reply, stores, grouping, loadedFor));
    });
    this.#inTurn([call]);
  }

  #loadVisits(days: Days, grouping: Grouping): void {
    const seriesName = (this.seriesName = `${ReportInterval[grouping.interval]} customers`);
    this.#inTurn(
      this.#stores.map((store) =>
        this.#step(
          [store],
          this.#service.getNewVsReturningCustomers(days, store.StoreId, grouping.interval),
          (reply) => {
            // A store without customers gets no block but is not counted as missing; only a null
            // reply does that.
            if (reply.Data.length) this.#add(storeVisits(reply, store, grouping, seriesName));
          },
        ),
      ),
    );
  }

  #loadDebts(days: Days): void {
    this.#inTurn(
      this.#stores.map((store) =>
        this.#step([store], this.#service.getAccountsReceivable(days, store.StoreId), (rows) => {
          // The first row tells the company for the whole store. With no rows, or a company that
          // cannot be found, no block is added.
          const company = this.#companyOf(rows.at(0)?.CompanyId);
          if (!company || !rows.length) return;
          const data = this.#log.muted(() =>
            rows.map((row) => ({ ...row, Customer: filled(this.#factory.createContact(), row.Customer) })),
          );
          this.#add({ kind: 'debts', store, company, data });
        }),
      ),
    );
  }

  #loadEmployees(days: Days, selectedStore: string): void {
    this.seriesName = 'Employees snapshot';
    // The chosen value is looked up in a pair made for each store. "0" is in every pair and keeps
    // all stores, whereas "17" is only in the pair of store 17.
    const chosen = this.#stores.filter(({ StoreId }) => [ALL_STORES, StoreId].includes(selectedStore));
    // Productivity is asked for once per company, with the ids of its chosen stores, because the
    // pay structures belong to the company.
    const calls = Array.from(
      Map.groupBy(chosen, ({ CompanyId }) => CompanyId),
      ([companyId, stores]) => {
        const storeIds = stores.map(({ StoreId }) => StoreId);
        const { EmployeePayStructures = [] } = this.#companyOf(companyId) ?? {};
        // In the portal no store is open.
        const { FirstDayOfWeek: firstDayOfWeek } = this.#state.Store ?? stores[0];
        const payRules = { EmployeePayStructures, firstDayOfWeek };
        const call = loadWithWeekBefore(days, payRules, (asked) =>
          this.#service.getCompanyProductivity(asked, storeIds),
        );
        // The week before goes into the calculation together with the asked days, but only users
        // of the main reply are listed.
        return this.#step(stores, call, ([reply, weekBefore]) => {
          const ownId = this.#state.currentStoreUser?.UserId;
          // Without the right to see others' reports, the user is left with their own row, and the
          // totals are worked out from that row's user alone.
          const shown = (reply.Users ?? []).filter(
            ({ UserId }) => this.#rights().canViewOthersReport || UserId === ownId,
          );
          const Users = fillAll(this.#factory.createUser, shown);
          const figures = this.#employees.productivity([reply, weekBefore], { Users, ...payRules });
          figures.totals.DisplayName = reply.Company.Name;
          this.#add({
            kind: 'staff',
            ...figures,
            company: reply.Company,
            storeNames: reply.StoreNames,
            storeIds,
            days,
          });
        });
      },
    );
    this.#inTurn(calls);
  }

  /**
   * Passes a reply on to `take`, or adds the names of the stores it was meant for to `missing`
   * when it is null. A null reply does not stop the calls queued behind it.
   */
  #step<Reply>(stores: Store[], call: Observable<Reply | null>, take: (reply: Reply) => void): Observable<unknown> {
    const miss = () => this.missing.update((names) => [...names, ...stores.map(({ Name }) => Name)]);
    return call.pipe(tap((reply) => (reply ? take(reply) : miss())));
  }

  /** Each call leaves when the one before has been answered. */
  #inTurn(calls: Observable<unknown>[]): void {
    this.isLoading.set(true);
    // The finalizer runs whether the chain completes, fails or is cut off by takeUntil, so
    // isLoading cannot stay set. An empty list of calls completes at once, and toArray still emits
    // one array for it.
    const chain = concat(...calls).pipe(tap({ finalize: () => this.isLoading.set(false) }), takeUntil(this.#cancelled));
    void this.#busy.during(chain.pipe(toArray()));
  }

  /**
   * Makes a new array, since the signal would not notify its readers of a block pushed into the
   * old one. As calls run in turn, blocks stand in the order in which they were asked for.
   */
  #add(block: ReportBlock): void {
    this.#service.data.update((blocks) => [...blocks, block]);
  }

  /**
   * With client companies at hand the id must match one of them, or the result is undefined.
   * Without any, the signed-in company is returned whatever the id.
   */
  #companyOf(companyId: string | undefined) {
    const clients = this.#clients?.() ?? [];
    return clients.length ? clients.find(({ CompanyId }) => CompanyId === companyId) : this.#state.Company;
  }

  get #stores(): Store[] {
    return this.#state.userStoreList ?? [];
  }
}
