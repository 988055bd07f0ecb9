/*
 * Lists customers in a table that can be searched, sorted and paged, and exports them to CSV or
 * Excel. A load fills `report`; from there computed signals sort the rows, filter them and cut out
 * one page, so a change at any stage refreshes only what follows it. The search text and sort
 * order work on the rows already loaded, while the kind of search, days and store take effect when
 * `updateReport` runs.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatPaginator } from '@angular/material/paginator';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';
import { ReportFigures } from '../../frame/report-figures';
import { ReportRange } from '../../frame/report-range';
import { FigureColumns } from '../../table/figure-columns';
import { type ReportColumn, sortRows, UNSORTED } from '../../table/report-column';
import { ReportCell, ReportTable } from '../../table/report-table';
import { CUSTOMER_NUMBERS, CustomersExport } from './customers-export';
import { type ListedCustomer, ListedCustomers } from './listed-customers';

const EXPORT_NAME = 'customers_export';
/**
 * The place of "All Customers" in `searchKinds`, counted from 0, so reordering that list means
 * changing this number.
 */
const ALL_CUSTOMERS = 3;

@Component({
  selector: 'customersList',
  imports: [ExportMenu, KIT, MatPaginator, ReportCell, ReportTable],
  templateUrl: './customers-list.html',
  styleUrl: './customers-list.scss',
  host: { class: 'page' },
})
export class CustomersList {
  protected readonly state = inject(StateProvider);
  readonly #contactDialogs = inject(ContactDialogs);
  readonly #customers = inject(ListedCustomers);
  readonly #exportRows = inject(CustomersExport);
  readonly #exports = inject(FileExportProvider);
  readonly #figures = inject(FigureColumns);
  /**
   * Read once, when the page is created, and used both as the first choice of store and as the one
   * to fall back on.
   */
  readonly #storeId = this.state.Store?.StoreId ?? '';
  /**
   * True as soon as one item of the store tracks collection. It governs the "Collected" column in
   * the table and its counterpart in the export.
   */
  readonly #collectionTracking = !!this.state.Store?.Items.some((item) => item.CollectionTracking);
  readonly #filter = signal('');

  protected readonly searchKinds = ['Date created', 'Last transaction date', 'Any transaction date', 'All Customers'];
  protected readonly reportType = signal(0);
  protected readonly listsAll = computed(() => this.reportType() === ALL_CUSTOMERS);
  protected readonly range = new ReportRange();
  /** Empty for all stores. */
  protected readonly selectedStore = signal(this.#storeId);
  /**
   * Takes both more than one store to choose from and a role that may see customers of other
   * stores.
   */
  protected readonly offersStores = computed(() => {
    const { userStoreList = [], currentStoreUser } = this.state;
    return userStoreList.length > 1 && !!currentStoreUser?.Role?.canAccessCustomersFromOtherStores;
  });

  protected readonly report = new ReportFigures<ListedCustomer[]>([], { onFailure: 'empty' });
  protected readonly sort = signal(UNSORTED);
  readonly #sorted = computed(() => sortRows(this.report.value(), this.columns(), this.sort()));
  /**
   * Filtering keeps the sorted order. An empty filter lets every row through, since each string
   * includes the empty one.
   */
  protected readonly found = computed(() => this.#sorted().filter(({ text }) => text.includes(this.#filter())));
  protected readonly pageSize = signal(10);
  /**
   * The paginator can write to it, but it falls back to 0 whenever `found` changes. Otherwise a
   * narrower filter could leave the user on a page past the end.
   */
  protected readonly pageIndex = linkedSignal({ source: this.found, computation: () => 0 });
  protected readonly page = computed(() => {
    // On page index 2 with 10 rows a page, this is 20. Of 23 rows found, the slice from 20 to 30
    // then gives the last 3.
    const start = this.pageIndex() * this.pageSize();
    return this.found().slice(start, start + this.pageSize());
  });

  /** The totals are those of the whole reply, whatever the filter. */
  protected readonly columns = computed((): ReportColumn<ListedCustomer>[] => {
    // Reads the loaded rows, so the columns and their totals are rebuilt after each load.
    const { money, count } = this.#figures.over(this.report.value(), { sortable: true });
    // The shown text also serves as the sort key, with an empty string for a missing value.
    const text = (key: 'DisplayName' | 'Phone1' | 'Email' | 'Notes', header: string) => {
      const cell = ({ contact }: ListedCustomer) => contact[key] ?? '';
      return { key, header, cell, sortBy: cell };
    };
    const collected = count('TotalItemCollected', 'Collected', ({ contact }) => contact.TotalItemCollected);
    return [
      { ...text('DisplayName', 'Display name'), kind: 'text', footer: 'Total', pinned: 'start' },
      text('Phone1', 'Phone'),
      text('Email', 'Email'),
      count('TotalItemQuantity', 'Items', ({ contact }) => contact.TotalItemQuantity),
      ...(this.#collectionTracking ? [collected] : []),
      count('TransactionsQuantity', 'Transactions QTY', ({ contact }) => contact.TransactionsQuantity),
      money('TotalIncludingTax', 'Total', ({ contact }) => contact.TotalIncludingTax),
      money('OutstandingBalance', 'Total due', ({ contact }) => contact.OutstandingBalance),
      count('TotalPoints', 'Total points', ({ contact }) => contact.TotalPoints),
      money('InStoreCredits', 'Total in-store credits', ({ contact }) => contact.InStoreCredits),
      { ...text('Notes', 'Notes'), kind: 'text' },
    ];
  });

  /**
   * The first load uses the initial choices: the first kind of search and the current store.
   */
  constructor() {
    void this.updateReport();
  }

  protected updateReport(): Promise<void> {
    // Only the search for all customers may run across all stores. If the user had picked all
    // stores there and then switches to "Date created", the choice returns to the current store
    // before the query is built.
    if (!this.listsAll() && !this.selectedStore()) this.selectedStore.set(this.#storeId);
    const storeId = this.selectedStore();
    // With no single store chosen, the ids of all the user's stores are sent instead.
    const storeIds = storeId ? [storeId] : (this.state.userStoreList ?? []).map(({ StoreId }) => StoreId);
    const query = { reportType: this.reportType(), ...this.range.days(), storeId };
    return this.report.load(this.#customers.load(query, storeIds), (customers) => customers);
  }

  protected applyFilter(text: string): void {
    // `text` is stored in lower case, so the filter has to be as well, or a capital letter would
    // find nothing.
    this.#filter.set(text.trim().toLowerCase());
  }

  protected showTransactions(contact: Contact): Promise<void> {
    return this.#contactDialogs.showPage(contact);
  }

  protected exportToCsv(): void {
    this.#exports.exportDataToCsv(this.#prepareExport(), EXPORT_NAME, CUSTOMER_NUMBERS);
  }

  protected exportToExcel(): void {
    this.#exports.exportDataToExcel(this.#prepareExport(), EXPORT_NAME, CUSTOMER_NUMBERS);
  }

  #prepareExport(): string[][] {
    // Takes all loaded customers, not `found`, so the search text, sort order and page have no
    // effect on the export.
    const contacts = this.report.value().map(({ contact }) => contact);
    return this.#exportRows.prepareExport(contacts, { collectionTracking: this.#collectionTracking });
  }
}
