/*
 * Turns an address, or a missing one, into text through Address.getAddressText, for templates and
 * for injection alike.
 */
import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { Address, type AddressFields } from '@model/contact/address';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'address' })
export class AddressPipe implements PipeTransform {
  transform(address: AddressFields | null | undefined): string {
    return Address.getAddressText(address);
  }
}
