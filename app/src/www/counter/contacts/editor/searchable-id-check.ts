/*
 * Guards the searchable id of a contact against use by another contact in the local database.
 * Typing triggers a check after a pause, and a save can ask for the same check at once through
 * isFree. A free id is copied into the contact, while a taken one only raises searchIdExists.
 */
import { inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl } from '@angular/forms';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Contact } from '@model/contact/contact';
import { debounceTime, firstValueFrom } from 'rxjs';

const TYPING_PAUSE_MS = 500;

/** A typed searchable id reaches the contact only once no other contact has been found with it. */
export class SearchableIdCheck {
  readonly #db = inject(IndexedDbProvider);
  readonly #log = inject(LogProvider);
  readonly #contact: () => Contact;

  readonly searchIdControl = new FormControl('', { nonNullable: true });
  readonly searchIdExists = signal(false);

  constructor(contact: () => Contact) {
    this.#contact = contact;
    // takeUntilDestroyed without an argument needs an injection context, as do the inject calls,
    // so this class must be created in one.
    this.searchIdControl.valueChanges
      .pipe(debounceTime(TYPING_PAUSE_MS), takeUntilDestroyed())
      .subscribe(() => void this.isFree());
  }

  reset(): void {
    this.searchIdExists.set(false);
    // Setting the value also emits a change, so a check of the contact's own id follows after the
    // pause.
    this.searchIdControl.setValue(this.#contact().SearchableId ?? '');
  }

  /** Checks what the input holds now. */
  async isFree(): Promise<boolean> {
    const id = this.searchIdControl.value;
    this.#log.log(`Search by search id: ${id}`);
    // An empty id needs no lookup and counts as free, which lets the user clear it.
    const holder = id ? await firstValueFrom(this.#db.findContactsBySearchableId(id), { defaultValue: null }) : null;
    // If "12" became "123" during the lookup, the answer for "12" is dropped and "123" is checked
    // instead.
    if (id !== this.searchIdControl.value) return this.isFree();

    const contact = this.#contact();
    // Finding the edited contact itself is no clash.
    const isFree = !holder || holder.ContactId === contact.ContactId;
    this.searchIdExists.set(!isFree);
    if (isFree) contact.SearchableId = id;
    return isFree;
  }
}
