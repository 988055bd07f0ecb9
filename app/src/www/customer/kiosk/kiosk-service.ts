import { inject, Injectable, signal } from '@angular/core';
import type { MatBottomSheetRef } from '@angular/material/bottom-sheet';
import { Router } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { ActionButton } from '@model/kiosk/kiosk-page';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { OrderActions } from './order-actions';

/** What the kiosk's screens share. The frame provides it, so that it goes with the route. */
@Injectable()
export class KioskService {
  readonly #actions = inject(OrderActions);
  readonly #factory = inject(ModelFactory);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  readonly exitPinOpen = signal(false);
  currentOperation?: 'Check-In' | 'Collection';
  /** A verified order, or an empty one that carries the customer who has just checked in. */
  readonly transaction = signal<Transaction | undefined>(undefined);
  customer?: Contact;
  verificationComponent?: MatBottomSheetRef;

  get settings(): KioskSettings {
    return this.#state.Store?.KioskSettings ?? this.#factory.createKioskSettings();
  }

  /** Without a page, the landing page's. */
  addressOf(page?: string): string {
    return joinRoute(this.#state.appRoot, 'tools/kiosk', page);
  }

  /** The browser's history gets no entry, so Back never shows an earlier customer's page. */
  goTo(page?: string): void {
    void this.#router.navigateByUrl(this.addressOf(page), { replaceUrl: true });
  }

  /** Nothing of one customer may be left for the next. */
  forgetCustomer(): void {
    this.transaction.set(undefined);
    this.customer = undefined;
    this.verificationComponent?.dismiss();
  }

  /** Starts the actions in order. None waits for the one before it. */
  processAction({ actions }: ActionButton): void {
    const order = this.transaction();
    for (const action of actions ?? []) {
      if (action.type === 'goto') this.goTo(action.payload === 'menu' ? 'menu' : `page/${action.payload}`);
      else if (order) this.#actions.start(action, order);
    }
  }
}
