import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';

/** A line's working time, and with whom it is booked. */
@Component({
  selector: 'duration-booking-allocation',
  imports: [KIT, UserIdToDisplayNamePipe],
  templateUrl: './duration-booking-allocation.html',
  host: { class: 'muted' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DurationBookingAllocation {
  readonly transactionDetail = input.required<TransactionDetail>();
  /** Whatever is sold on one can be booked, also when it has no working time yet. */
  readonly isAppointment = input(false);
  readonly onAddBooking = output<TransactionDetail>();
  readonly onEditBooking = output<TransactionDetail>();
  readonly onRemoveBooking = output<TransactionDetail>();
}
