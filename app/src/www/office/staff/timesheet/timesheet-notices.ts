/*
 * Mails a notice about a shift to the store's users whose role carries the matching right. The
 * kind of notice picks a template file, a subject and a right, and that right picks the recipients
 * from the store in the state. The template is then fetched, its tags are filled in, and one mail
 * per recipient goes out, all within a single subscription.
 */
import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import { isActive } from '@model/access/store-user';
import { ModelFactory } from '@model/model-factory';
import { fillTags } from '@model/tags/fill-tags';
import { settings } from '@www/environments/settings';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { catchError, EMPTY, merge, mergeMap } from 'rxjs';

/**
 * `as const` keeps each `right` a literal type, so that it can index a role. The keys are also the
 * kinds a caller may pass.
 */
const NOTICES = {
  'Manual entry': {
    file: 'timeSheetManualEntry.html',
    subject: 'Manual clock out time entry',
    right: 'notificationTimesheetManualEntry',
  },
  'Overnight work': {
    file: 'timeSheetOvernightWork.html',
    subject: 'Overnight shift logged',
    right: 'notificationTimesheetOvernightWork',
  },
} as const;

/** Tells the store's users whose role asks for it how the user at the counter closed a shift of another day. */
@Injectable({ providedIn: 'root' })
export class TimesheetNotices {
  readonly #emails = inject(EmailServiceProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);

  /** Nobody waits for the mails, and a failure is not shown. */
  sendNotifications(kind: keyof typeof NOTICES, time: Dayjs): void {
    const { file, subject, right } = NOTICES[kind];
    const { Store, currentStoreUser, appName } = this.#state;
    // Users without an email address are dropped as well. Without a store the list is empty, and
    // the template is not even fetched.
    const recipients = Store?.StoreUsers.filter(isActive).filter(({ User, Role }) => User.Email && Role?.[right]) ?? [];
    if (recipients.length === 0) return;

    // Filled in before the request, so the mail names the user who was at the counter when this
    // was called, even if another one takes over while the template loads.
    const tags = {
      Date: time.format('L'),
      Time: time.format('hh:mm A'),
      AppName: appName,
      UserDisplayName: currentStoreUser?.User.DisplayName,
    };
    const createTemplate = (text: string, recipient?: string) =>
      Object.assign(this.#factory.createEmail(), {
        Template: fillTags(text, tags),
        Subject: subject,
        Recipient: recipient,
        ReplyToEmail: settings.mailboxes.notifications,
        ReplyToName: `${appName} notifications`,
      });
    // The text is fetched once and used for every recipient. `catchError` stands after `mergeMap`
    // and so covers both the fetch and the mails; without it a failure would surface as an
    // unhandled error.
    this.#http
      .getHtml(`./assets/emails/${file}`)
      .pipe(
        mergeMap((text) =>
          merge(...recipients.map(({ User }) => this.#emails.emailUser(User, createTemplate(text, User.Email)))),
        ),
        catchError(() => EMPTY),
      )
      .subscribe();
  }
}
