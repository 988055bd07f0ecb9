import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';

/** What the pages of the history have in common. */
@Injectable({ providedIn: 'root' })
export class HistoryPages {
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #contactDialogs = inject(ContactDialogs);

  /** Without their items, lines do not know what is tracked. True when the user has been told to wait. */
  refusesWhileItemsLoad(tryAgain?: () => void): boolean {
    if (!this.#state.IsLoadingItemsAndImages) return false;
    this.#toasts
      .toast('Loading items... Please try again in a few seconds.', tryAgain && 'Try now')
      .onAction()
      .subscribe(tryAgain);
    return true;
  }

  /** Resolves when the customer's page has closed. */
  selectContact(contact: Contact): Promise<void> {
    return this.#contactDialogs.showPage(contact);
  }
}
