import { Injectable } from '@angular/core';
import type { Contact } from '@model/contact/contact';

/** The dialogs of other areas that the sale opens for its customer. */
@Injectable({ providedIn: 'root' })
export class CustomerDialogs {
  /** The contact editor's result; nothing when it was left or the contact was deleted. */
  edit(_contact: { contactId: string } | { searchStr: string }): Promise<Contact | undefined> {
    // TODO: open the contact editor full screen.
    return Promise.resolve(undefined);
  }

  /** A contact chosen in the finder, or the text typed for a new one. */
  find(): Promise<Contact | string | undefined> {
    // TODO: open the finder.
    return Promise.resolve(undefined);
  }

  /** Shows the state's current contact. */
  showPage(): Promise<void> {
    // TODO: open the contact page full screen.
    return Promise.resolve();
  }
}
