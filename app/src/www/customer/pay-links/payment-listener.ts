import { DestroyRef, inject, Injectable } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { PaymentAuthorizationMessage } from '@core/state/state-records';
import { Utilities } from '@core/utilities/utilities';
import { Realtime, type RealtimeMessage } from '@www/integrations/realtime/realtime';
import type { Subscription } from 'rxjs';

/** Brings the own pay service's answers to a card entry on a page that has no staff session. */
@Injectable()
export class PaymentListener {
  readonly #log = inject(LogProvider);
  readonly #realtime = inject(Realtime);
  readonly #state = inject(StateProvider);
  #companyId?: string;
  #subscription?: Subscription;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  /** May be called after every load: a company is listened to once. */
  setupRealtimeListenner(companyId: string): void {
    if (companyId === this.#companyId && !this.#subscription?.closed) return;
    this.stop();
    this.#companyId = companyId;
    this.#subscription = this.#realtime.messages(companyId).subscribe((message) => this.#handle(message));
  }

  /** A service that a route provides is never destroyed, so its area calls this when it is left. */
  stop(): void {
    this.#subscription?.unsubscribe();
  }

  #handle({ functionId, payload }: RealtimeMessage): void {
    // The payloads hold other customers' texts and details.
    this.#log.log(`Realtime data arrived: ${functionId}`);
    if (functionId !== 'authorization' || !payload) return;
    try {
      const notice = Utilities.parseJson<PaymentAuthorizationMessage>(payload);
      if (notice) this.#state.PaymentAuthorization.next(notice);
    } catch (error) {
      this.#log.handleError(error);
    }
  }
}
