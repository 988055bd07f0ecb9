/*
 * Looks for suppressed addresses among those on a contact's card and lets the user unblock them.
 * checkEmailHealth splits the card's text into addresses, and #check asks about them one by one
 * until it finds a problem. unblockEmail confirms, unblocks that address and goes on with the ones
 * not yet asked about.
 */
import { inject, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { mailAddresses } from '@core/utilities/mail-addresses';
import type { DeliveryStatus } from '@model/messaging/queued-message';
import { firstValueFrom } from 'rxjs';
import { explainStatus } from '../messages/delivery-status';

interface HealthReply {
  Suppressed: boolean;
  Status: DeliveryStatus;
  Detail?: string | null;
}

interface Problem extends HealthReply {
  address: string;
  /**
   * With addresses a, b and c, a problem at b leaves c here, to be checked once b is unblocked.
   */
  unchecked: string[];
}

/** Whether the mail provider has stopped delivering to an address on the card. */
export class EmailHealth {
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);

  readonly problem = signal<Problem | undefined>(undefined);
  #lastChecked = '';

  async checkEmailHealth(email: string | undefined): Promise<void> {
    if (!email || email === this.#lastChecked) return;
    // Noted before the first request, so the same text is not checked twice, and an older check
    // can see that it has been overtaken.
    this.#lastChecked = email;
    this.problem.set(undefined);
    await this.#check(mailAddresses(email));
  }

  async #check(addresses: string[]): Promise<void> {
    const card = this.#lastChecked;
    for (const [index, address] of addresses.entries()) {
      const path = `QueuedEmails/EmailHealth?${toQuery({ email: address })}`;
      const call = this.#http.send<HealthReply>({ method: 'GET', path, retryOnFailure: false, logRequest: false });
      const { reply } = await firstValueFrom(call);
      // The card has changed during the request, so this answer must not show on the new one.
      if (card !== this.#lastChecked) return;
      // A request without a reply does not stop the loop; the next address is still asked about.
      if (reply?.Suppressed) return this.problem.set({ ...reply, address, unchecked: addresses.slice(index + 1) });
    }
  }

  async unblockEmail(): Promise<void> {
    const problem = this.problem();
    if (!problem) return;
    const { address } = problem;
    // The dialog text contains markup, so the address is escaped before it is put in.
    const text = `${explainStatus(problem.Status, problem.Detail)}<br/><br/>Unblock ${escapeHtml(address)} so delivery is attempted again?`;
    if (!(await this.#dialogs.confirm({ title: 'Email delivery problem', text, yes: 'Unblock' }))) return;

    const { kind, reply } = await firstValueFrom(
      this.#http.send({ method: 'POST', path: 'QueuedEmails/Unblock', body: address }),
    );
    if (kind !== 'answered' || !reply) {
      this.#toasts.toastError(`Could not unblock ${address}.`);
      return;
    }
    this.#toasts.toast(`${address} unblocked — future emails will be delivered again.`);
    // Another problem may have taken this one's place during the request, and it must stay.
    if (problem !== this.problem()) return;
    this.problem.set(undefined);
    await this.#check(problem.unchecked);
  }
}
