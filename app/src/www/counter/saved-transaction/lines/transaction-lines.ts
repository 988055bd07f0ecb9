/*
 * Groups the lines of a transaction into blocks for display and connects the user's actions to the
 * services that carry them out. Processing asks for its details first and then goes to the list
 * service, while collecting goes straight to the collector. The two history dialogs only report
 * what should be corrected, and the handlers set up here pass that on to Corrections. Each action
 * reads the current transaction once at its start and keeps to it.
 */
import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { TransactionType } from '@core/state/transaction-type';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import { switchMap } from 'rxjs';
import type { UnitSelection } from '../actions/work-recorder';
import { TransactionsListService } from '../transactions-list-service';
import { WorkDialogs } from '../work-dialogs/work-dialogs';
import { Corrections } from './corrections';
import { DurationBookingAllocation } from './duration-booking-allocation';
import { ItemCollections } from './item-collections';
import { ItemMenu } from './item-menu';
import { LineAttributes } from './line-attributes';
import { lineBlocks } from './line-blocks';
import { isRepriced, quantityText } from './line-texts';
import { TransactionDetailMenu } from './transaction-detail-menu';
import { TransactionDetailProcesses } from './transaction-detail-processes';
import { UnitCollector } from './unit-collector';
import { UnitStrip } from './unit-strip';

/** The lines of a saved transaction, where staff process and collect it unit by unit. */
@Component({
  selector: 'transaction-detail',
  imports: [DurationBookingAllocation, ItemMenu, KIT, LineAttributes, TransactionDetailMenu, UnitStrip],
  templateUrl: './transaction-lines.html',
  styleUrl: './transaction-lines.scss',
})
export class TransactionLines {
  readonly currentTransaction = input.required<Transaction>();
  /**
   * The list is optional and is only passed on to the services that record work.
   */
  readonly transactions = input<readonly Transaction[]>();
  readonly customerApp = input(false, { transform: booleanAttribute });

  readonly onBooking = output<TransactionDetail>();
  readonly onEditBooking = output<TransactionDetail>();
  readonly onRemoveBooking = output<TransactionDetail>();

  readonly #service = inject(TransactionsListService);
  readonly #collector = inject(UnitCollector);
  readonly #corrections = inject(Corrections);
  readonly #workDialogs = inject(WorkDialogs);
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);

  /**
   * Makes the enum value available to the template, which cannot see imports.
   */
  protected readonly Invoice = TransactionType.Invoice;
  protected readonly quantityText = quantityText;
  protected readonly isRepriced = isRepriced;
  protected readonly blocks = computed(() => {
    // Read only to make the blocks depend on it. Corrections refill the same transaction object,
    // so the input alone would not report a change and the old blocks would stay.
    this.#service.changes();
    return lineBlocks(this.currentTransaction().TransactionDetails);
  });

  protected showProcess(units: UnitSelection[]): void {
    this.#log.log(['Showing process for items:', units]);
    // Both are read before the dialog opens, so the work is recorded on the transaction it was
    // chosen for, even if the inputs change meanwhile.
    const [sale, list] = [this.currentTransaction(), this.transactions()];
    this.#workDialogs
      .askProcess()
      .pipe(switchMap((result) => this.#service.processTransactionDetail(sale, result, units, list)))
      .subscribe();
  }

  protected collectClicked(units: UnitSelection[]): void {
    // Nothing waits for the promise, since the collector tells the user about the outcome itself.
    void this.#collector.collect(this.currentTransaction(), units, this.transactions());
  }

  protected showCollections(line: TransactionDetail): void {
    // Kept for the handlers below, which run later, when the input may already hold another
    // transaction.
    const sale = this.currentTransaction();
    const { componentRef, componentInstance: list } = this.#dialogs.openNarrowVarHeight(ItemCollections);
    // A signal input cannot be written from outside, so it is set through the component reference.
    // It is required, so reading it before this would throw.
    componentRef?.setInput('transactionDetail', line);
    // These subscriptions need no clean-up of their own: Angular drops an output's listeners when
    // its component is destroyed, here with the dialog.
    list.onDeleteCollection.subscribe((row) => void this.#corrections.deleteCollection(sale, row));
    list.onEditCollection.subscribe((row) => void this.#corrections.editCollection(sale, row));
  }

  protected showProcesses(line: TransactionDetail): void {
    this.#log.log('Showing processes...');
    const sale = this.currentTransaction();
    const { componentRef, componentInstance: list } = this.#dialogs.openNarrowVarHeight(TransactionDetailProcesses);
    componentRef?.setInput('transactionDetail', line);
    // The row comes from the shown line and serves to check the owner and to supply the id; the
    // deletion itself is made on a freshly loaded copy.
    list.onDeleteProcess.subscribe((row) => void this.#corrections.deleteProcess(sale, row));
    // This row is a copy with the new time, made by the dialog, and is matched to the stored
    // process by its id.
    list.onEditProcess.subscribe((row) => void this.#corrections.editProcess(sale, row));
  }
}
