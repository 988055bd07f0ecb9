/*
 * Shows the logs of one day and, if the opener allows it, lets them be added, changed and deleted.
 * The actions run under isBusy, and only a confirmed one reaches #replace(), which exchanges the
 * log by its id and calculates the totals again. The day is the opener's own object, changed in
 * place, so the dialog returns nothing.
 */
import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { type MatSelect } from '@angular/material/select';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { momentIn } from '@core/state/store-times';
import type { Dayjs } from '@core/utilities/dates';
import type { DailyTimeLog } from '@model/staff/daily-time-log';
import type { TimeLog } from '@model/staff/time-log';
import { askForTime } from '@shared/dates/m-time-picker/m-time-picker';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { firstValueFrom } from 'rxjs';
import { type TimeLogFields, TimeLogWriter } from './time-log-writer';

/** One day's clock-ins and clock-outs. It changes the opener's day, and only by what the back-end has stored. */
@Component({
  selector: 'timeLogDetail',
  imports: [KIT, StoreIdToNamePipe],
  templateUrl: './time-log-detail.html',
  styles: `
    time {
      font-variant-numeric: tabular-nums;
      white-space: nowrap;
    }
    .editable {
      gap: var(--space-1);
      padding-block-start: var(--space-4);

      time {
        margin-inline-end: var(--space-2);
      }
    }
  `,
})
export class TimeLogDetail {
  protected readonly dialog = inject(MatDialogRef);
  protected readonly state = inject(StateProvider);
  readonly #data = inject<{ currentDailyTimeLog: DailyTimeLog; editable: boolean }>(MAT_DIALOG_DATA);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(TimeLogWriter);
  /**
   * Gives new logs their store and date, even after it has been deleted itself. Adding therefore
   * needs a day that opened with at least one log.
   */
  readonly #first = this.#data.currentDailyTimeLog.TimeLogs[0];

  protected readonly editable = this.#data.editable;
  /**
   * The same object is set again after each change; the default comparison by identity would see
   * no difference and leave the view as it was.
   */
  protected readonly currentDailyTimeLog = signal(this.#data.currentDailyTimeLog, { equal: () => false });
  protected readonly isBusy = signal(false);

  protected addNewTimeLog(): void {
    const { UserId } = this.currentDailyTimeLog();
    const { StoreId, StoreTime } = this.#first;
    // The picker starts at midnight of the day on the store's clock, so the chosen time stays on
    // this date.
    askForTime(this.#dialogs, { time: StoreTime.startOf('day') }).subscribe((time) => {
      const log = { UserId, LogType: true, ...this.#placed(time, StoreId) };
      void this.#saveTimeLog(this.#writer.add(log));
    });
  }

  protected changeTime(log: TimeLog): void {
    // Starts from the store's time without its seconds, as #placed() reads the answer on that
    // store's clock.
    askForTime(this.#dialogs, { time: log.StoreTime.startOf('minute') }).subscribe(
      (time) => void this.#change(log, this.#placed(time, log.StoreId)),
    );
  }

  protected changeStore(log: TimeLog, storeId: string): void {
    // Keeps the clock reading, not the moment: 9:00 stays 9:00 in the other store, which is
    // another moment if its time zone differs.
    void this.#change(log, this.#placed(log.StoreTime, storeId));
  }

  protected async changeType(log: TimeLog, field: MatSelect): Promise<void> {
    // The select already shows the new value, so it is put back by hand when nothing was stored.
    if (!(await this.#change(log, { LogType: field.value as boolean }))) field.value = log.LogType;
  }

  protected async deleteTimeLog(log: TimeLog): Promise<void> {
    const reply = await this.#whileBusy(firstValueFrom(log.delete(log.TimeLogId ?? '')));
    // Without a replacement the log is just taken out.
    if (reply) this.#replace(log);
    else this.#toasts.toastError('Error deleting time log. Please try again later.');
  }

  /** The time is what that store's clock shows. */
  #placed(time: Dayjs, StoreId: string | undefined): TimeLogFields {
    return { StoreId, LogDateTime: momentIn(this.state, StoreId, time) };
  }

  #change(log: TimeLog, changes: TimeLogFields): Promise<boolean> {
    return this.#saveTimeLog(this.#writer.change(log, changes));
  }

  async #saveTimeLog(saving: Promise<TimeLog | null>): Promise<boolean> {
    const stored = await this.#whileBusy(saving);
    // The first argument names the id to remove, the second is what comes in. A new log removes
    // nothing and is only appended.
    if (stored) this.#replace(stored, stored);
    return !!stored;
  }

  #replace({ TimeLogId }: TimeLog, ...replacement: TimeLog[]): void {
    const day = this.currentDailyTimeLog();
    day.TimeLogs = [...day.TimeLogs.filter((log) => log.TimeLogId !== TimeLogId), ...replacement];
    // The totals follow from the logs, so this has to come after the exchange and before the view
    // is told.
    day.calculateTotals();
    this.currentDailyTimeLog.set(day);
  }

  #whileBusy<T>(work: Promise<T>): Promise<T> {
    this.isBusy.set(true);
    // Runs on a rejection too, so a failed request does not leave the dialog busy.
    return work.finally(() => this.isBusy.set(false));
  }
}
