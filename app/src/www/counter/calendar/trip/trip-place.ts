/*
 * Shows an address as a link for navigation and the customer as a link for calling. Both are
 * optional, and each part is left out when its input gives nothing to show.
 */
import { Component, input } from '@angular/core';
import type { AddressFields } from '@model/contact/address';
import type { Contact } from '@model/contact/contact';
import { AddressPipe } from '@shared/address/address-pipe';
import { NavigationLink } from '@shared/address/navigation-link';
import { ClickToCall } from '@shared/click-to-call/click-to-call';

/** Where a driver goes, and whom they find there. */
@Component({
  selector: 'trip-place',
  imports: [AddressPipe, ClickToCall, NavigationLink],
  template: `
    @if (address() | address; as text) {
      <navigation-link class="card-title" type="link" [address]="address()">{{ text }}</navigation-link>
    }
    @if (customer(); as customer) {
      <click-to-call [contact]="customer">
        {{ customer.DisplayName }} {{ customer.PhonesList.length ? '|' : '' }}
      </click-to-call>
    }
  `,
  host: { class: 'stack tight' },
})
export class TripPlace {
  /**
   * The link gets the address itself, but the formatted text decides whether it appears: an
   * address without text has no link.
   */
  readonly address = input<AddressFields>();
  /**
   * Null and undefined both hide the customer. The bar after the name appears only when there are
   * phone numbers.
   */
  readonly customer = input<Contact | null>();
}
