/*
 * Turns a contact type into its enum name, taking a missing type as Customer and giving an empty
 * text for an unknown value.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import { ContactType } from '@model/contact/contact-type';

@Pipe({ name: 'contacttypetoname' })
export class ContactTypeToNamePipe implements PipeTransform {
  transform(type: ContactType | null | undefined): string {
    return ContactType[type ?? ContactType.Customer] ?? '';
  }
}
