/*
 * Shows one booked line of a transaction in a dialog that ends in one of two ways. submit closes
 * with the edited line and the type, leaving the caller to save; confirmBooking and markDone carry
 * out their action first and close with refresh set, so that the caller knows the work is done.
 * markDone takes its units from #chooseUnits. Giving up at a question leaves the dialog open.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { TransactionType } from '@core/state/transaction-type';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { markup } from '@model/tags/markup';
import { unitsOf } from '@model/transaction/progress';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { ClickToCall } from '@shared/click-to-call/click-to-call';
import { KIT } from '@shared/kit';
import { Selector } from '@shared/selection/selector';
import { UserPicker } from '@shared/store-pickers/user-picker';
import { InPlaceActions } from '@www/counter/saved-transaction/actions/in-place-actions';
import { Refusals } from '@www/counter/saved-transaction/actions/refusals';
import { type UnitSelection, unitSelection } from '@www/counter/saved-transaction/actions/work-recorder';
import { LineAttributes } from '@www/counter/saved-transaction/lines/line-attributes';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { firstValueFrom } from 'rxjs';
import { CardDialog } from '../card-dialog';
import { DurationField } from '../duration-field';
import { IconAction } from '../icon-action';

export interface EditedBooking {
  transactionDetail: TransactionDetail;
  transactionType: TransactionType;
}

/** Edits when, with whom and for how long one line is booked. */
@Component({
  selector: 'booking-detail',
  imports: [ClickToCall, DurationField, IconAction, KIT, LineAttributes, TransactionTypePipe, UserPicker],
  templateUrl: './booking-detail.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class BookingDetail extends CardDialog<EditedBooking> {
  readonly transaction = input.required<Transaction>();
  readonly transactionDetail = input.required<TransactionDetail>();
  readonly isNew = input(false);
  /** Off where the caller holds changes of its own, which confirming, processing or converting would leave behind. */
  readonly offersActions = input(true);

  readonly #dialogs = inject(DialogProvider);
  readonly #inPlace = inject(InPlaceActions);
  readonly #log = inject(LogProvider);
  readonly #refusals = inject(Refusals);
  readonly #transactions = inject(TransactionsListService);

  protected readonly Booking = TransactionType.Booking;

  constructor() {
    super();
    this.#log.log('Booking details opened.');
  }

  /** As a booking, a pickup & delivery would drop out of the drivers' calendar. */
  protected submit(type: TransactionType): void {
    const sale = this.transaction();
    if (sale.TransactionType !== TransactionType.PickupDelivery) sale.TransactionType = type;
    // The sale was changed in place, and the result reports the type it ended up with, which for a
    // pickup & delivery may differ from the one asked for.
    this.dialog.close({ transactionDetail: this.transactionDetail(), transactionType: sale.TransactionType });
  }

  protected async confirmBooking(transaction: Transaction): Promise<void> {
    const text = markup`Are you sure you want to confirm booking ${transaction.TransactionIds} ?`.html;
    if (!(await this.#dialogs.confirm({ title: 'Confirm Booking', text, yes: 'Yes, confirm' }))) return;
    // A falsy result keeps this dialog open, so the user can try again or close it.
    if (await this.#inPlace.confirmAgreed(transaction)) this.dialog.close({ refresh: true, transaction });
  }

  protected async markDone(transaction: Transaction): Promise<void> {
    // Lacking canMarkAllDone gives an empty list and a closed selector gives undefined; both end
    // the method before a process is asked for.
    const units = this.#refusals.lacks('canMarkAllDone') ? [] : await this.#chooseUnits();
    const step = units?.length && (await this.work.askProcess());
    // An empty or missing list has already made step falsy; testing units as well narrows its type
    // for the lines below.
    if (!units || !step) return;
    this.#log.log(['Showing process for items:', units]);
    // Awaited before closing, so that a caller who refreshes does so after the processing; if it
    // fails, the dialog stays open.
    await firstValueFrom(this.#transactions.processTransactionDetail(transaction, step, units));
    this.dialog.close({ refresh: true, transaction });
  }

  async #chooseUnits(): Promise<UnitSelection[] | undefined> {
    const line = this.transactionDetail();
    // Attributes without a value are dropped, so the label has no empty parts: Red, an empty value
    // and Large give "Jacket # 2 / Red / Large".
    const variant = (line.Item.ItemAttributes ?? []).map(({ Value }) => Value).filter(Boolean);
    // Finished units are not offered again: of three units at 100, 40 and 0 percent, the last two
    // remain.
    const units = unitsOf(line)
      .filter((unit) => line.GetTotalProcessed(unit) < 100)
      .map((unit) => unitSelection(line, unit, [`${line.Item.Name} # ${unit}`, ...variant].join(' / ')));
    // With a single unit left there is nothing to choose, so the selector is skipped.
    if (units.length === 1) return units;

    const dialog = this.#dialogs.openFullScreenNarrow<Selector, UnitSelection[]>(Selector);
    dialog.componentInstance.Items.set(units);
    // Undefined when the selector is closed without a result, which markDone takes as giving up.
    return firstValueFrom(dialog.afterClosed());
  }
}
