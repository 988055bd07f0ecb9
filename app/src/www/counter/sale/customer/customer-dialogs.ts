import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { Contact } from '@model/contact/contact';
import { firstValueFrom } from 'rxjs';

/** The dialogs that the sale opens for its customer. */
@Injectable({ providedIn: 'root' })
export class CustomerDialogs {
  readonly #dialogs = inject(DialogProvider);

  /** The contact editor's result; nothing when it was left or the contact was deleted. */
  async edit(contact: { contactId: string } | { searchStr: string }): Promise<Contact | undefined> {
    const { editContact } = await import('@www/counter/contacts/editor/new-edit-contact');
    return editContact(this.#dialogs, contact);
  }

  /** A contact chosen in the finder, or the text typed for a new one. */
  async find(): Promise<Contact | string | undefined> {
    const { CustomerFinderDialog } = await import('./customer-finder-dialog');
    return firstValueFrom(
      this.#dialogs.openNarrowVarHeight<unknown, Contact | string>(CustomerFinderDialog).afterClosed(),
    );
  }

  async showCard(contact: Contact): Promise<void> {
    const { CustomerCardDialog } = await import('./customer-card-dialog');
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight(CustomerCardDialog, { data: contact });
    await firstValueFrom(dialog.afterClosed());
  }
}
