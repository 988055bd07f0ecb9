/*
 * Derives what one row shows from a single computed, `sale`, which passes the transaction input
 * through `SavedTransactions.watch`. The customer line, the dates and the class for unconfirmed
 * sales all read it, so they follow the same sale together. The list owns the data: it passes the
 * sale in, and the row reports back through its outputs and the two-way `selected`.
 */
import { Component, computed, inject, input, model, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import type { Contact } from '@model/contact/contact';
import type { Transaction } from '@model/transaction/transaction';
import { ClickStopPropagation } from '@shared/directives/click-stop-propagation';
import { KIT } from '@shared/kit';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { PerformActions } from '@www/counter/saved-transaction/menu/perform-actions';
import { TransactionMenu } from '@www/counter/saved-transaction/menu/transaction-menu';
import { TransactionPinnedFields } from '../summary/transaction-pinned-fields';
import { customerLine } from './customer-line';

/** One row of the transactions list. A click that none of its controls takes is the list's to handle. */
@Component({
  selector: 'transaction-row',
  imports: [ClickStopPropagation, KIT, PerformActions, TransactionMenu, TransactionPinnedFields],
  templateUrl: './transaction-row.html',
  styleUrl: './transaction-row.scss',
  host: { role: 'listitem', '[class.selected]': 'selected()', '[class.unconfirmed]': '!sale().Confirmed' },
})
export class TransactionRow {
  readonly transaction = input.required<Transaction>();
  /** The owner's list, which actions keep in step. */
  readonly transactions = input.required<Transaction[]>();
  readonly showCustomer = input(true);
  readonly customerApp = input(false);
  readonly selected = model(false);
  readonly customerClicked = output<Contact>();
  readonly updated = output();

  readonly #state = inject(StateProvider);
  readonly #saved = inject(SavedTransactions);

  /**
   * Each recomputation counts as a change, even if `watch` answers the same object as before.
   * Actions change transactions in place, so under the default equality the customer line and the
   * dates could keep their old text.
   */
  protected readonly sale = computed(() => this.#saved.watch(this.transaction()), { equal: () => false });
  protected readonly customerLine = computed(() => (this.showCustomer() ? customerLine(this.sale()) : ''));
  /**
   * Without a current register or its quick action settings, just the menu remains.
   */
  protected readonly menuModes = computed(() =>
    this.#state.currentRegister?.QuickActionSettings?.any ? (['quick', 'menu'] as const) : (['menu'] as const),
  );
  /**
   * Entries without a value drop out at the end, so the template needs no checks of its own. Due,
   * quote expiration and booking depend on the type: an invoice that has a due date but no
   * `DueDateTimeTracking` gets null there and shows no due date, while pickup and delivery appear
   * for sales of any type that have them.
   */
  protected readonly dates = computed(() => {
    const sale = this.sale();
    const is = (type: TransactionType) => sale.TransactionType === type;
    return [
      { label: 'Date: ', value: sale.TransactionDateTime },
      { label: 'Due: ', value: is(TransactionType.Invoice) && sale.DueDateTimeTracking ? sale.DueDateTime : null },
      { label: 'Quote expiration: ', value: is(TransactionType.Quote) ? sale.ExpirationDateTime : null },
      { label: 'Booking: ', value: is(TransactionType.Booking) ? sale.BookingDateTime : null },
      { label: 'Pickup: ', value: sale.PickupDateTime },
      { label: 'Delivery: ', value: sale.DeliveryDateTime },
    ].filter(({ value }) => value);
  });
}
