/*
 * Holds what the support forms share: the sender's known details, the call and its state. A
 * subclass builds its message on presetSender and passes it to send, which adds the ids, posts it
 * and either marks the form as sent or shows an error.
 */
import { Directive, inject, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { HelpScreen } from '../help-screen';

/** Who writes, and how to answer. */
export interface Sender {
  Company?: string;
  Contact?: string;
  ReplyEmail?: string;
  Phone?: string;
}

const NOT_LOGGED_IN = { StoreId: 'Not logged-in', CompanyId: 'Not logged-in', UserId: 'Not logged-in' };

/** A form that sends one message to the vendor, with or without a session. */
@Directive()
export abstract class SupportForm extends HelpScreen {
  protected readonly isSent = signal(false);
  protected readonly isSending = signal(false);

  readonly #busy = inject(Busy);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);

  protected presetSender(): Sender {
    const user = this.state.currentStoreUser?.User;
    return { Company: this.state.Company?.Name, Contact: user?.DisplayName, ReplyEmail: user?.Email };
  }

  /** Unless the message is taken, the form stays with what was typed. */
  protected async send(path: string, message: Sender): Promise<void> {
    // The first flag stops a second click while the call runs, the other a second copy after it
    // was taken.
    if (this.isSending() || this.isSent()) return;
    const { Store, currentStoreUser } = this.state;
    const ids = Store
      ? { StoreId: Store.StoreId, CompanyId: Store.CompanyId, UserId: currentStoreUser?.UserId }
      : NOT_LOGGED_IN;

    this.isSending.set(true);
    // The ids are spread last, so they win over fields of the same name in the message.
    const body = { ...message, ...ids };
    // Failure reports are turned off for this call, as the toasts below tell the sender what
    // happened.
    const call = { method: 'POST', path, body, checkToken: false, reportFailure: false } as const;
    const outcome = await this.#busy.during(this.#http.send(call));
    this.isSending.set(false);
    // Only an answered call counts as taken. One that did not reach the back-end asks for a check
    // of the connection; anything else, a missing outcome included, gets the general text.
    if (outcome?.kind === 'answered') this.isSent.set(true);
    else if (outcome?.kind === 'notReached') this.#toasts.toastError(CHECK_CONNECTION);
    else this.#toasts.toastError('Your message has not been sent. Please check it and try again.');
  }
}
