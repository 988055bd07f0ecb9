/*
 * Clocks the current user in or out, in the direction that the last log leaves open;
 * updateFromLastTimeLog() therefore comes first. logClock() then looks for a newer log from
 * elsewhere, and hands a clock-in of an earlier day to #closeShift(), which records a night's work
 * or a forgotten time. The saves go through #saveTimeLog(), which moves #lastLog and the next id
 * on together. The page hears of a plain log through logged and of wider changes through
 * daysChanged.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { TimeLog } from '@model/staff/time-log';
import { askForTime } from '@shared/dates/m-time-picker/m-time-picker';
import type { LoadStatus } from '@shared/load-state/load-state';
import { firstValueFrom, Subject } from 'rxjs';
import { type TimeLogFields, TimeLogWriter } from './time-log-writer';
import { TimesheetNotices } from './timesheet-notices';
import { TimesheetService } from './timesheet-service';

/** A time before the clock-in that would make a longer shift is a mistake, and no night's work. */
const LONGEST_NIGHT_HOURS = 14;

/** The clock of the user at the counter, for one visit of the timesheet. */
@Injectable()
export class TimeClock {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #notices = inject(TimesheetNotices);
  readonly #timesheetService = inject(TimesheetService);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(TimeLogWriter);
  readonly #userId = inject(StateProvider).currentStoreUser?.UserId;
  readonly #lastLog = signal<TimeLog | null>(null);
  /** Kept until a save is confirmed: a try that seemed to fail may have been stored. */
  #nextLogId = newGuid();

  /** Nobody clocks before the latest log is known: a second clock-in would lose the hours since the first. */
  readonly status = signal<LoadStatus>('loading');
  /**
   * A LogType of true is a clock-in. Without a last log this is false, so the next log is a
   * clock-in.
   */
  readonly hasClockedIn = computed(() => !!this.#lastLog()?.LogType);
  /** The button has done its work for this visit. */
  readonly clocked = signal(false);
  readonly logged = new Subject<TimeLog>();
  /** More has changed than one log of today. */
  readonly daysChanged = new Subject<void>();

  async updateFromLastTimeLog(): Promise<void> {
    this.status.set('loading');
    const { kind, reply } = await firstValueFrom(this.#timesheetService.getLastTimeLog());
    this.#log.log(['Last time log:', reply]);
    // An answer without a log is no failure: the user has not clocked yet, and the status still
    // becomes ready.
    if (kind === 'answered' && reply) this.#lastLog.set(filled(this.#factory.createTimeLog(), reply));
    this.status.set(kind === 'answered' ? 'ready' : 'failed');
  }

  async logClock(): Promise<void> {
    if (await this.#hasClockedElsewhere()) return;
    const last = this.#lastLog();
    // Compares calendar days, so a clock-in from earlier today goes on to an ordinary clock-out.
    if (last?.LogType && last.LogDateTime.isBefore(dayjs(), 'day')) return this.#closeShift(last);

    const log = await this.#saveTimeLog();
    if (!log) return;
    this.clocked.set(true);
    this.logged.next(log);
  }

  /** The page may have stood open while the user clocked on another till, or at the question after the PIN. */
  async #hasClockedElsewhere(): Promise<boolean> {
    const outcome = await this.#busy.during(this.#timesheetService.getLastTimeLog({ retryOnFailure: false }));
    // A check that fails does not keep the user from clocking; the page's own last log then
    // decides.
    if (outcome?.kind !== 'answered' || !outcome.reply) return false;
    const latest = filled(this.#factory.createTimeLog(), outcome.reply);
    // The pending id can be the latest when a save was stored but its reply got lost. The save
    // then runs again under the same id, with nothing reported as clocked elsewhere.
    if ([this.#lastLog()?.TimeLogId, this.#nextLogId].includes(latest.TimeLogId)) return false;

    // Must be read before #lastLog changes, as hasClockedIn derives from it. If the page knows of
    // no clock-in and the latest log is one, the wish is already fulfilled; if the user clocked in
    // and out meanwhile, clocking goes on.
    const isDone = latest.LogType !== this.hasClockedIn();
    this.#lastLog.set(latest);
    this.#nextLogId = newGuid();
    this.daysChanged.next();
    if (isDone) this.#toasts.toast(`You have already clocked ${latest.LogType ? 'in' : 'out'}.`);
    return isDone;
  }

  async #closeShift(anotherDayLog: TimeLog): Promise<void> {
    const day = anotherDayLog.LogDateTime.format('L');
    const wasYesterday = anotherDayLog.LogDateTime.isSame(dayjs().subtract(1, 'day'), 'day');
    const hasForgotten = await firstValueFrom(
      wasYesterday
        ? this.#dialogs.showYesNo(
            'You did not clock-out yesterday',
            'You clocked in yesterday and did not clock-out. Would you like to clock-out now?',
            'Yes, clock me out',
            'I have been working since yesterday',
            'Cancel',
          )
        : this.#dialogs.showYesNo(
            `You did not clock-out on ${day}`,
            `You clocked in on ${day} but did not clock-out. Would you like to clock-out now?`,
            'Yes, set clock out time',
            'Cancel',
          ),
    );
    // Only an explicit false to yesterday's question means a night's work. For older days anything
    // but yes stores nothing.
    if (hasForgotten) await this.#setAnotherDayClockoutTime(anotherDayLog);
    else if (wasYesterday && hasForgotten === false) await this.#clockOutOvernight(anotherDayLog);
  }

  async #clockOutOvernight({ LogDateTime }: TimeLog): Promise<void> {
    if (!(await this.#saveTimeLog({ AnotherDayLoggedInDateTime: LogDateTime.toISOString() }))) return;
    this.clocked.set(true);
    this.daysChanged.next();
    this.#notices.sendNotifications('Overnight work', dayjs());
  }

  async #setAnotherDayClockoutTime({ LogDateTime: clockedIn, StoreId }: TimeLog): Promise<void> {
    // A clock-in at 10:00 plus 14 hours reaches the next day, so the picker starts at hour 0; one
    // at 9:00 ends at 23:00 at the latest, so it starts at 9.
    const mayEndNextDay = !clockedIn.add(LONGEST_NIGHT_HOURS, 'hour').isSame(clockedIn, 'day');
    const start = mayEndNextDay ? 0 : clockedIn.hour();
    const question = { title: 'What time did you clock out?', time: clockedIn, start };
    const time = await firstValueFrom(askForTime(this.#dialogs, question), { defaultValue: null });
    if (!time) return;
    // A time not after the clock-in belongs to the next day: in at 22:00 and out at 6:00 makes
    // eight hours.
    const isOnNextDay = !time.isAfter(clockedIn);
    const LogDateTime = isOnNextDay ? time.add(1, 'day') : time;
    if (isOnNextDay && !(await this.#hasWorkedUntil(LogDateTime, clockedIn))) return;

    // Spreading false adds no field, so a shift within one day is sent without the earlier
    // clock-in.
    const overnight = isOnNextDay && { AnotherDayLoggedInDateTime: clockedIn.toISOString() };
    // Uses the store of the clock-in, so both ends of the shift belong together.
    const log = await this.#saveTimeLog({ LogDateTime, StoreId, ...overnight });
    if (!log) return;
    this.daysChanged.next();
    this.#notices.sendNotifications('Manual entry', log.LogDateTime);
    const offer = { title: 'Clock-in?', text: 'Would you like to clock-in now?', yes: 'Yes, clock me in' };
    // The last log is a clock-out by now, so this call clocks in and does not come back to the
    // forgotten shift.
    if (await this.#dialogs.confirm(offer)) await this.logClock();
  }

  async #hasWorkedUntil(nextDay: Dayjs, clockedIn: Dayjs): Promise<boolean> {
    const since = `your clock-in at ${clockedIn.format('hh:mm A')}`;
    // The difference keeps its fractions: from 17:00 to 7:00 is exactly 14 hours and passes, 7:01
    // does not. The same time as the clock-in would make 24 hours and is refused.
    if (nextDay.isAfter(dayjs()) || nextDay.diff(clockedIn, 'hour', true) > LONGEST_NIGHT_HOURS) {
      this.#toasts.toastError(`The clock-out time must be after ${since}.`);
      return false;
    }
    const text = `${nextDay.format('hh:mm A')} is before ${since}. Did you work until then on ${nextDay.format('L')}?`;
    return this.#dialogs.confirm({ title: 'Clock-out on the next day?', text, yes: 'Yes, I worked overnight' });
  }

  async #saveTimeLog(fields?: TimeLogFields): Promise<TimeLog | null> {
    // Taken before the save, because the stored log turns hasClockedIn round.
    const LogType = !this.hasClockedIn();
    const log = await this.#busy.during(
      this.#writer.add(
        { TimeLogId: this.#nextLogId, UserId: this.#userId, LogType, ...fields },
        `Error trying to clock-${LogType ? 'in' : 'out'}. Please try again later.`,
      ),
    );
    // After a failure both the id and the last log stay, so the next try repeats the same log in
    // the same direction.
    if (log) {
      this.#nextLogId = newGuid();
      this.#lastLog.set(log);
    }
    return log;
  }
}
