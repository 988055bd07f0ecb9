/*
 * Registers a user by e-mail address and then confirms the code that was mailed. The address is
 * typed in or comes from the `email` query parameter, in which case it is sent without a click. A
 * successful registration stores the user's `#urlId` and switches to the code. A confirmed code
 * leads on to the `/url` route with that id.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { type IdentityError, joinIdentityErrors } from '@core/access/identity-errors';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { LogProvider } from '@core/log/log-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { EntryCard } from '@shared/entry-card/entry-card';
import { KIT } from '@shared/kit';
import { Milestones } from '@www/integrations/analytics/milestones';
import { debounceTime, filter, map, tap } from 'rxjs';
import { SignupService } from '../signup-service';

/**
 * Query parameters that change again within this time lead to one request, for the last address.
 */
const AUTOMATIC_SEND_DELAY_MS = 200;

/** Asks for an e-mail address, and then for the code that was mailed to it. */
@Component({
  selector: 'sign-up',
  imports: [EntryCard, KIT],
  templateUrl: './sign-up.html',
})
export class SignUp {
  readonly #auth = inject(AuthProvider);
  readonly #busy = inject(Busy);
  readonly #log = inject(LogProvider);
  readonly #milestones = inject(Milestones);
  readonly #router = inject(Router);
  readonly #signupService = inject(SignupService);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly email = signal('');
  protected readonly activationCode = signal('');
  protected readonly successfullyRegistered = signal(false);
  /**
   * Reads `state`, so it must stay below that field: fields are set in the order in which they are
   * written.
   */
  protected readonly loginLink = `${this.state.appRoot}start`;
  /**
   * Filled by `registerEmail` and needed by `confirmCode`, so the two have to run in that order.
   */
  #urlId = '';

  /**
   * `inject` and the argument-less `takeUntilDestroyed` work only while the component is being
   * constructed. A parameter given twice arrives as an array, counts as empty and is filtered out.
   * The check uses a lower-case copy, but the field receives the address as it was written.
   */
  constructor() {
    inject(ActivatedRoute)
      .queryParams.pipe(
        tap((parameters) => {
          this.#log.log(['Params: ', parameters]);
        }),
        map(({ email }) => (typeof email === 'string' ? email : '')),
        filter((email) => Utilities.emailOnlyRegx.test(email.toLowerCase())),
        tap((email) => this.email.set(email)),
        debounceTime(AUTOMATIC_SEND_DELAY_MS),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.registerEmail());
  }

  protected async registerEmail(): Promise<void> {
    if (this.state.IsBusy) return;
    // Read from the field, so an automatic send takes whatever stands there once the delay is
    // over.
    const email = this.email();
    if (!email) return void this.#toasts.toastError('Email is empty');
    const reply = await this.#busy.during(this.#signupService.createUser(this.#auth.visitorNamed(email)));
    this.#log.log(['User create result: ', reply]);
    if (!reply) return void this.#toasts.toastError(CHECK_CONNECTION);
    if (reply.error) return void this.#toasts.toast(reply.error);

    // A `message` marks success. A reply with neither `error` nor `message` is treated as a set of
    // identity errors below.
    if (reply.message) {
      this.#urlId = reply.urlId ?? '';
      // A code typed for an earlier registration does not belong to the new id.
      this.activationCode.set('');
      this.successfullyRegistered.set(true);
      this.#milestones.record('Company setup completed');
      return;
    }
    this.#log.log(['Error creating user', reply]);
    const describe = ({ Code, Description }: IdentityError) =>
      Code === 'DuplicateUserName' ? `Email address "${email}" is already registered.` : Description;
    this.#toasts.toastError(joinIdentityErrors(reply, { describe }));
  }

  protected async confirmCode(): Promise<void> {
    if (this.state.IsBusy) return;
    // Gives the text of a problem, or nothing when the code was right. After a problem the page
    // stays, so another code can be tried.
    const problem = await this.#busy.during(this.#signupService.confirmCode(this.#urlId, this.activationCode()));
    if (problem) this.#toasts.toastError(problem);
    else await this.#router.navigate(['/url', this.#urlId]);
  }
}
