/*
 * Opens the contact page as a full-screen dialog once the access check has been passed. The
 * contact travels through the shared state and not as dialog data, so it has to be put there
 * before the page opens. A caller that awaits showPage goes on when the dialog has closed, or at
 * once if access was refused.
 */
import { inject, Injectable } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom } from 'rxjs';

const loadPage = loadOnce(() => import('./page/contact-page'));

export const MAY_NOT_EDIT_CONTACT = 'You do not have permission to edit the customer.';

/** Opens the contact page over any area. The page loads when first used. */
@Injectable({ providedIn: 'root' })
export class ContactDialogs {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #state = inject(StateProvider);
  readonly #texts = inject(ConfigurationProvider);
  readonly #toasts = inject(ToastProvider);

  /** A copy of the contact becomes the current one. Resolves when the page has closed. */
  async showPage(contact: Contact): Promise<void> {
    if (this.#state.currentStoreUser?.checkAccess('contact', false) === false) {
      // The void operator drops whatever the toast call returns, so that this early exit fits a
      // promise without a value.
      return void this.#toasts.toastError(this.#texts.text('GENERAL.ACCESSDENIED'));
    }
    this.#state.putInHand({ currentContact: filled(this.#factory.createContact(), contact) });
    const code = await loadPage();
    // Without the page's code nothing opens and the method simply resolves. The current contact
    // has been replaced by then all the same.
    if (code) await firstValueFrom(this.#dialogs.openFullScreen(code.ContactPage).afterClosed());
  }
}
