import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { Contact } from '@model/contact/contact';
import { firstValueFrom } from 'rxjs';

/** The dialogs of other areas that the sale opens for its customer. */
@Injectable({ providedIn: 'root' })
export class CustomerDialogs {
  readonly #dialogs = inject(DialogProvider);

  /** The contact editor's result; nothing when it was left or the contact was deleted. */
  edit(_contact: { contactId: string } | { searchStr: string }): Promise<Contact | undefined> {
    // TODO: open the contact editor full screen.
    return Promise.resolve(undefined);
  }

  /** A contact chosen in the finder, or the text typed for a new one. */
  async find(): Promise<Contact | string | undefined> {
    const { CustomerFinderDialog } = await import('./customer-finder-dialog');
    return firstValueFrom(
      this.#dialogs.openNarrowVarHeight<unknown, Contact | string>(CustomerFinderDialog).afterClosed(),
    );
  }

  /** Shows the state's current contact. */
  showPage(): Promise<void> {
    // TODO: open the contact page full screen.
    return Promise.resolve();
  }
}
