/*
 * Lists what customer accounts have outstanding over a range of days and bills one account or the
 * ticked ones. #load stores the accounts together with the query that fetched them, and the table,
 * the exports, the transaction lists and the billing work from that stored result, not from the
 * current state of the controls. updateReport clears the ticks before it loads, while a reload
 * after billing or after a change in the lists carries them over.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { ContactType } from '@model/contact/contact-type';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { TransactionListFilter } from '@www/counter/saved-transaction/transaction-list-filter';
import { ReportControls } from '../../frame/report-controls';
import { ReportFigures } from '../../frame/report-figures';
import { ReportLists } from '../../frame/report-lists';
import { aWeekAgo, ReportRange } from '../../frame/report-range';
import { ReportSettings } from '../../frame/report-settings';
import { injectIsPhone } from '../../frame/view-width';
import { FigureColumns } from '../../table/figure-columns';
import { type ReportColumn, sortRows, UNSORTED } from '../../table/report-column';
import { ReportCell, ReportTable } from '../../table/report-table';
import { AccountBilling } from './account-billing';
import { AccountFilterFields } from './account-filter-fields';
import { accountsExport } from './accounts-export';
import { type AccountFilters, type CustomerAccount, CustomerAccounts } from './customer-accounts';

/**
 * The message in createBulkInvoice spells this number out, so the two must change together.
 */
const MOST_INVOICES = 10;
const DAYS_TO_PAY = 7;
const { PAID } = TransactionStatusCode;

/**
 * Used when paid sales are excluded: it names the Paid status but selects its code negated. Each
 * call makes a new filter, so listings do not share one.
 */
const notPaid = () =>
  Object.assign(new TransactionListFilter(), { Name: 'Paid', NumberValue: PAID, NumberSelected: 0 - PAID });

/**
 * Goes by the contact, since a reload can bring a new object for the same account.
 */
const isSame = (a: CustomerAccount, b: CustomerAccount) => a.Customer.ContactId === b.Customer.ContactId;

@Component({
  selector: 'accountReceivables',
  imports: [AccountFilterFields, ExportMenu, KIT, ReportCell, ReportControls, ReportSettings, ReportTable],
  providers: [ReportLists],
  templateUrl: './account-receivables.html',
  styles: `
    .page-actions {
      flex-wrap: nowrap;
    }
    .page-actions m-date-picker {
      flex: 0 1 200px;
      min-inline-size: 0;
    }
    .page-actions button {
      flex: none;
    }
    .text-link {
      text-align: start;
    }
  `,
  host: { class: 'page' },
})
export class AccountReceivables {
  readonly #accounts = inject(CustomerAccounts);
  readonly #billing = inject(AccountBilling);
  readonly #exports = inject(FileExportProvider);
  readonly #figures = inject(FigureColumns);
  readonly #lists = inject(ReportLists);
  readonly #toasts = inject(ToastProvider);

  protected readonly state = inject(StateProvider);
  protected readonly isPhone = injectIsPhone();
  protected readonly range = new ReportRange(aWeekAgo());
  /**
   * Has to stand above report, whose first value is built by #query from range and these filters.
   * Without a current store the list of stores starts empty.
   */
  protected readonly filters = signal<AccountFilters>({
    excludePaid: true,
    contactType: ContactType.Customer,
    transactionType: TransactionType.Invoice,
    storeIds: this.state.Store ? [this.state.Store.StoreId] : [],
  });
  protected readonly dueDate = signal(dayjs().add(DAYS_TO_PAY, 'day'));

  /** With the query that the accounts answer, which is what their invoices are dated by. */
  protected readonly report = new ReportFigures(
    { ...this.#query(), accounts: [] as CustomerAccount[] },
    { onFailure: 'empty' },
  );
  protected readonly accounts = computed(() => this.report.value().accounts);
  protected readonly sort = signal(UNSORTED);
  /**
   * Sorts for display alone; accounts keeps the order in which they were loaded.
   */
  protected readonly sortedAccounts = computed(() => sortRows(this.accounts(), this.columns(), this.sort()));
  /** In the order of ticking, which holds while the same accounts are loaded again. */
  protected readonly selection = linkedSignal<CustomerAccount[], ReadonlySet<CustomerAccount>>({
    source: this.accounts,
    // Looks up each earlier tick among the new accounts, in the old order, and takes the new
    // object. With A and B ticked and only B loaded again, B stays ticked and A is dropped.
    computation: (accounts, before) =>
      new Set(
        [...(before?.value ?? [])].flatMap((ticked) => accounts.find((account) => isSame(account, ticked)) ?? []),
      ),
  });
  /**
   * Sizes suffice, because the selection holds loaded accounts alone. With no accounts, 0 equals 0
   * and this is true.
   */
  protected readonly isAllSelected = computed(() => this.selection().size === this.accounts().length);
  protected readonly columns = computed((): ReportColumn<CustomerAccount>[] => {
    const { money } = this.#figures.over(this.accounts(), { sortable: true });
    // Kept apart so that a phone can leave them out and show Outstanding as its one amount.
    const totals = [
      money('Total', 'Total transactions', (account) => account.Total),
      money('TotalPaid', 'Total paid', (account) => account.TotalPaid),
    ];
    return [
      { key: 'select', header: 'Select', kind: 'controls' },
      {
        key: 'CustomerName',
        header: 'Customer',
        kind: 'text',
        sortBy: (account) => account.CustomerName,
        footer: 'Total',
      },
      ...(this.isPhone() ? [] : totals),
      money('Outstanding', 'Outstanding', (account) => account.Outstanding),
      { key: 'actions', header: 'Actions', kind: 'controls' },
    ];
  });

  constructor() {
    // Goes straight to #load, so a change made in the lists does not cost the user the ticks.
    this.#lists.changed.subscribe(() => void this.#load());
    void this.updateReport();
  }

  /**
   * Clears the ticks before the new accounts arrive, as selection would otherwise carry them over
   * to the result of another query.
   */
  protected updateReport(): Promise<void> {
    this.selection.set(new Set());
    return this.#load();
  }

  protected toggle(account: CustomerAccount): void {
    const ticked = new Set(this.selection());
    // delete tells whether the account was ticked, so one call both unticks it and decides whether
    // to add it. The work is done on a copy, as the signal needs a new set to notify its readers.
    if (!ticked.delete(account)) ticked.add(account);
    this.selection.set(ticked);
  }

  protected masterToggle(): void {
    // Clears everything when all are ticked. Otherwise the earlier ticks keep their place, the
    // others follow in the table's order, and the set drops duplicates.
    this.selection.set(new Set(this.isAllSelected() ? [] : [...this.selection(), ...this.sortedAccounts()]));
  }

  protected viewTransactions(account: CustomerAccount): Promise<void> {
    // Taken from the loaded result, so the list fits the account shown even if the controls have
    // changed since.
    const { days, filters } = this.report.value();
    const withQuotes = filters.transactionType === TransactionType.Quote;
    const listing = { contact: account.Customer, filters: filters.excludePaid ? [notPaid()] : [] };
    return this.#lists.showTransactions(() => this.#accounts.getTransactions(account, days, { withQuotes }), listing);
  }

  protected async createBulkInvoice(account?: CustomerAccount): Promise<void> {
    // Stops a second press while other work is under way.
    if (this.state.IsBusy) return;
    // 10 ticked accounts pass; with 11 a message appears and nothing is billed.
    if (this.selection().size > MOST_INVOICES)
      return void this.#toasts.toast('You can only send up to 10 invoices at the same time.');
    // An account passed in is billed alone; otherwise the ticked ones are, in their order of
    // ticking.
    const billed = account ? [account] : [...this.selection()];
    // Sends the days and filters of the loaded accounts along. On false the ticks and the list
    // stay, ready for another try.
    const isBilled = await this.#billing.bill(billed, this.report.value(), this.dueDate());
    if (!isBilled) return;
    // Another press would bill them again.
    this.selection.update((ticked) => new Set([...ticked].filter((one) => !billed.includes(one))));
    // Ticks on accounts that were not billed survive this, as selection finds them again by
    // contact.
    await this.#load();
  }

  protected exportToCsv(): void {
    this.#exports.exportDataToCsv(this.#prepareExport(), 'customer_accounts_export');
  }

  protected exportToExcel(): void {
    this.#exports.exportDataToExcel(this.#prepareExport(), 'customers_accounts_export');
  }

  /**
   * Hands over the accounts in the order they were loaded, not as the table is sorted.
   */
  #prepareExport(): string[][] {
    return accountsExport(this.accounts(), this.#figures.asExportedMoney);
  }

  #load(): Promise<void> {
    // Read once before the request, so that the accounts are stored with the query they answer
    // even if the controls change meanwhile.
    const query = this.#query();
    return this.report.load(this.#accounts.load(query.days, query.filters), (accounts) => ({ ...query, accounts }));
  }

  #query() {
    return { days: this.range.whole, filters: this.filters() };
  }
}
