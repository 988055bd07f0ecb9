import { computed, inject, Injectable, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ALL_STORES } from '@shared/store-pickers/multi-store-picker';
import { aWeekAgo, ReportRange } from '../frame/report-range';
import { ReportInterval } from '../periods/periods';
import type { Output } from './employees-report-service';
import type { Staff } from './timesheets/wages';

/** What has been chosen on the page. Its tabs read it, and it lasts until the page is left. */
@Injectable()
export class EmployeeReportFilters {
  readonly #state = inject(StateProvider);

  readonly range = new ReportRange(aWeekAgo());
  readonly reportType = signal(ReportInterval.Daily);
  readonly compared = signal<Output>('Transactions');
  readonly selectedUserId = signal(this.#state.currentStoreUser?.UserId ?? '');
  readonly selectedStoreIds = signal(this.#state.Store ? [this.#state.Store.StoreId] : []);
  readonly employeeFilter = signal('');
  readonly activeOnly = signal(true);
  readonly showChart = signal(false);

  readonly seesOthers = computed(() => !!this.#state.currentStoreUser?.Role.canViewOthersReport);
  readonly storeIds = computed(() =>
    this.selectedStoreIds().includes(ALL_STORES)
      ? (this.#state.userStoreList ?? []).map(({ StoreId }) => StoreId)
      : this.selectedStoreIds(),
  );

  /** The replies name everybody, whatever the role. */
  maySee(userId: string): boolean {
    return this.seesOthers() || userId === this.#state.currentStoreUser?.UserId;
  }

  visibleStaff(): Staff {
    const { Users = [], EmployeePayStructures = [] } = this.#state.Company ?? {};
    const firstDayOfWeek = this.#state.Store?.FirstDayOfWeek ?? 0;
    return { Users: Users.filter(({ UserId }) => this.maySee(UserId)), EmployeePayStructures, firstDayOfWeek };
  }

  /** Each tab has a day limit of its own, and starts on days and on transactions. */
  enterTab(): void {
    const { from, to } = this.range.visible(this.range.whole);
    this.range.fromDate.set(from);
    if (to.isBefore(from)) this.range.toDate.set(from);
    this.reportType.set(ReportInterval.Daily);
    this.compared.set('Transactions');
  }
}
