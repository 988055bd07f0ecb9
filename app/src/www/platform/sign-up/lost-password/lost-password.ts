/*
 * Takes a user name or e-mail address and asks the backend to mail a reset link. The request goes
 * out through Busy with `reportFailure` off, and resetPassword itself picks the message from the
 * kind of outcome, or sets `resetSent`.
 */
import { Component, inject, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { EntryCard } from '@shared/entry-card/entry-card';
import { KIT } from '@shared/kit';

/** Has a reset link mailed to a user. */
@Component({
  selector: 'lostPassword',
  imports: [EntryCard, KIT],
  templateUrl: './lost-password.html',
})
export class LostPassword {
  readonly #busy = inject(Busy);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly userNameOrEmail = signal('');
  protected readonly resetSent = signal(false);

  protected async resetPassword(): Promise<void> {
    if (this.state.IsBusy) return;
    const path = `jwt/SendResetPasswodEmail?${toQuery({ id: this.userNameOrEmail(), baseUrl: Utilities.getBaseUrl() })}`;
    const outcome = await this.#busy.during(
      this.#http.send({ method: 'GET', path, withAuth: false, checkToken: false, reportFailure: false }),
    );
    // This check has to come first: without a reply, the next one would end the method with no
    // message about the connection.
    if (outcome?.kind === 'notReached') return void this.#toasts.toastError(CHECK_CONNECTION);
    if (!outcome?.reply) return;
    // From here on there is a reply. Only `answered` counts as a sent mail; a reply of another
    // kind goes on to the log and the toast.
    if (outcome.kind === 'answered') return this.resetSent.set(true);
    this.#log.log('Error resetting your password');
    this.#toasts.toast('Error reseting your password. Please try again later.');
  }
}
