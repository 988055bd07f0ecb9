import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import type { Contact } from '@model/contact/contact';
import { firstValueFrom } from 'rxjs';

const loadEditor = loadOnce(() => import('@www/counter/contacts/editor/new-edit-contact'));
const loadFinder = loadOnce(() => import('./customer-finder-dialog'));
const loadCard = loadOnce(() => import('./customer-card-dialog'));

/** The dialogs that the sale opens for its customer. */
@Injectable({ providedIn: 'root' })
export class CustomerDialogs {
  readonly #dialogs = inject(DialogProvider);

  /** The contact editor's result; nothing when it was left or the contact was deleted. */
  async edit(contact: { contactId: string } | { searchStr: string }): Promise<Contact | undefined> {
    return (await loadEditor())?.editContact(this.#dialogs, contact);
  }

  /** A contact chosen in the finder, or the text typed for a new one. */
  async find(): Promise<Contact | string | undefined> {
    const code = await loadFinder();
    if (!code) return undefined;
    const dialog = this.#dialogs.openNarrowVarHeight<unknown, Contact | string>(code.CustomerFinderDialog);
    return firstValueFrom(dialog.afterClosed());
  }

  async showCard(contact: Contact): Promise<void> {
    const code = await loadCard();
    if (!code) return;
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight(code.CustomerCardDialog, { data: contact });
    await firstValueFrom(dialog.afterClosed());
  }
}
