/*
 * Lists one user's time logs by day, with the totals of worked and break minutes. As a page it
 * asks the clock for the last log and loads the days itself; as a report it loads nothing at the
 * start and shows what was put into pastLogs. A single new log is regrouped with those already
 * held, while the clock's daysChanged leads to a full load.
 */
import { Component, computed, inject, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { DailyTimeLog } from '@model/staff/daily-time-log';
import type { TimeLog } from '@model/staff/time-log';
import { sumOf } from '@model/transaction/line-amounts';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { TimeClock } from './time-clock';
import { TimeLogDetail } from './time-log-detail';
import { TimeLogWriter } from './time-log-writer';
import { TimesheetService } from './timesheet-service';

/** One user's days: as a page with the clock, or, opened by the reports as a dialog, to be corrected. */
@Component({
  selector: 'employee-timesheet',
  imports: [KIT, StoreIdToNamePipe, UserIdToDisplayNamePipe],
  providers: [TimeClock],
  templateUrl: './employee-timesheet.html',
  styleUrl: './employee-timesheet.scss',
  host: { class: 'page' },
})
export class EmployeeTimesheet implements OnInit {
  /**
   * Provided by this component, so each visit gets a fresh clock that ends with it.
   */
  protected readonly clock = inject(TimeClock);
  /**
   * Null when shown as a page.
   */
  protected readonly dialog = inject(MatDialogRef, { optional: true });
  protected readonly state = inject(StateProvider);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #timesheetService = inject(TimesheetService);
  readonly #writer = inject(TimeLogWriter);

  readonly currentUserId = signal(this.state.currentStoreUser?.UserId ?? '');
  /**
   * Has to be set before ngOnInit() runs, which reads it once to choose between loading and
   * showing given logs.
   */
  readonly isReport = signal(false);
  readonly pastLogs = signal<DailyTimeLog[]>([]);

  protected readonly load = new LatestLoad({ showsEveryFailure: true });
  /**
   * Covers eight calendar days: on 10 March from the start of the 3rd to the end of the 10th.
   */
  protected readonly fromDate = signal(dayjs().subtract(1, 'week').startOf('day'));
  protected readonly toDate = signal(dayjs().endOf('day'));
  protected readonly newTimeLogDateTime = signal(dayjs().startOf('day'));
  protected readonly editable = computed(() => this.isReport() && !!this.state.currentStoreUser?.Role.canEditTimesheet);
  protected readonly totalWorkMinutes = computed(() => sumOf(this.pastLogs(), (day) => day.TotalWorkMinutes));
  protected readonly totalBreakMinutes = computed(() => sumOf(this.pastLogs(), (day) => day.TotalBreakMinutes));

  constructor() {
    // Subscribed in the constructor, since takeUntilDestroyed() without an argument needs the
    // injection context.
    this.clock.logged.pipe(takeUntilDestroyed()).subscribe((log) => this.#regroup(log));
    this.clock.daysChanged.pipe(takeUntilDestroyed()).subscribe(() => void this.refresh());
  }

  ngOnInit(): void {
    if (this.isReport()) return this.load.status.set('ready');
    void this.clock.updateFromLastTimeLog();
    void this.refresh();
  }

  protected async refresh(): Promise<void> {
    const storeIds = this.state.userStoreList?.map(({ StoreId }) => StoreId) ?? [];
    const days = await this.load.run(
      this.#timesheetService.getDailyTimeLogs(this.fromDate(), this.toDate(), this.currentUserId(), storeIds),
    );
    // A load without a result leaves the days on show.
    if (days) this.pastLogs.set(days);
  }

  protected async addNewTimeLog(LogDateTime: Dayjs): Promise<void> {
    // A manual entry starts as a clock-in; its type can be changed in the detail dialog.
    const log = await this.#busy.during(this.#writer.add({ UserId: this.currentUserId(), LogType: true, LogDateTime }));
    // Keeps the entered time when nothing was stored, so it can be tried again.
    if (!log) return;
    this.#regroup(log);
    this.newTimeLogDateTime.set(dayjs().startOf('day'));
  }

  protected showDetail(currentDailyTimeLog: DailyTimeLog): void {
    const data = { currentDailyTimeLog, editable: this.editable() };
    // The dialog changes the day's logs in place. They are regrouped on closing, because a new
    // time may put a log on another day.
    this.#dialogs
      .openFullScreenNarrow(TimeLogDetail, { data })
      .afterClosed()
      .subscribe(() => this.#regroup());
  }

  #regroup(...added: TimeLog[]): void {
    const logs = this.pastLogs().flatMap((day) => day.TimeLogs);
    this.pastLogs.set(this.#timesheetService.groupByDay([...logs, ...added]));
  }
}
