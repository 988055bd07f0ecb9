import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { type MatSelect } from '@angular/material/select';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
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
  readonly #date = this.#data.currentDailyTimeLog.TimeLogs[0].LogDateTime.startOf('day');

  protected readonly editable = this.#data.editable;
  protected readonly currentDailyTimeLog = signal(this.#data.currentDailyTimeLog, { equal: () => false });
  protected readonly isBusy = signal(false);

  protected addNewTimeLog(): void {
    const { UserId } = this.currentDailyTimeLog();
    askForTime(this.#dialogs, { time: this.#date }).subscribe(
      (LogDateTime) => void this.#saveTimeLog(this.#writer.add({ UserId, LogType: true, LogDateTime })),
    );
  }

  protected changeTime(log: TimeLog): void {
    askForTime(this.#dialogs, { time: log.LogDateTime.startOf('minute') }).subscribe(
      (LogDateTime) => void this.change(log, { LogDateTime }),
    );
  }

  protected async changeType(log: TimeLog, field: MatSelect): Promise<void> {
    if (!(await this.change(log, { LogType: field.value as boolean }))) field.value = log.LogType;
  }

  protected change(log: TimeLog, changes: TimeLogFields): Promise<boolean> {
    return this.#saveTimeLog(this.#writer.change(log, changes));
  }

  protected async deleteTimeLog(log: TimeLog): Promise<void> {
    const reply = await this.#whileBusy(firstValueFrom(log.delete(log.TimeLogId ?? '')));
    if (reply) this.#replace(log);
    else this.#toasts.toastError('Error deleting time log. Please try again later.');
  }

  async #saveTimeLog(saving: Promise<TimeLog | null>): Promise<boolean> {
    const stored = await this.#whileBusy(saving);
    if (stored) this.#replace(stored, stored);
    return !!stored;
  }

  #replace({ TimeLogId }: TimeLog, ...replacement: TimeLog[]): void {
    const day = this.currentDailyTimeLog();
    day.TimeLogs = [...day.TimeLogs.filter((log) => log.TimeLogId !== TimeLogId), ...replacement];
    day.calculateTotals();
    this.currentDailyTimeLog.set(day);
  }

  #whileBusy<T>(work: Promise<T>): Promise<T> {
    this.isBusy.set(true);
    return work.finally(() => this.isBusy.set(false));
  }
}
