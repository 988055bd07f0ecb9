/*
 * Removes or emails the weekly schedules of users and reports the outcome in a toast. Jobs that
 * consist of several requests are joined into one stream, whose falsy replies are counted as
 * failures while the app is busy. Deletes run one after another, mails a few at a time. The count
 * then decides between a success message and one that says how many failed.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { escapeHtml } from '@core/utilities/escape-html';
import type { User } from '@model/company/user';
import type { UserScheduleRange } from '@model/staff/user-schedule-range';
import type { EmailTemplate } from '@model/templates/email-template';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { concat, count, firstValueFrom, merge, type Observable } from 'rxjs';
import { ScheduleService } from './schedule-service';
import { repeatsAfter } from './shifts';
import { isWorkedIn } from './users-filter';

const MAILS_AT_ONCE = 5;

/** What the roster does with a user's whole week. */
@Injectable()
export class RosterActions {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #emails = inject(EmailServiceProvider);
  readonly #scheduleService = inject(ScheduleService);
  readonly #toasts = inject(ToastProvider);

  /** Whether anything was sent to the back-end. */
  async removeWeeklySchedule(user: User, filteredStoreId: string): Promise<boolean> {
    const ranges = user.DaySchedules.filter((day) => isWorkedIn(day, filteredStoreId));
    if (ranges.length === 0) {
      this.#toasts.toastError('No shifts found');
      return false;
    }
    // Nothing has been sent up to here, so backing out can still return false.
    const thisWeekOnly = await this.#confirmRemoval(user, ranges);
    if (thisWeekOnly === undefined) return false;

    // The ranges go from last to first. Passing `thisWeekOnly` keeps `deleteSchedule` from asking
    // again about each repeating range. Its request is made only on subscription, so `concat`
    // starts a delete once the one before has completed.
    const deletes = ranges
      .toReversed()
      .map((range) => this.#scheduleService.deleteSchedule(range, user.DisplayName, thisWeekOnly));
    const failed = await this.#failuresOf(concat(...deletes));
    if (failed) this.#toasts.toastError(`${failed} of ${ranges.length} schedules could not be deleted.`);
    else this.#toasts.toast('All schedules deleted.');
    return true;
  }

  async email(user: User, template: EmailTemplate): Promise<void> {
    // A truthy result is the sent mail, whose own recipient is named in the toast. That may differ
    // from the user's address, as the template can carry a recipient.
    const mail = await this.#busy.during(this.#mailTo(user, template));
    if (mail) this.#toasts.toast(`Email sent to ${mail.Recipient}`);
    // Without a recipient or a text, the e-mail service has said why.
    else if (template.Template && (template.Recipient || user.Email)) this.#toasts.toastError('Error sending email');
  }

  async emailAll(users: readonly User[], template: EmailTemplate): Promise<void> {
    // The trailing number is the limit that `merge` puts on concurrency: with 12 users, five mails
    // are under way and the sixth starts when one of them completes.
    const failed = await this.#failuresOf(merge(...users.map((user) => this.#mailTo(user, template)), MAILS_AT_ONCE));
    if (failed) this.#toasts.toastError(`${failed} of ${users.length} schedules could not be emailed.`);
    else this.#toasts.toast('All schedules emailed');
  }

  /** True for this week only, false for the upcoming weeks too; nothing when the user backs out. */
  async #confirmRemoval({ DisplayName }: User, ranges: UserScheduleRange[]): Promise<boolean | undefined> {
    // Escaped once for both questions, because a display name may contain characters that mean
    // something in HTML.
    const name = escapeHtml(DisplayName);
    const isSure = await this.#dialogs.confirm({
      title: 'Remove weekly schedule',
      text: `Are you sure you want to remove this week's schedule for ${name}?`,
      yes: 'Yes, remove this week',
    });
    if (!isSure) return undefined;
    // When no range goes on after its day in the selected week, there are no later shifts to ask
    // about, so the answer is this week only.
    if (!ranges.some((range) => repeatsAfter(range, this.#scheduleService.dayOf(range)))) return true;
    return firstValueFrom(
      this.#dialogs.showYesNo(
        'Weekly repeating shift',
        `This week has some shifts that repeat on the following week(s). Deleting upcoming shifts will overwrite ${name}'s future schedule.`,
        "Delete this week's shifts only",
        'Delete all upcoming shifts',
        'Close',
      ),
    );
  }

  #mailTo(user: User, template: EmailTemplate) {
    // The week is read when the mail is prepared. `emailAll` prepares its whole list in one go, so
    // the mails of a batch share the same week.
    return this.#emails.emailSchedulesToUser(user, template, { week: this.#scheduleService.selectedDate() });
  }

  /**
   * Replies of true, false and undefined give 2. `count` emits once the stream completes, even for
   * an empty one, so `firstValueFrom` gets a value. A stream that errors rejects the promise
   * instead of adding to the count.
   */
  #failuresOf(replies: Observable<unknown>): Promise<number> {
    return this.#busy.during(firstValueFrom(replies.pipe(count((reply) => !reply))));
  }
}
