import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { ContactFieldPipe } from './contact-field-pipe';
import { CustomerDialogs } from './customer-dialogs';

/** The customer fields that the company has pinned, as a strip in a title bar. It opens the customer card. */
@Component({
  selector: 'contact-pinned-fields',
  imports: [ContactFieldPipe],
  templateUrl: './contact-pinned-fields.html',
  styleUrl: './contact-pinned-fields.scss',
  // The contact changes in place.
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'hide-xs' },
})
export class ContactPinnedFields {
  readonly contact = input<Contact | null>();

  readonly #dialogs = inject(CustomerDialogs);

  protected readonly contactPinnedFields = (inject(StateProvider).Company?.PinnedFieldsArray ?? [])
    .filter(({ Type }) => Type === 'contact')
    .flatMap(({ Name }) => Utilities.ContactFields.find(({ Key }) => Key === Name) ?? []);

  protected showCustomerDetails(contact: Contact): Promise<void> {
    return this.#dialogs.showCard(contact);
  }
}
