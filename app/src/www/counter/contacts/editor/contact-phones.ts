/*
 * Edits the phone list of the contact held by the injected ContactDraft. Its handlers change that
 * contact's phones in place and store nothing themselves, so an edit lasts only once the draft is
 * saved. The contact is read through the draft's accessor at each call, so a handler works on
 * whichever contact is selected then.
 */
import { Component, inject } from '@angular/core';
import { Phone } from '@model/contact/phone';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';
import { ContactDraft } from './contact-draft';

@Component({
  selector: 'contact-phones',
  imports: [KIT],
  templateUrl: './contact-phones.html',
  styleUrl: './contact-phones.scss',
  host: { class: 'stack' },
})
export class ContactPhones {
  readonly #draft = inject(ContactDraft);
  readonly #entryForm = inject(EntryFormDialogProvider);

  protected readonly contact = this.#draft.selectedContact;
  protected readonly phoneTypes = ['Mobile', 'Home', 'Work', 'Other', 'Custom'];

  protected addNewPhone(): void {
    this.contact().PhonesList.push(new Phone('Mobile', '', false));
  }

  protected removePhone(index: number): void {
    this.contact().PhonesList.splice(index, 1);
  }

  protected async phoneNameChanged(phone: Phone): Promise<void> {
    if (phone.Name !== 'Custom') return;
    const name = await firstValueFrom(
      this.#entryForm.showDialog('Custom phone', 'Phone type', 'text', '', 'Custom phone name is required', '', 'Set'),
    );
    // A dialog left without a name keeps the phone at 'Custom'.
    if (!name) return;
    phone.Name = name;
    // Setting a property on a phone tells no reader of the contact about it, so the draft has to
    // publish the contact again.
    this.#draft.republishSelectedContact();
  }

  /** At most one phone receives text messages. */
  protected enableTextMessageChanged(changed: Phone, enabled: boolean): void {
    // With phones A, B and C, enabling B gives false, true, false; disabling B gives false for all
    // three.
    for (const phone of this.contact().PhonesList) phone.EnableTextMessage = enabled && phone === changed;
  }
}
