/*
 * Sets a new password for the user named in a mailed link. The constructor copies the two ids out
 * of the route and then asks PlainAddress for an address without them; resetPassword later sends
 * them along with the password. `passwordChanged` turns true only when the reply carries a
 * message.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { joinIdentityErrors } from '@core/access/identity-errors';
import { PASSWORD_RULE_TEXT } from '@core/access/password-rule';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { CHECK_CONNECTION, replyOrError } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { NewPassword } from '@shared/directives/new-password';
import { EntryCard } from '@shared/entry-card/entry-card';
import { KIT } from '@shared/kit';
import { PlainAddress } from '../plain-address';

/** Where a mailed reset link leads. */
@Component({
  selector: 'resetpassword',
  imports: [EntryCard, KIT, NewPassword],
  templateUrl: './reset-password.html',
})
export class ResetPassword {
  readonly #busy = inject(Busy);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly PASSWORD_RULE_TEXT = PASSWORD_RULE_TEXT;
  protected readonly password = signal('');
  protected readonly passwordRepeat = signal('');
  protected readonly passwordChanged = signal(false);
  /**
   * Field initialisers run from top to bottom, so `state` has to stay above this line.
   */
  protected readonly loginLink = `${this.state.appRoot}start`;
  /**
   * Both are null until the route gives its parameters. The page keeps its own copy, as the
   * address may no longer show them.
   */
  #urlId: string | null = null;
  #userId: string | null = null;

  constructor() {
    const plainAddress = inject(PlainAddress);
    // takeUntilDestroyed() without an argument needs an injection context, so this has to run in
    // the constructor. It ends the subscription together with the component.
    inject(ActivatedRoute)
      .paramMap.pipe(takeUntilDestroyed())
      .subscribe((parameters) => {
        this.#urlId = parameters.get('url');
        this.#userId = parameters.get('userid');
        plainAddress.show('/lostpassword/resetpassword');
      });
  }

  protected async resetPassword(): Promise<void> {
    if (this.state.IsBusy) return;
    // Read once, so the value compared here is also the one sent.
    const newPassword = this.password();
    if (newPassword !== this.passwordRepeat())
      return void this.#toasts.toastError('Password and password repeat do not match');

    const path = `jwt/ResetPasswordExt?${toQuery({ userId: this.#userId, newPassword, urlId: this.#urlId })}`;
    const flags = { checkToken: false, logRequest: false, reportFailure: false };
    const outcome = await this.#busy.during(this.#http.send<{ message?: string }>({ method: 'GET', path, ...flags }));
    if (outcome?.kind === 'notReached') return void this.#toasts.toastError(CHECK_CONNECTION);
    const reply = outcome && replyOrError(outcome);
    if (!reply) return;
    // A reply without `message` is a failure. Its text is `error` when there is one, else the
    // reply is read as a list of identity errors.
    if (!reply.message) return void this.#toasts.toastError(reply.error ?? joinIdentityErrors(reply));
    this.passwordChanged.set(true);
    this.#toasts.toast('Password changed successfully');
  }
}
