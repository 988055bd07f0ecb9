/*
 * Shows payments in a dialog with totals, a method filter, sorting and export. Loading fetches the
 * rows of a span of days, builds payment entities from them, settles the method of each, then
 * fills the payments, the summary and the method choices, and last adds customers from the local
 * database. The visible lines are computed from the payments and the filter signal, so a new
 * filter or order needs no reload. The summary and the method choices are filled by
 * updatePaymentList, not derived from the payments input.
 */
import { ScrollingModule } from '@angular/cdk/scrolling';
import { Component, computed, inject, input, model, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import { getUnique } from '@core/utilities/lists';
import type { NameValue } from '@core/utilities/name-value';
import type { Contact } from '@model/contact/contact';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { countedMethod } from '@model/payment-method/store-methods';
import { PaymentMethodIdToNamePipe } from '@model/pipes/payment-method-id-to-name-pipe';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { Payment } from '@model/transaction/payment';
import { shortDate } from '@shared/dates/short-date';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';
import { TransactionDialogs } from '@www/counter/saved-transaction/transaction-dialogs';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { firstValueFrom } from 'rxjs';
import { PaymentFilters } from './payment-filters';
import { methodChoices, summarise } from './payment-summary';
import { exportRows, paymentsCsv } from './payments-export';
import { type PaymentsFilter, PaymentsFilterSortPipe } from './payments-filter-sort-pipe';
import { PaymentsReportService } from './payments-report-service';

const EXPORT_NAME = 'payments_export';

/** Shows the payments that it is given, or loads those of some days. Open it with the injector of the area. */
@Component({
  selector: 'payments-list',
  imports: [ExportMenu, KIT, PaymentMethodIdToNamePipe, ScrollingModule, UserIdToDisplayNamePipe],
  templateUrl: './payments-list.html',
  styleUrl: './payments-list.scss',
})
export class PaymentsList {
  /**
   * A model rather than an input, because the class also sets it itself, after loading and again
   * once the customers are found.
   */
  readonly payments = model<Payment[]>([]);
  readonly hideFilter = input(false);
  readonly hideTotals = input(false);

  readonly #busy = inject(Busy);
  readonly #contactDialogs = inject(ContactDialogs);
  readonly #db = inject(IndexedDbProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #exports = inject(FileExportProvider);
  readonly #factory = inject(ModelFactory);
  readonly #filterSort = inject(PaymentsFilterSortPipe);
  readonly #report = inject(PaymentsReportService);
  readonly #state = inject(StateProvider);
  readonly #transactionDialogs = inject(TransactionDialogs);
  readonly #transactions = inject(TransactionsListService);
  readonly #userNames = inject(UserIdToDisplayNamePipe);

  protected readonly dialog = inject(MatDialogRef);
  protected readonly isSearching = signal(false);
  protected readonly hasFailed = signal(false);
  protected readonly paymentMethods = signal<NameValue[]>([]);
  /**
   * Summarising an empty list without a store gives the template a complete summary to read before
   * anything has loaded.
   */
  protected readonly summary = signal(summarise([], undefined));
  protected readonly shares = computed(() => [...this.summary().taxes, ...this.summary().categories]);
  protected readonly sortFilterBy = signal<PaymentsFilter>({ sortBy: 'PaymentDate' });
  /**
   * Runs again when either signal gets a new value. A payment that is changed in place does not
   * trigger it.
   */
  protected readonly lines = computed(() => this.#filterSort.transform(this.payments(), this.sortFilterBy()));

  async updatePaymentList(from: Dayjs, to: Dayjs): Promise<void> {
    this.isSearching.set(true);
    const rows = await this.#busy.during(this.#report.getPaymentsList(shortDate(from), shortDate(to)));
    this.isSearching.set(false);
    // Only a missing result counts as a failure. A period without payments gives an empty list,
    // which is truthy, so hasFailed stays false.
    this.hasFailed.set(!rows);

    // Each row's transaction is hung on its payment, where the customer lookup finds it later. A
    // failed call passes undefined, and the steps below still run, so the results of an earlier
    // search are replaced as well.
    const payments = fillAll(
      this.#factory.createPayment,
      rows?.map((row) => ({ ...row.payment, Transaction: row.transaction })),
    );
    // Has to come before the summary and the method choices, since both are built from these same
    // objects and would otherwise see the methods as they were delivered.
    for (const payment of payments) payment.PaymentMethodId = countedMethod(payment, this.#state.Store);
    this.payments.set(payments);
    this.summary.set(summarise(payments, this.#state.Store));
    this.paymentMethods.set(methodChoices(payments));
    // The payments are already set here, so the list can show while the customers are being looked
    // up.
    await this.#findCustomers(payments);
  }

  protected async showFilter(): Promise<void> {
    // The dialog is given the array that the signal holds, and the choice is read back below from
    // the Selected flags of that same array.
    const dialog = this.#dialogs.open(PaymentFilters, {
      data: this.paymentMethods(),
      ariaLabel: 'Filter',
      panelClass: 'full-screen-dialog-variable-height',
    });
    // A dialog that closes without a truthy result leaves the filter as it was.
    if (!(await firstValueFrom(dialog.afterClosed()))) return;
    // Filters and maps in one pass, as an empty array adds nothing to the result: with A and C
    // selected out of A, B and C, this gives the keys of A and C.
    const selectedPaymentMethods = this.paymentMethods().flatMap(({ Key, Selected }) => (Selected ? Key : []));
    this.sortFilterBy.update((filter) => ({ ...filter, selectedPaymentMethods }));
  }

  protected sort(sortBy: PaymentsFilter['sortBy']): void {
    // The spread keeps the chosen payment methods when the order changes, just as showFilter keeps
    // the order.
    this.sortFilterBy.update((filter) => ({ ...filter, sortBy }));
  }

  protected exportToCsv(): void {
    this.#exports.exportToCsv(paymentsCsv(this.#exportRows()), EXPORT_NAME);
  }

  protected exportToExcel(): void {
    this.#exports.exportToExcel(this.#exportRows(), EXPORT_NAME);
  }

  protected async searchTransaction(transactionId: string): Promise<void> {
    const transaction = await firstValueFrom(this.#transactions.getByTransactionId(transactionId));
    if (transaction) await this.#transactionDialogs.open(transaction);
  }

  protected async customerClicked(customer: Contact): Promise<void> {
    await this.#contactDialogs.showPage(customer);
  }

  async #findCustomers(payments: Payment[]): Promise<void> {
    // Payments without a transaction drop out. The rest are the very objects that hang on the
    // payments, so a customer set on them below reaches the list.
    const transactions = payments.flatMap((payment) => payment.Transaction ?? []);
    // Missing and empty ids are dropped and repeated ones are asked for once: customers 7, 7, none
    // and 9 lead to a lookup of 7 and 9.
    const ids = getUnique(transactions.flatMap(({ CustomerId }) => CustomerId || []));
    if (ids.length === 0) return;

    const rows = await this.#db.findContactByIdArray(ids);
    const contacts = new Map(rows.map((row) => [row.ContactId, filled(this.#factory.createContact(), row)]));
    for (const transaction of transactions) {
      // A customer who is not found locally leaves the transaction with the one it had.
      // Transactions of the same customer share one contact object.
      transaction.Customer = contacts.get(transaction.CustomerId ?? '') ?? transaction.Customer;
    }
    // The transactions were changed in place, which the signal cannot notice. A new array with the
    // same payments makes the lines compute again.
    this.payments.set([...payments]);
  }

  #exportRows(): string[][] {
    // The lines are those on show, filtered and sorted, while the summary covers all the payments
    // of the last load.
    return exportRows(this.lines(), this.summary(), (userId) => this.#userNames.transform(userId));
  }
}
