/*
 * Connects a payment method to Stripe and disconnects it again. Connecting fetches a start
 * address, hands it to the link opener and then asks Stripe for the status at intervals until an
 * account id arrives, time runs out or the polling is stopped. One subscription and one awaited id
 * are kept, so a new connection replaces the one before. Results are written back by method id
 * through the settings service, since the editor may have moved to another method by then.
 */
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { LinkOpener } from '@core/device/link-opener';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Busy } from '@core/state/busy';
import { escapeHtml } from '@core/utilities/escape-html';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { processorText, StripeProcessorId } from '@model/payment-method/payment-processor';
import { StripeProvider } from '@www/payments/stripe/stripe-provider';
import { interval, mergeMap, type Subscription } from 'rxjs';
import { type Links, PaymentMethodSettingsService } from '../payment-method-settings-service';

const POLL_MS = 2500;
/**
 * Compared only when a status arrives. With a poll every 2500 ms, the 72nd falls on 180,000 ms and
 * is not over the limit, so an immediate answer to the 73rd, at 182,500 ms, is what ends the wait.
 */
const GIVE_UP_MS = 180_000;

/**
 * The changes that mark a method as linked. The account id goes in twice, as StripeUserId and as a
 * setting within the Processor value.
 */
export function stripeLinks(accountId: string): Links {
  const Settings = [{ Key: 'StripeUserId', Value: accountId }];
  return { StripeUserId: accountId, Processor: processorText({ PaymentProcessorId: StripeProcessorId, Settings }) };
}

/** Links a method to a Stripe account. The owner consents in another window, so the outcome is polled. */
@Injectable()
export class StripeLink {
  readonly #busy = inject(Busy);
  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #links = inject(LinkOpener);
  readonly #methods = inject(PaymentMethodSettingsService);
  readonly #stripe = inject(StripeProvider);
  readonly #toasts = inject(ToastProvider);
  /**
   * Null while no connection is awaited.
   */
  readonly #awaitedId = signal<string | null>(null);
  #poll?: Subscription;

  /** Whether the method in the editor is the one being connected. */
  readonly stripeConnecting = computed(() => this.#awaitedId() === this.#methods.editedId());

  constructor() {
    // The interval would otherwise go on asking after the service is destroyed.
    this.#destroyRef.onDestroy(() => this.#poll?.unsubscribe());
  }

  async stripeConnect(method: PaymentMethod): Promise<void> {
    const address = await this.#links.atPress(async () => {
      const start = await this.#busy.during(this.#stripe.connectStart(method.PaymentMethodId));
      // The service can be destroyed while the request runs. No address is passed on then, and the
      // check below also keeps polling and the error toast from starting.
      return this.#destroyRef.destroyed ? undefined : start?.url;
    });
    if (this.#destroyRef.destroyed) return;
    if (address) this.startStripePolling(method);
    else this.#toasts.toastError('Could not start the Stripe connection. Please try again.');
  }

  startStripePolling({ PaymentMethodId: methodId, Name }: PaymentMethod): void {
    // Stopping comes first because it also clears the awaited id. In the other order the new id
    // would be lost at once.
    this.stopStripePolling();
    this.#awaitedId.set(methodId);
    const startedAt = performance.now();
    // The first question goes out after 2.5 seconds, not immediately. mergeMap does not wait for a
    // slow answer, so requests may overlap, but unsubscribing drops those still open and a success
    // is handled once.
    this.#poll = interval(POLL_MS)
      .pipe(mergeMap(() => this.#stripe.connectionStatus(methodId)))
      .subscribe((status) => {
        // A connected status without an account id counts as not finished, since there would be
        // nothing to link.
        if (status?.connected && status.stripeUserId) {
          this.stopStripePolling();
          this.#methods.applyLinks(methodId, stripeLinks(status.stripeUserId));
          // The tab is switched only if the owner still has this method open. Another method in
          // the editor is left where it is.
          if (this.#methods.editedId() === methodId) this.#methods.showProcessorTab();
          this.#toasts.toast(`${Name} connected with Stripe`);
        } else if (performance.now() - startedAt > GIVE_UP_MS) {
          this.stopStripePolling();
          this.#toasts.toast('The Stripe connection was not completed. You can try again anytime.');
        }
      });
  }

  stopStripePolling(): void {
    this.#awaitedId.set(null);
    this.#poll?.unsubscribe();
  }

  async stripeDisconnect(method: PaymentMethod): Promise<void> {
    const text = `Are you sure you want to disconnect ${escapeHtml(method.Name)} from Stripe?`;
    if (!(await this.#dialogs.confirm({ title: 'Disconnect from Stripe', text, yes: 'Yes, disconnect' }))) return;

    // Stripe is asked first and the links are cleared only after it agrees, so a failed request
    // leaves the method as it was.
    if (!(await this.#stripe.disconnect(method))) {
      this.#toasts.toastError(`${method.Name} could not be disconnected from Stripe. Please try again.`);
      return;
    }
    // A processor that was connected after Stripe stays.
    const Processor = method.ProcessorSettings?.PaymentProcessorId === StripeProcessorId ? null : method.Processor;
    this.#methods.applyLinks(method.PaymentMethodId, { StripeUserId: null, EcommerceRegisterId: null, Processor });
    this.#toasts.toast(`${method.Name} disconnected from Stripe`);
  }
}
