import { inject, Injectable, signal } from '@angular/core';
import type { MatBottomSheetRef } from '@angular/material/bottom-sheet';
import { Router } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { ActionButton } from '@model/kiosk/kiosk-page';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import { ModelFactory } from '@model/model-factory';
import type { Transaction } from '@model/transaction/transaction';
import { IdleTimer } from './frame/idle-timer';
import { OrderActions } from './order-actions';

/** For so long after a press, a browser lets a page open a window. */
const WINDOW_OPENS_WITHIN_MS = 5000;

/** What the kiosk's screens share. The frame provides it, so that it goes with the route. */
@Injectable()
export class KioskService {
  readonly #actions = inject(OrderActions);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);

  readonly exitPinOpen = signal(false);
  readonly idle = new IdleTimer(() => !this.exitPinOpen());
  currentOperation?: 'Check-In' | 'Collection';
  /** A verified order, or an empty one that carries the customer who has just checked in. */
  readonly transaction = signal<Transaction | undefined>(undefined);
  /** Who may be checking in: all with the typed number or address, and one who is new. The first is shown. */
  customers: Contact[] = [];
  verificationComponent?: MatBottomSheetRef;
  mayPrintUntil = 0;

  #settings = this.#state.Store?.KioskSettings ?? this.#factory.createKioskSettings();

  /** Once the log-in has ended, and the store is gone with it, they stay. */
  get settings(): KioskSettings {
    return (this.#settings = this.#state.Store?.KioskSettings ?? this.#settings);
  }

  /** Without a page, the landing page's. */
  addressOf(page?: string): string {
    return joinRoute(this.#state.appRoot, 'tools/kiosk', page);
  }

  /** Whether a customer has begun something at this address. */
  isServing(address: string): boolean {
    return address.startsWith(this.addressOf('/')) && address !== this.addressOf('menu');
  }

  /** The browser's history gets no entry, so Back never shows an earlier customer's page. */
  goTo(page?: string): void {
    void this.#router.navigateByUrl(this.addressOf(page), { replaceUrl: true });
  }

  /** For every touch, and for all else that shows somebody to be there. */
  restartIdleTime(): void {
    if (this.isServing(this.#router.url)) return this.idle.restart(this.settings.timeoutSecs);
    this.idle.stop();
    this.#log.log('Timers not started as the user is on the menu or home page.');
  }

  /** Nothing of one customer may be left for the next. */
  forgetCustomer(): void {
    this.transaction.set(undefined);
    this.customers = [];
    this.verificationComponent?.dismiss();
  }

  /** Starts the actions in order. None waits for the one before it. */
  processAction({ actions }: ActionButton): void {
    this.mayPrintUntil = performance.now() + WINDOW_OPENS_WITHIN_MS;
    const order = this.transaction();
    for (const action of actions ?? []) {
      if (action.type === 'goto') this.goTo(action.payload === 'menu' ? 'menu' : `page/${action.payload}`);
      else if (order) this.#actions.start(action, order);
    }
  }
}
