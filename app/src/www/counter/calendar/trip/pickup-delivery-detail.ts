/*
 * Lets the user edit one side of a transaction in a dialog, the pickup or the delivery. The side
 * picks the names of the fields from SIDE_FIELDS, so one template serves both. The transaction is
 * handed back as the dialog's result when it closes with an update, and undefined otherwise.
 */
import { TitleCasePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import type { Transaction } from '@model/transaction/transaction';
import { NavigationLink } from '@shared/address/navigation-link';
import { KIT } from '@shared/kit';
import { UserPicker } from '@shared/store-pickers/user-picker';
import { CardDialog } from '../card-dialog';
import { DurationField } from '../duration-field';
import { IconAction } from '../icon-action';
import { TripPlace } from './trip-place';
import { type Side, SIDE_FIELDS, tripOf } from './trip-side';

/** Edits when, by whom and in how long a transaction is picked up or delivered. */
@Component({
  selector: 'pickup-delivery-detail',
  imports: [DurationField, IconAction, KIT, NavigationLink, TitleCasePipe, TripPlace, UserPicker],
  templateUrl: './pickup-delivery-detail.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PickupDeliveryDetail extends CardDialog<Transaction> {
  readonly transaction = input.required<Transaction>();
  readonly eventType = input<Side>('pickup');

  /**
   * Names of fields, not values: for a delivery, start is 'DeliveryDateTime' and userId is
   * 'DeliveryBy'.
   */
  protected readonly fields = computed(() => SIDE_FIELDS[this.eventType()]);
  protected readonly address = computed(() => tripOf(this.transaction(), this.eventType()).address);
  /**
   * Each side has its own setting on the register. Without a current register this is undefined,
   * so no user is asked for.
   */
  protected readonly needsUser = computed(() => {
    const register = this.state.currentRegister;
    return this.eventType() === 'pickup' ? register?.EnforcePickupAllocation : register?.EnforceDeliveryAllocation;
  });

  /** The back arrow updates too, but never what the button would refuse. */
  protected close(canUpdate: boolean): void {
    // An undefined result tells the opener that there is nothing to update.
    this.dialog.close(canUpdate ? this.transaction() : undefined);
  }
}
