/*
 * Brings the set-up notice in line with the current state: the old one is deleted first, and a new
 * one is added only if there is a register and the store has no items. Nothing here watches the
 * state, so the check has to be called again after either of them changes.
 */
import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { NotificationType } from '@model/messaging/notification';
import { NotificationsProvider } from './notifications-provider';

/** Tells a store that has a register, but nothing to sell, how to begin. */
@Injectable({ providedIn: 'root' })
export class StoreSetupNotice {
  readonly #notifications = inject(NotificationsProvider);
  readonly #state = inject(StateProvider);

  checkStoreSetup(): void {
    const { currentRegister, Store } = this.#state;
    this.#notifications.deleteNotifications(NotificationType.SetupIncomplete);
    // Stands after the deletion, so that a store with its first item loses the notice. A missing
    // Store counts as one without items: with a register, the notice is still added.
    if (!currentRegister || Store?.Items.length) return;
    this.#notifications.addNotification(
      NotificationType.SetupIncomplete,
      'No products or service added.',
      this.#advice(),
    );
  }

  #advice(): string {
    return `<p>To start using ${this.#state.appName}, you need to setup some products and services.</p>
      <ul>
        <li>Products/Service can be created one by one by navigating to 'Settings -> Items'</li>
        <li>Or can be imported from a CSV file by navigating to 'Settings -> Imports -> Import from CSV file'</li>
      </ul>
      <p>Please find a complete guide on <a target="_blank" href="${Utilities.getBaseUrl()}/help/settings-items">this page</a></p>`;
  }
}
