/*
 * Hosts the full-screen dialog in which a contact is created or edited. The component provides its
 * own draft, balances, saver and removal, so these share one working copy that lives as long as
 * the dialog. The dialog data decides whether a contact is loaded or a new one started; the
 * handlers then change the draft, and saving passes it to ContactSaver. The dialog closes with the
 * stored contact, with the survivor of a merge, or with nothing, and editContact turns that into a
 * promise.
 */
import { Component, ElementRef, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import type { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StandingCustomers } from '@core/session/standing-customers';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import type { Address } from '@model/contact/address';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { AddressAutocomplete } from '@shared/address/address-autocomplete';
import { Capitalize } from '@shared/directives/capitalize';
import { NeedsConnection } from '@shared/directives/needs-connection';
import { ExtraData } from '@shared/extra-data/extra-data';
import { ItemCodes } from '@shared/finder/item-search';
import { Scans } from '@shared/finder/scans';
import { KIT } from '@shared/kit';
import { showFault } from '@shared/records/show-fault';
import { firstValueFrom, Subject } from 'rxjs';
import { BalanceFields } from './balance-fields';
import { ContactBalances } from './contact-balances';
import { ContactCards } from './contact-cards';
import { ContactDraft } from './contact-draft';
import { ContactPhones } from './contact-phones';
import { ContactRemoval } from './contact-removal';
import { ContactSaver } from './contact-saver';
import { PreferenceFields } from './preference-fields';
import { ShowExtraDataPipe } from './show-extra-data-pipe';

/** The contact to edit, or the search text from which a new one starts. */
export interface ContactToEdit {
  /**
   * When an id is given it decides, and the search text is ignored.
   */
  contactId?: string;
  searchStr?: string;
}

const NAME_FIELDS = [
  { field: 'Title', label: 'Title' },
  { field: 'FirstName', label: 'First name' },
  { field: 'MiddleName', label: 'Middle name' },
  { field: 'LastName', label: 'Last name' },
] as const;

/**
 * The field names double as keys of the contact: the type of addressTyped is derived from this
 * list, so adding an entry here also widens what that method accepts.
 */
const ADDRESS_FIELDS = [
  { field: 'Street', label: 'Street' },
  { field: 'CitySuburb', label: 'City / Suburb' },
  { field: 'State', label: 'State' },
  { field: 'ZipPostCode', label: 'Zip / Post code' },
  { field: 'Country', label: 'Country' },
] as const;

const CONTACT_TYPES = ['Customer', 'Lead', 'Supplier', 'Group', 'Referrer', 'Reseller'] as const;

/** Creates or edits a contact. Open it with `editContact`. */
@Component({
  selector: 'new-edit-contact',
  imports: [
    AddressAutocomplete,
    BalanceFields,
    Capitalize,
    ContactCards,
    ContactPhones,
    ExtraData,
    KIT,
    NeedsConnection,
    PreferenceFields,
    ReactiveFormsModule,
    ShowExtraDataPipe,
  ],
  providers: [ContactBalances, ContactDraft, ContactRemoval, ContactSaver],
  templateUrl: './new-edit-contact.html',
  styleUrl: './new-edit-contact.scss',
})
export class NewEditContactComponent {
  /**
   * ContactRemoval injects the same dialog reference, so the dialog can also be closed from there.
   */
  readonly #dialog = inject<MatDialogRef<unknown, Contact>>(MatDialogRef);
  readonly #itemCodes = inject(ItemCodes);
  readonly #saver = inject(ContactSaver);
  readonly #toasts = inject(ToastProvider);

  protected readonly draft = inject(ContactDraft);
  protected readonly removal = inject(ContactRemoval);
  protected readonly state = inject(StateProvider);
  protected readonly validate = new Subject<void>();
  protected readonly nameFields = NAME_FIELDS;
  protected readonly addressFields = ADDRESS_FIELDS;
  protected readonly contactTypes = CONTACT_TYPES;
  protected readonly ContactType = ContactType;

  constructor() {
    const { contactId, searchStr = '' } = inject<ContactToEdit>(MAT_DIALOG_DATA);
    void inject(StandingCustomers).read();
    // Loading is not awaited, since a constructor cannot wait. Until it ends, isLoading keeps
    // scanned codes away from the draft.
    if (contactId) void this.draft.load(contactId);
    else this.draft.startNew(searchStr);
    inject(Scans).offerTo({
      host: inject<ElementRef<HTMLElement>>(ElementRef).nativeElement,
      // The host element and the reader are offered together; the boolean from the reader tells
      // whether the code was taken.
      read: (code) => this.#readCard(code),
    });
  }

  protected capitalized(text: string): string {
    return Utilities.capitalize(text);
  }

  protected lostFocus(): void {
    // The separate name fields are derived from the display name once typing in it is over, not at
    // each keystroke.
    this.draft.selectedContact().createNameFieldsFromDisplayName();
  }

  protected addressSelected(address: Address): void {
    this.draft.selectedContact().updateAddress(address);
    // The address was changed inside the contact, so the draft publishes it again to let its
    // readers notice.
    this.draft.republishSelectedContact();
  }

  protected addressTyped(field: (typeof ADDRESS_FIELDS)[number]['field'], text: string): void {
    const contact = this.draft.selectedContact();
    contact[field] = this.capitalized(text);
    // The position belonged to the address before the edit and may not fit the typed one, so it is
    // dropped. Typing a new street into an address chosen from suggestions therefore loses its
    // position.
    contact.forgetPosition();
  }

  protected contactTypeChanged(type: ContactType): void {
    const contact = this.draft.selectedContact();
    contact.ContactType = type;
    // A contact that is itself a group keeps no reference to a group.
    if (type === ContactType.Group) contact.ContactGroupId = null;
  }

  protected async save(): Promise<void> {
    // Sent before the check, so subscribers are told to validate even when the save stops below.
    this.validate.next();
    if (!this.draft.validateExtraData()) {
      this.#toasts.toast('Enter all required fields.');
      showFault();
      return;
    }
    const saved = await this.#saver.save();
    // Null leaves the dialog open with the user's input, so the save can be tried again.
    if (saved) this.#dialog.close(saved);
  }

  #readCard(code: string): boolean {
    // Goods wait for the sale.
    if (this.draft.isLoading() || this.#itemCodes.isItem(code)) return false;
    // Setting the value also starts the control's delayed check, so a scanned code is treated like
    // a typed one: it reaches the contact only if it is free.
    this.draft.searchId.searchIdControl.setValue(code);
    return true;
  }

  protected back(): void {
    // Closing without a value makes editContact resolve to undefined.
    this.#dialog.close();
  }
}

/** Gives the saved contact or, after a merge, the one that took over; nothing when nothing was saved. */
export function editContact(dialogs: DialogProvider, data: ContactToEdit): Promise<Contact | undefined> {
  // A closing dialog emits once even without a result, so the promise resolves rather than rejects
  // when the user goes back.
  return firstValueFrom(
    dialogs.openFullScreen<NewEditContactComponent, Contact>(NewEditContactComponent, { data }).afterClosed(),
  );
}
