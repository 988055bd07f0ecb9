/*
 * Runs the delete and restore flows of the contact editor, from the confirmation to the closing of
 * the dialog. The stored flag is changed through ContactSaver first, and what follows depends on
 * whether that gave back a contact. After a deletion the user may pick another contact to merge
 * into; the schedules of the deleted contact are paused unless that merge succeeds. The editor
 * closes with the surviving contact after a merge and with no value otherwise.
 */
import { inject, Injectable } from '@angular/core';
import { outputToObservable } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { Finder } from '@shared/finder/finder';
import { firstValueFrom } from 'rxjs';
import { CustomerSchedules } from '../subscribers/customer-schedules';
import { ContactDraft } from './contact-draft';
import { ContactSaver } from './contact-saver';

/** Deletes and restores the edited contact, and offers to merge a deleted one into another. */
@Injectable()
export class ContactRemoval {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #draft = inject(ContactDraft);
  readonly #editor = inject<MatDialogRef<unknown, Contact>>(MatDialogRef);
  readonly #http = inject(HttpServiceProvider);
  readonly #saver = inject(ContactSaver);
  readonly #schedules = inject(CustomerSchedules);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  deleteContact(): Promise<void> {
    // One entry point serves both ways; the flag on the draft's contact decides which question is
    // asked.
    return this.#draft.selectedContact().IsDeleted ? this.#restore() : this.#delete();
  }

  async #restore(): Promise<void> {
    const text = 'This contact has been deleted. Would you like to restore it?';
    if (!(await this.#ask('Restore contact?', text, 'Yes restore'))) return;
    // A restore that was not stored leaves the editor open.
    if (await this.#saver.setDeleted(false)) this.#editor.close();
  }

  async #delete(): Promise<void> {
    const text = 'Are you sure you want to delete this contact?';
    if (!(await this.#ask('You are about to delete a contact', text, 'Yes delete'))) return;
    const deleted = await this.#saver.setDeleted(true);
    // Null means nothing was stored, so there is no deleted contact to merge or to pause schedules
    // for.
    if (!deleted) return;

    const wantsMerge = await this.#ask(
      'Merge data',
      "Would you like to transfer (merge) all contact's data to another contact or keep under the deleted contact?",
      'Transfer to another contact',
      'Keep under deleted contact',
    );
    // Leaving the finder without a choice gives undefined, which skips the merge and counts as not
    // merged.
    const primary = wantsMerge ? await this.#findPrimary() : undefined;
    const isMerged = !!primary && (await this.#merge(primary, deleted));
    // Only the answer to keep the data closes the editor here. A successful merge has already
    // closed it with the primary contact, and an abandoned or failed one leaves it open.
    if (!wantsMerge) this.#editor.close();
    // With a merge they go on for the other customer.
    if (!isMerged) await this.#schedules.pauseAll(deleted);
  }

  #findPrimary(): Promise<Contact | undefined> {
    const finder = this.#dialogs.openDialog<Finder, Contact>(Finder, { ariaLabel: 'Find contact to merge into' });
    finder.componentRef?.setInput('searchPlaceholderText', 'Find contact to merge into');
    finder.componentRef?.setInput('canSearchByCustomer', true);
    // Picking a contact closes the finder with it, and that is the value beforeClosed then emits.
    // A finder dismissed in another way emits undefined.
    outputToObservable(finder.componentInstance.onContactSelected).subscribe((contact) => finder.close(contact));
    return firstValueFrom(finder.beforeClosed());
  }

  async #merge(primary: Contact, secondary: Contact): Promise<boolean> {
    // The primary contact survives and the secondary one, just deleted, is merged into it.
    const query = toQuery({ primaryContactId: primary.ContactId, secondaryContactId: secondary.ContactId });
    const merged = await this.#busy.during(this.#http.get<Partial<Contact>>('Contacts/Merge', query));
    if (!merged) {
      this.#toasts.toastError(`Unable to merge contacts. Please contact ${this.#state.appName} support to help.`);
      return false;
    }
    // The survivor was picked before it gained the other's balances.
    if (merged.ContactId === primary.ContactId) primary.updateFrom(merged);
    this.#toasts.toast('Contacts merged successfully');
    // The survivor becomes the dialog's result, so whoever opened the editor goes on with it
    // instead of the deleted contact.
    this.#editor.close(primary);
    return true;
  }

  #ask(title: string, text: string, yes: string, no?: string): Promise<boolean> {
    return this.#dialogs.confirm({ title, text, yes, no });
  }
}
