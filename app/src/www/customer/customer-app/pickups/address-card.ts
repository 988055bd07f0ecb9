/*
 * Shows an address with its time, or a search while there is no address. The card stores nothing
 * itself: a pick goes out through found and a click through cleared, and the view changes when the
 * parent passes a new address.
 */
import { Component, input, output } from '@angular/core';
import type { Dayjs } from '@core/utilities/dates';
import type { Address } from '@model/contact/address';
import { AddressAutocomplete } from '@shared/address/address-autocomplete';
import { AddressDisplay } from '@shared/address/address-display';
import { KIT } from '@shared/kit';

/** Where and when a driver comes. Without an address it is the search for one. */
@Component({
  selector: 'address-card',
  imports: [AddressAutocomplete, AddressDisplay, KIT],
  template: `
    <h2 class="section-title">{{ heading() }}</h2>
    @if (address(); as address) {
      <address [address]="address" [clickable]="editable()" (onClick)="cleared.emit()"></address>
    } @else {
      <address-autocomplete autoCloseDialog="false" (setAddress)="found.emit($event)" />
    }
    @if (at(); as at) {
      <strong>{{ at | date: 'dayname' }} {{ at | date: 'short' }} at {{ at | date: 'timeshort' }}</strong>
    }
  `,
  styles: `
    :host {
      gap: var(--space-2);
      font: var(--mat-sys-body-large);
    }
  `,
  host: { class: 'card', role: 'group', '[attr.aria-label]': 'heading()' },
})
export class AddressCard {
  readonly heading = input.required<string>();
  readonly address = input<Address>();
  /**
   * Null and undefined both leave the time out.
   */
  readonly at = input<Dayjs | null>();
  /**
   * Handed on as the address's clickable, so by default the address is shown as fixed.
   */
  readonly editable = input(false);
  readonly found = output<Address>();
  readonly cleared = output();
}
