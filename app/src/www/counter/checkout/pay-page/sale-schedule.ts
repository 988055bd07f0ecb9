/*
 * Shows and edits the schedule of the sale it is given. The sale itself is the shared state: the
 * handlers write straight onto the Transaction that the parent passes in and emit no changed copy.
 * PICKUP and DELIVERY describe the two trips as data, by the names of the sale's fields, and the
 * sale decides which of them apply. A new due date or a chosen address is also kept locally, while
 * clearing a field refreshes the shared state instead.
 */
import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import type { Dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import { type Address, storedAddressText } from '@model/contact/address';
import type { Transaction } from '@model/transaction/transaction';
import { AddressAutocomplete } from '@shared/address/address-autocomplete';
import { InlineDateTimePicker } from '@shared/dates/inline-date-time-picker/inline-date-time-picker';
import { NeedsConnection } from '@shared/directives/needs-connection';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { UserPicker } from '@shared/store-pickers/user-picker';
import { CalendarDialogs } from '@www/counter/calendar/calendar-dialogs';
import { saveLocally } from '@www/counter/sale/current-sale';
import { asksForDelivery, hasPickup } from '../closing/save-checks';
import { type AddressField, asksForDueDate, type OfferedDelays } from './register-defaults';

/**
 * The const assertion keeps the field names as literal types, so they can index Transaction and
 * OfferedDelays; widened to string they could not.
 */
const PICKUP = {
  side: 'pickup',
  heading: 'Pickup details:',
  address: { field: 'PickupAddress', label: 'Pickup address', edit: 'Edit pickup address' },
  date: { field: 'PickupDateTime', label: 'Pickup on', delay: 'pickupDelay' },
  user: { field: 'PickupBy', label: 'Pickup by', required: 'EnforcePickupAllocation' },
} as const;

/**
 * Has the same keys as PICKUP, so whatever walks the trips can treat both alike.
 */
const DELIVERY = {
  side: 'delivery',
  heading: 'Delivery details:',
  address: { field: 'DeliveryAddress', label: 'Delivery address', edit: 'Edit delivery address' },
  date: { field: 'DeliveryDateTime', label: 'Delivery date/time', delay: 'deliveryDelay' },
  user: { field: 'DeliveryBy', label: 'Delivery by', required: 'EnforceDeliveryAllocation' },
} as const;

/** When a sale is due or expires, and where, when and by whom it is picked up and delivered. */
@Component({
  selector: 'sale-schedule',
  imports: [AddressAutocomplete, InlineDateTimePicker, KIT, NeedsConnection, StoreIdToNamePipe, UserPicker],
  templateUrl: './sale-schedule.html',
  styleUrl: './sale-schedule.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SaleSchedule {
  readonly sale = input.required<Transaction>();
  /**
   * Has to be passed in, as it can't be worked out here: setRegisterDefaults has filled the empty
   * dates by the time it returns, so the sale no longer shows which ones were empty.
   */
  readonly delays = input.required<OfferedDelays>();
  readonly dateClick = output();

  protected readonly calendars = inject(CalendarDialogs);
  protected readonly state = inject(StateProvider);
  /**
   * A template reaches only members of its component, hence the imported function and the enum
   * value are repeated as fields.
   */
  protected readonly asksForDueDate = asksForDueDate;
  protected readonly Quote = TransactionType.Quote;
  readonly #log = inject(LogProvider);

  /**
   * Worked out at each read, so it follows a sale that is changed in place. Pickup comes before
   * delivery, and the list is empty when neither applies.
   */
  protected get trips() {
    return [...(hasPickup(this.sale()) ? [PICKUP] : []), ...(asksForDelivery(this.sale()) ? [DELIVERY] : [])];
  }

  protected addressText(field: AddressField): string {
    return storedAddressText(this.sale()[field]);
  }

  protected dueDateTimeChanged(due: Dayjs): void {
    const sale = this.sale();
    // Merged in before persistChanges, so that one local save covers both the due date and
    // whatever deliveryWhenDue returns.
    Object.assign(sale, sale.deliveryWhenDue(due));
    this.persistChanges('DueDateTime', due);
  }

  protected addressSelected(field: AddressField, address: Address): void {
    const sale = this.sale();
    sale[field] = Utilities.stringify(address);
    // Fills only an empty delivery address. The first pickup address chosen is thus copied to the
    // delivery, but a later change of pickup leaves the delivery as it is.
    sale.DeliveryAddress ||= sale[field];
    saveLocally(sale);
  }

  /**
   * Empties the named field alone: a delivery address once copied from the pickup stays when the
   * pickup is cleared.
   */
  protected clear(field: AddressField | 'OutsourcedStoreId'): void {
    this.sale()[field] = null;
    this.state.refreshTransaction();
  }

  /**
   * The type parameter ties the value to the field, so a date can't be written to an address. The
   * value is set before keepLocally is called, so that the sale being kept already has it.
   */
  protected persistChanges<Field extends keyof Transaction>(field: Field, value: Transaction[Field]): void {
    const sale = this.sale();
    sale[field] = value;
    sale.keepLocally(() => this.#log.log(['This transaction persisted: ', sale]));
  }
}
