/*
 * Gives its template the register to edit and a table of two trips, pickup and delivery, each with
 * the same four entries. The table holds only labels and field names; the values stay on the
 * register that the parent passes in.
 */
import { Component, input } from '@angular/core';
import type { Register } from '@model/register/register';
import { DelayPicker } from '@shared/dates/delay-picker/delay-picker';
import { KIT } from '@shared/kit';
import { UserPicker } from '@shared/store-pickers/user-picker';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

/** Each trip's four controls: their labels, and the register's fields behind them. */
const TRIPS = [
  {
    heading: 'Pickup',
    allocation: { label: 'Enforce pickup allocation', field: 'EnforcePickupAllocation' },
    duration: { label: 'Default pickup duration', field: 'PickupDefaultDuration' },
    user: { label: 'Pickup default user', field: 'PickupDefaultUser' },
    offset: { label: 'Default pickup date/time offset', field: 'RegisterPickupDateTimeDelay' },
  },
  {
    heading: 'Delivery',
    allocation: { label: 'Enforce delivery allocation', field: 'EnforceDeliveryAllocation' },
    duration: { label: 'Default delivery duration', field: 'DeliveryDefaultDuration' },
    user: { label: 'Delivery default user', field: 'DeliveryDefaultUser' },
    offset: { label: 'Default delivery date/time offset', field: 'RegisterDeliveryDateTimeDelay' },
  },
] as const;

/**
 * `as const` on the table keeps each field name a literal type, so the template can index the
 * register with it and a misspelt name can fail the type check.
 */
@Component({
  selector: 'pickup-delivery-tab',
  imports: [DelayPicker, KIT, UserPicker],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './pickup-delivery-tab.html',
  host: { class: 'stack' },
})
export class PickupDeliveryTab {
  readonly register = input.required<Register>();
  /**
   * A template reaches only members of its class, so the module's constant is exposed here.
   */
  protected readonly trips = TRIPS;
}
