import { inject, Pipe, type PipeTransform } from '@angular/core';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Contact } from '@model/contact/contact';

const MONEY_FIELDS = ['TotalDue', 'TotalIncludingTax'];

/** The text of a contact's pinned field. Impure, because contacts change in place. */
@Pipe({ name: 'contactfield', pure: false })
export class ContactFieldPipe implements PipeTransform {
  readonly #utilities = inject(UtilitiesProvider);

  transform(contact: Contact, key: string): string {
    if (key.includes('Phones')) return contact.PhonesList.map((phone) => phone.Number).join(' | ');
    const value = (
      key.startsWith('Ext-')
        ? contact.ExtraDataArray.find(({ Name }) => `Ext-${Name}` === key)?.Value
        : Reflect.get(contact, key)
    ) as string | number | boolean | null | undefined;
    return MONEY_FIELDS.includes(key) ? this.#utilities.formatCurrency(Number(value), true) : String(value || '');
  }
}
