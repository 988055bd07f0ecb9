/*
 * Decides from a user's last time log whether to demand a clock-in or to remind of a forgotten
 * clock-out. The two exclude each other, as the first needs a last log that is a clock-out and the
 * second a clock-in, and the register must have the matching option turned on. A clock-in that is
 * refused or cannot be saved ends the user's turn through CounterExit, while the reminder can be
 * dismissed and the user stays.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { dayjs, type Dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import type { StoreUser } from '@model/access/store-user';
import { ModelFactory } from '@model/model-factory';
import { RecordWriter } from '@shared/records/record-writer';
import { CounterExit } from './counter-exit';

const TIMESHEET = 'tools/timesheet';

export interface LastTimeLog {
  /** True for a clock-in. */
  LogType: boolean;
  LogDateTime: string;
}

/** What a register may ask of a user who has just entered a PIN. */
@Injectable({ providedIn: 'root' })
export class TimeClockPrompts {
  readonly #dialogs = inject(DialogProvider);
  readonly #exit = inject(CounterExit);
  readonly #factory = inject(ModelFactory);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(RecordWriter);

  async prompt(user: StoreUser, { LogType: isClockedIn, LogDateTime }: LastTimeLog): Promise<void> {
    const register = this.#state.currentRegister;
    if (!isClockedIn && register?.EnforceClockIn) await this.#requireClockIn(user);

    // Compares calendar days, not hours: a clock-in at 23:50 is overdue at 00:10, while one at
    // 00:10 is not yet overdue at 23:50 of the same day.
    const isOverdue = isClockedIn && dayjs(LogDateTime).isBefore(dayjs(), 'day');
    if (isOverdue && register?.ClockoutReminder) await this.#remindToClockOut(dayjs(LogDateTime));
  }

  async #requireClockIn({ UserId }: StoreUser): Promise<void> {
    const text = 'You need to clock-in to continue your session. Would you like to clock-in now?';
    const agrees = await this.#dialogs.confirm({ title: 'Clock-in to continue', text, yes: 'Yes, clock-in now' });
    if (!agrees) return this.#exit.switchUser();

    // With its own id, a clock-in that is sent again is stored once.
    const log = Object.assign(this.#factory.createTimeLog(), {
      TimeLogId: newGuid(),
      UserId,
      LogType: true,
      Revision: 1,
    });
    const failed = 'Error saving time log. Please try again later.';
    // A failed save is treated like a refusal, so that nobody goes on at a register that enforces
    // the clock-in without a stored one.
    if (await this.#writer.save(log, { failed })) this.#toasts.toast('Successfully clocked-in');
    else await this.#exit.switchUser();
  }

  async #remindToClockOut(since: Dayjs): Promise<void> {
    // If today is the 10th, a clock-in on the 9th gets the wording about yesterday, which allows
    // for a shift past midnight; one on the 8th is named by its date.
    const [text, dismissal] = since.isSame(dayjs().subtract(1, 'day'), 'day')
      ? [
          `If you have been working since yesterday, click "I'm still working". To log out, go to "Timesheet"`,
          "I'm still working",
        ]
      : [`You did not log-out on ${since.format('L')}. Go to "Timesheet" and log out.`, 'I will log out later'];
    const hasForgotten = await this.#dialogs.confirm({
      title: 'You did not log out',
      text,
      yes: 'Oops! I forgot, go to "Timesheet"',
      no: dismissal,
    });
    if (hasForgotten) await this.#router.navigateByUrl(joinRoute(this.#state.appRoot, TIMESHEET));
  }
}
