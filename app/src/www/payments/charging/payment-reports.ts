/*
 * Logs what went wrong with a card payment and mails it: a missing answer, an unforeseen error or
 * an unreadable receipt. The methods return nothing and wait for nothing, so the payment goes on
 * without knowing whether a mail went out.
 */
import { inject, Injectable } from '@angular/core';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { errorMessage } from '@core/utilities/error-message';
import { stringify } from '@core/utilities/json';
import { settings } from '@www/environments/settings';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';

/** The error reports that are mailed about card payments. */
@Injectable({ providedIn: 'root' })
export class PaymentReports {
  readonly #email = inject(EmailServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #logQueueProvider = inject(ErrorQueueProvider);
  readonly #state = inject(StateProvider);

  unanswered(): void {
    this.#log.log(`Error processing the payment. The payment result is null. Software version: ${this.#state.version}`);
    this.#email.sendLog(stringify(this.#logQueueProvider.Logs) || 'stringify crashed upon converting the error log');
    // Emptied only after its text was handed to the mail, so that the next report does not repeat
    // these entries.
    this.#logQueueProvider.Logs = [];
  }

  unexpected(error: unknown, reference: string): void {
    this.#log.handleError(error);
    this.#email.sendLog(
      `Error happend when processing payment but not catched before. TransactionId: ${reference}`,
      settings.mailboxes.developers,
    );
  }

  unreadableReceipt(error: unknown): void {
    this.#log.handleError(error);
    // The error's own text goes out first, without a named mailbox; the developers get a second
    // mail that only says where it happened.
    this.#email.sendLog(errorMessage(error));
    this.#email.sendLog('Error when using setReceipt', settings.mailboxes.developers);
  }
}
