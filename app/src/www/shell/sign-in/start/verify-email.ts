/*
 * Sends a code to the given address on the first render and again on request. The back-end answers
 * each mail with an id, which is kept and handed back together with the typed code to create the
 * account. Success is recorded as a milestone and leads on to the address for the new id; a
 * failure shows a toast and leaves the form as it is.
 */
import { afterNextRender, Component, inject, input, output, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { KIT } from '@shared/kit';
import { LogInFlow } from '@shared/sign-in/log-in-flow';
import { Milestones } from '@www/integrations/analytics/milestones';
import { firstValueFrom } from 'rxjs';

/** Mails a code to a new store owner, and creates the account when it comes back. */
@Component({
  selector: 'verify-email',
  imports: [KIT],
  templateUrl: './verify-email.html',
})
export class VerifyEmail {
  readonly email = input.required<string>();
  readonly abandoned = output();

  readonly #auth = inject(AuthProvider);
  readonly #milestones = inject(Milestones);
  readonly #router = inject(Router);
  readonly #toasts = inject(ToastProvider);
  protected readonly flow = inject(LogInFlow);

  protected readonly verificationCode = signal('');
  /** Names the sign-up that the last code belongs to. */
  protected readonly urlId = signal('');

  constructor() {
    // A required input cannot be read in the constructor yet, so the first mail waits for the
    // render.
    afterNextRender(() => void this.sendVerificationCode());
  }

  protected sendVerificationCode(): Promise<void> {
    return this.flow.step(async () => {
      const reply = await firstValueFrom(this.#auth.sendVerificationEmail<{ urlId?: string }>(this.email()));
      // A failed repeat keeps the id of the mail before, so the code from that mail still goes
      // with its own id.
      if (reply?.urlId) this.urlId.set(reply.urlId);
      else this.#toasts.toastError('The code could not be sent. Please try again.');
    });
  }

  protected createUser(): Promise<void> {
    return this.flow.step(async () => {
      const reply = await firstValueFrom(this.#auth.createUser(this.urlId(), this.verificationCode().trim(), ''));
      // A reply counts as success when it has an id and no error. The back-end's own error text
      // goes before the general one, which also covers an empty reply.
      if (reply?.error || !reply?.urlId) {
        this.#toasts.toastError(reply?.error ?? 'Incorrect code. Please try again.');
        return;
      }
      this.#milestones.record('Email verified');
      await this.#router.navigate(['/url', reply.urlId]);
    });
  }
}
