/*
 * Builds the table's columns from the data: each column has a header, a function for the text of
 * its cells and a flag that decides whether it appears. The flags look at all loaded transactions,
 * while the rows come from `page`. The two helpers for dates and amounts tie a column to one field
 * of the sale, and the column list is computed again when the transactions or the settings it
 * reads change.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { DatePipe } from '@shared/pipes/date-pipe';
import { customerLine } from './customer-line';

interface Column {
  header: string;
  cell: (sale: Transaction) => string;
  isShown: boolean;
  /**
   * Set by `#amount` alone, so that the template can tell money from text.
   */
  isAmount?: boolean;
}

/**
 * Spells out the fields that may be passed, such as `PickupDateTime`, so a misspelt one fails to
 * compile.
 */
type DateField = `${'Transaction' | 'Booking' | 'Pickup' | 'Delivery' | 'Due'}DateTime`;
type AmountField = `TotalCalculated${'ExcludingTax' | 'Tax' | 'IncludingTax'}`;

/** The compact form of the transactions list, with the columns that its transactions have something for. */
@Component({
  selector: 'transactions-table',
  imports: [KIT],
  templateUrl: './transactions-table.html',
  styleUrl: './transactions-table.scss',
})
export class TransactionsTable {
  /** All that are loaded, so that the columns stay from page to page. */
  readonly transactions = input.required<Transaction[]>();
  readonly page = input.required<Transaction[]>();
  readonly showCustomer = input(true);
  readonly showDuration = input(false);
  readonly opened = output<Transaction>();

  readonly #state = inject(StateProvider);
  readonly #dates = inject(DatePipe);
  readonly #utilities = inject(UtilitiesProvider);

  /**
   * An unknown view size counts as XS, so the table is not wide until the size is known.
   */
  protected readonly isWide = computed(() => (this.#state.currentViewSize ?? ViewSize.XS) >= ViewSize.LG);
  /**
   * The order of the array is the order on screen. Pre-tax depends on the tax and not on its own
   * field: without any tax it would only repeat the total, so both columns go and Total remains.
   */
  protected readonly displayedColumns = computed(() => {
    // An amount of 0 counts as nothing, like a missing date.
    const any = (field: DateField | AmountField) => this.transactions().some((sale) => sale[field]);
    // A due date on a sale without details does not open the column, but it is shown once another
    // sale has opened it.
    const anyDue = this.transactions().some((sale) => sale.DueDateTime && sale.TransactionDetails.length);
    const columns: Column[] = [
      { header: '#', cell: (sale) => sale.TransactionIds, isShown: true },
      { header: 'Customer', cell: customerLine, isShown: this.showCustomer() },
      this.#date('Date', 'TransactionDateTime', true),
      this.#date('Booking', 'BookingDateTime', any('BookingDateTime')),
      this.#date('Pickup', 'PickupDateTime', any('PickupDateTime')),
      this.#date('Delivery', 'DeliveryDateTime', any('DeliveryDateTime')),
      this.#date('Due', 'DueDateTime', anyDue),
      {
        header: 'Duration',
        cell: (sale) => this.#dates.transform(sale.Calc_TotalTurnaroundMinutes, 'minutetospan'),
        isShown: this.showDuration() && this.#state.enableProgressTracking,
      },
      this.#amount('Pre-tax', 'TotalCalculatedExcludingTax', any('TotalCalculatedTax')),
      this.#amount('Tax', 'TotalCalculatedTax', any('TotalCalculatedTax')),
      this.#amount('Total', 'TotalCalculatedIncludingTax', any('TotalCalculatedIncludingTax')),
    ];
    return columns.filter(({ isShown }) => isShown);
  });

  #date(header: string, field: DateField, isShown: boolean): Column {
    return { header, isShown, cell: (sale) => this.#dates.transform(sale[field], 'datetime') };
  }

  #amount(header: string, field: AmountField, isShown: boolean): Column {
    return { header, isShown, isAmount: true, cell: (sale) => this.#utilities.formatCurrency(sale[field], true) };
  }
}
