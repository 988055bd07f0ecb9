import { inject, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { DeliveryStatus } from '@model/messaging/queued-message';
import { firstValueFrom } from 'rxjs';
import { explainStatus } from '../messages/delivery-status';

interface HealthReply {
  Suppressed: boolean;
  Status: DeliveryStatus;
  Detail?: string | null;
}

/** Whether the mail provider has stopped delivering to the address on the card. */
export class EmailHealth {
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);

  readonly problem = signal<HealthReply | undefined>(undefined);
  #lastChecked = '';

  async checkEmailHealth(email: string | undefined): Promise<void> {
    if (!email || email === this.#lastChecked) return;
    this.#lastChecked = email;
    this.problem.set(undefined);
    const path = `QueuedEmails/EmailHealth?${toQuery({ email })}`;
    const call = this.#http.send<HealthReply>({ method: 'GET', path, retryOnFailure: false, logRequest: false });
    const { reply } = await firstValueFrom(call);
    if (reply?.Suppressed && email === this.#lastChecked) this.problem.set(reply);
  }

  async unblockEmail(): Promise<void> {
    const [problem, email] = [this.problem(), this.#lastChecked];
    if (!problem) return;
    const question = `${explainStatus(problem.Status, problem.Detail)}<br/><br/>Unblock ${escapeHtml(email)} so delivery is attempted again?`;
    if (!(await firstValueFrom(this.#dialogs.showYesNo('Email delivery problem', question, 'Unblock', 'Cancel'))))
      return;

    const { kind, reply } = await firstValueFrom(
      this.#http.send({ method: 'POST', path: 'QueuedEmails/Unblock', body: email }),
    );
    if (kind !== 'answered' || !reply) {
      this.#toasts.toastError(`Could not unblock ${email}.`);
      return;
    }
    this.#toasts.toast(`${email} unblocked — future emails will be delivered again.`);
    if (email === this.#lastChecked) this.problem.set(undefined);
  }
}
