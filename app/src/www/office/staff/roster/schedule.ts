/*
 * Shows the shifts of one selected week, with filters, paging, mailing and export. The chosen date
 * goes into the service's selectedDate, a load brings the schedule ranges, and the company's users
 * rebuild their days from them before #users publishes the list. Computed signals take it from
 * there: first what the viewer's role may see, then the filters, then the ticked selection. Edits
 * and removals are not patched into the table; the week is loaded again. Both exports read the
 * same filtered list.
 */
import type { ConnectedPosition } from '@angular/cdk/overlay';
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { MatPaginator, type PageEvent } from '@angular/material/paginator';
import { TemplateType } from '@core/configuration/template-type';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { User } from '@model/company/user';
import { ModelFactory } from '@model/model-factory';
import { shiftText } from '@model/staff/time-table';
import type { UserScheduleRange } from '@model/staff/user-schedule-range';
import type { EmailTemplate } from '@model/templates/email-template';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { PaginatorPipe } from '@shared/pipes/list-pipes';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { PopOver } from '@shared/pop-over/pop-over';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { RosterActions } from './roster-actions';
import { prepareData } from './roster-export';
import { RosterFilters } from './roster-filters';
import { ScheduleService } from './schedule-service';
import { EVERY_STORE, isWorkedIn, usersFilter, visibleTo } from './users-filter';

const EXPORT_NAME = 'roster_export';

/** Everybody's shifts in the selected week. */
@Component({
  selector: 'schedule',
  imports: [EmailMenu, ExportMenu, KIT, MatPaginator, PaginatorPipe, PopOver, RosterFilters, StoreIdToNamePipe],
  providers: [RosterActions],
  templateUrl: './schedule.html',
  styleUrl: './schedule.scss',
  host: { class: 'page' },
})
export class Schedule {
  readonly enableEdit = input(false);

  protected readonly actions = inject(RosterActions);
  protected readonly scheduleService = inject(ScheduleService);
  protected readonly state = inject(StateProvider);
  readonly #exports = inject(FileExportProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #storeNames = inject(StoreIdToNamePipe);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #weekDays = this.#utilities.getWeekDays();
  /** Published anew whenever their `DaySchedules` have been rebuilt. */
  readonly #users = signal<User[]>([]);

  protected readonly isWorkedIn = isWorkedIn;
  protected readonly shiftText = shiftText;
  protected readonly templateTypes = [TemplateType.EmployeeSchedule];
  protected readonly belowButton = (['center', 'end'] as const).map((x): ConnectedPosition => ({
    originX: x,
    originY: 'bottom',
    overlayX: x,
    overlayY: 'top',
  }));
  protected readonly load = new LatestLoad({ showsEveryFailure: true });
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  /**
   * An unknown size counts as the smallest, and the comparison relies on ViewSize ascending from
   * XS to XL.
   */
  protected readonly isWide = computed(() => (this.state.currentViewSize ?? ViewSize.XS) >= ViewSize.XL);
  /**
   * Counts on from the week's start, so a start of Monday 2 March 2026 gives index 2 the name "Wed
   * 4 Mar" on a phone and "Wed 4 Mar, 2026" elsewhere.
   */
  protected readonly weekDayNames = computed(() => {
    const start = this.#utilities.getWeekStart(this.scheduleService.selectedDate());
    const format = this.isPhone() ? 'ddd D MMM' : 'ddd D MMM, YYYY';
    return this.#weekDays.map((_, index) => start.add(index, 'day').format(format));
  });

  protected readonly filters = signal<string[]>([]);
  protected readonly scheduledOnly = signal(false);
  protected readonly filteredStoreId = signal(
    this.state.currentStoreUser?.Role.canScheduleAllStores ? EVERY_STORE : (this.state.Store?.StoreId ?? ''),
  );
  /**
   * Without a signed-in store user the list is empty, whatever #users holds.
   */
  protected readonly filteredUsers = computed(() => {
    const { currentStoreUser: viewer, Store } = this.state;
    return usersFilter(viewer ? visibleTo(viewer, this.#users(), Store?.StoreUsers ?? []) : [], {
      filters: this.filters(),
      scheduledOnly: this.scheduledOnly(),
      filteredStoreId: this.filteredStoreId(),
    });
  });

  /**
   * Choosing another store drops the ticks, so nobody is mailed who was picked for a different
   * store.
   */
  readonly #ticked = linkedSignal({ source: this.filteredStoreId, computation: (): User[] => [] });
  /**
   * A ticked user whom the filters hide is not mailed, but stays ticked and is selected again once
   * the filters let him through.
   */
  protected readonly selectedUsers = computed(() =>
    this.filteredUsers().filter((user) => this.#ticked().includes(user)),
  );
  /**
   * Also true when nobody is selected; false for an empty list, as 0 < 0 does not hold.
   */
  protected readonly someComplete = computed(() => this.selectedUsers().length < this.filteredUsers().length);

  protected readonly pageSizeOptions = [10, 25, 50, 100, 200];
  protected readonly pageSize = signal(10);
  /**
   * Back to the first page when the number of users changes: page index 4 of 45 users, ten a page,
   * would lie past the end of 12.
   */
  protected readonly pageIndex = linkedSignal({ source: () => this.filteredUsers().length, computation: () => 0 });

  constructor() {
    this.showWeekOf(dayjs());
  }

  exportToCsv(): void {
    this.#export((rows) => this.#exports.exportDataToCsv(rows, EXPORT_NAME));
  }

  exportToExcel(): void {
    this.#export((rows) => this.#exports.exportDataToExcel(rows, EXPORT_NAME));
  }

  /** The table waits, so that no shift is shown, changed or mailed under the dates of another week. */
  protected showWeekOf(date: Dayjs): void {
    // The date is set before the load starts, because loadAllSchedules() is given none.
    this.scheduleService.selectedDate.set(date);
    this.load.status.set('loading');
    void this.getSchedules();
  }

  protected async getSchedules(): Promise<void> {
    const ranges = await this.load.run(this.scheduleService.loadAllSchedules());
    // Without a result the users published before stay as they are.
    if (!ranges) return;
    this.#log.log(['UserScheduleRanges:', ranges]);
    const users = this.state.Company?.Users ?? [];
    for (const user of users) user.updateScheduleRanges(this.#weekDays, ranges);
    // The users were changed in place, so only a new array makes the signal notify its readers.
    this.#users.set([...users]);
  }

  protected showEditSchedule(user: User, range: UserScheduleRange): void {
    // Loads again after a failure too, so that the table shows what is stored.
    this.scheduleService.openEditSchedule(range, user.DisplayName).subscribe((isStored) => {
      if (!isStored) this.#toasts.toastError('The schedule could not be changed.');
      void this.getSchedules();
    });
  }

  /**
   * Takes only the day from the given range; the rest comes from the factory and the user. Nothing
   * is stored until the dialog does so.
   */
  protected addNewSchedul(user: User, { DayOfWeek, DayName, DayShortName }: UserScheduleRange): void {
    const { CompanyId, UserId } = user;
    const fields = { DayOfWeek, DayName, DayShortName, CompanyId, UserId, IsWorking: false };
    this.showEditSchedule(user, Object.assign(this.#factory.createUserScheduleRange(), fields));
  }

  protected async removeWeeklySchedule(user: User): Promise<void> {
    if (await this.actions.removeWeeklySchedule(user, this.filteredStoreId())) await this.getSchedules();
  }

  protected async emailAll(template: EmailTemplate): Promise<void> {
    await this.actions.emailAll(this.selectedUsers(), template);
    // Reached only when the mailing has not thrown; otherwise the selection stays for another try.
    this.#ticked.set([]);
  }

  protected select(users: User[], isSelected: boolean): void {
    // Removes before it adds, so no user is ticked twice: with a and b ticked, selecting b and c
    // gives a, b, c, and deselecting them leaves a.
    this.#ticked.update((ticked) => [...ticked.filter((user) => !users.includes(user)), ...(isSelected ? users : [])]);
  }

  protected pageChanged({ pageSize, pageIndex }: PageEvent): void {
    this.pageSize.set(pageSize);
    this.pageIndex.set(pageIndex);
  }

  #export(write: (rows: string[][]) => void): void {
    // While a week is loading, the users still carry the shifts of the one before, which would be
    // written under the new dates.
    if (this.load.status() !== 'ready') return void this.#toasts.toastError('The roster has not been loaded.');
    // Writes all filtered users, not just the current page.
    write(prepareData(this.filteredUsers(), this.weekDayNames(), (id) => this.#storeNames.transform(id)));
  }
}
