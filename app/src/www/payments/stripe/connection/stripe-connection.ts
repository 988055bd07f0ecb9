/*
 * Finishes linking a Stripe account with the answer found in the page's address. After the first
 * render it either takes the refusal in `error` or sends `code` to the back-end, together with the
 * payment method id kept in local storage. A returned account id is stored there too. The window
 * then moves on to the PIN page, unless the back-end gave no reply.
 */
import { afterNextRender, Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { firstValueFrom } from 'rxjs';
import { StripeProvider } from '../stripe-provider';

const UNTIL_DISMISSED = 0;

/** Where Stripe sends the window after the owner has approved or refused a link. The PIN page takes it from here. */
@Component({ selector: 'stripeConnection', template: '' })
export class StripeConnection {
  readonly #localStore = inject(LocalStorageProvider);
  readonly #query = inject(ActivatedRoute).snapshot.queryParamMap;
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #stripe = inject(StripeProvider);
  readonly #toasts = inject(ToastProvider);

  constructor() {
    afterNextRender(() => void this.#takeAnswer());
  }

  async #takeAnswer(): Promise<void> {
    const refusal = this.#query.get('error');
    if (refusal === 'access_denied') this.#state.loadingText = 'Access denied. Redirecting...';
    // After a refusal the link is not attempted. A link that the back-end answered with an error
    // still moves on, once its message has been dismissed.
    if (refusal || (await this.#link(this.#query.get('code') ?? ''))) {
      await this.#router.navigateByUrl(`${this.#state.appRoot}pin`);
    }
  }

  /** Tells whether the back-end answered. */
  async #link(code: string): Promise<boolean> {
    const methodId = await firstValueFrom(this.#localStore.getItem(LocalKey.StripePaymentMethodId));
    const reply = await firstValueFrom(this.#stripe.setStripeUserId(code, methodId));
    if (!reply) return false;
    // A reply without an account id counts as a failure even if it names no error.
    if (reply.error || !reply.stripe_user_id) {
      const reason = reply.error_description ?? 'Stripe could not be connected.';
      // Waited for, because the caller navigates away as soon as this method returns.
      await firstValueFrom(this.#toasts.toastError(reason, 'Try again', UNTIL_DISMISSED).afterDismissed());
    } else {
      // Stored before the method returns, so that the id is in place when the PIN page opens.
      await firstValueFrom(this.#localStore.setItem(LocalKey.StripeUserId, reply.stripe_user_id));
      this.#state.loadingText = 'Connection successful! Redirecting...';
    }
    return true;
  }
}
