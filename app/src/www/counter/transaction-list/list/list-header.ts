/*
 * Backs the header of the transactions list, where the user filters, sorts, prints and exports.
 * The owner of the list passes in the present order and dates, and sortChosen reports another
 * order to it; no row is sorted here. The chosen filters are held by TransactionsListService, not
 * by this component. Printing and exporting both call wholeList first, because the page on show
 * may be just a part of the list.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatBottomSheet } from '@angular/material/bottom-sheet';
import { MatChipsModule } from '@angular/material/chips';
import { TemplateType } from '@core/configuration/template-type';
import { LogProvider } from '@core/log/log-provider';
import type { Dayjs } from '@core/utilities/dates';
import type { PrintTemplate } from '@model/templates/print-template';
import type { Transaction } from '@model/transaction/transaction';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { PrintMenu } from '@shared/template-menus/print-menu';
import {
  filterLabel,
  type SortKey,
  type TransactionListFilter,
} from '@www/counter/saved-transaction/transaction-list-filter';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { TransactionFilters } from '../filters/transaction-filters';

const EXPORT_NAME = 'transactions_export';
const SORT_CHOICES: { key: SortKey; label: string }[] = [
  { key: 'CustomerName', label: 'Customer name' },
  { key: 'Total', label: 'Total' },
  { key: 'TotalDue', label: 'Total due' },
  { key: 'TransactionDateTime', label: 'Transaction date' },
  { key: 'DueDate', label: 'Due date' },
];

/** Filters, sort order, print and export, above the rows of the transactions list. */
@Component({
  selector: 'list-header',
  imports: [KIT, MatChipsModule, PrintMenu],
  templateUrl: './list-header.html',
  styleUrl: './list-header.scss',
})
export class ListHeader {
  /** Sorted and filtered, of all pages. Nothing when they could not be loaded. */
  readonly wholeList = input.required<() => Promise<Transaction[] | null>>();
  readonly sortBy = input.required<SortKey>();
  readonly isDescending = input.required<boolean>();
  readonly offersDueDate = input(false);
  readonly fromDate = input<Dayjs>();
  readonly toDate = input<Dayjs>();
  readonly sortChosen = output<SortKey>();

  protected readonly service = inject(TransactionsListService);
  readonly #sheet = inject(MatBottomSheet);
  readonly #files = inject(FileExportProvider);
  readonly #printer = inject(PrintServiceProvider);
  readonly #log = inject(LogProvider);

  protected readonly TemplateType = TemplateType;
  protected readonly filterLabel = filterLabel;
  /**
   * The due date is offered only while the owner asks for it, so by default four of the five
   * choices remain, in the order of the array.
   */
  protected readonly sortChoices = computed(() =>
    SORT_CHOICES.filter(({ key }) => key !== 'DueDate' || this.offersDueDate()),
  );

  protected openTransactionFilters(): void {
    this.#sheet.open(TransactionFilters, { ariaLabel: 'Filters' });
  }

  protected removeFilter(filter: TransactionListFilter): void {
    // The filter is found by strict comparison, and a new array replaces the old one, which itself
    // stays unchanged.
    this.service.initiallySelectedFilters = this.service.initiallySelectedFilters.filter((other) => other !== filter);
  }

  protected printTransactions(template: PrintTemplate): void {
    // The sales are loaded inside the callback, so atPress is called before that wait begins and
    // not after it.
    void this.#printer.atPress(async () => {
      // The first pair of brackets reads the input signal, the second runs the function that it
      // holds.
      const sales = await this.wholeList()();
      // Only a failed load stops here. An empty list is not null and still goes to the printer.
      if (!sales) return;
      this.#log.log(['Transactions to print: ', sales]);
      await this.#printer.printTransactionsList(sales, template, {
        fromDate: this.fromDate(),
        toDate: this.toDate(),
      });
    });
  }

  /**
   * The format is itself the name of the FileExportProvider method to call, so a further format
   * needs a method of that name there.
   */
  protected async export(format: 'exportDataToCsv' | 'exportDataToExcel'): Promise<void> {
    const sales = await this.wholeList()();
    if (sales) this.#files[format](this.service.prepareTransactionListExport(sales, true), EXPORT_NAME);
  }
}
