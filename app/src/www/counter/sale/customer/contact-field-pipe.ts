/*
 * Turns a field key into text by one of three ways: extra data, the phone list, or a property of
 * the contact read by name.
 */
import { inject, Pipe, type PipeTransform } from '@angular/core';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Contact } from '@model/contact/contact';
import { extraValue } from '@model/tags/common-tags';

const MONEY_FIELDS = ['TotalDue', 'TotalIncludingTax'];

/** The text of a contact's pinned field. Impure, because contacts change in place. */
@Pipe({ name: 'contactfield', pure: false })
export class ContactFieldPipe implements PipeTransform {
  readonly #utilities = inject(UtilitiesProvider);

  transform(contact: Contact, key: string): string {
    // Must stay ahead of the phone test, since the rest of an extra key may contain "Phones". The
    // slice drops the four characters of "Ext-".
    if (key.startsWith('Ext-')) return extraValue(contact.ExtraDataArray, key.slice(4));
    if (key.includes('Phones')) return contact.PhonesList.map((phone) => phone.Number).join(' | ');
    const value = Reflect.get(contact, key) as string | number | boolean | null | undefined;
    // A money field that is null is formatted as 0. In other fields 0 and false give an empty
    // text, just as null does.
    return MONEY_FIELDS.includes(key) ? this.#utilities.formatCurrency(Number(value), true) : String(value || '');
  }
}
