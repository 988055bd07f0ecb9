/*
 * Shows one invoice and its transactions in a dialog, from which it can be paid, edited, mailed or
 * deleted. The invoice is read from the application's state once, at opening.
 * `updateTransactionList` fills the list then, and again after a visit to the customer's page or a
 * successful action; the amount due and the paid state are computed from the result. Changes are
 * tracked in two ways, by a flag for the invoice's own actions and by the counter of saved
 * transactions, and `close` combines them.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { LinkOpener } from '@core/device/link-opener';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { ModelFactory } from '@model/model-factory';
import type { EmailTemplate } from '@model/templates/email-template';
import { countsAsOwed } from '@model/transaction/debts';
import type { Transaction } from '@model/transaction/transaction';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { ContactDialogs } from '@www/counter/contacts/contact-dialogs';
import { CustomerCard } from '@www/counter/sale/customer/customer-card';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import type { TransactionSortFilter } from '@www/counter/saved-transaction/transaction-list-filter';
import { totalDueOf } from '@www/counter/transaction-list/batch/batch-actions-service';
import { TransactionFilterOrderBy } from '@www/counter/transaction-list/filters/transaction-filter-order-by';
import type { SortChange } from '@www/counter/transaction-list/list/paged-transactions';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { BulkInvoicesReportService } from './bulk-invoices-report-service';
import { INVOICE_TEMPLATE_TYPES, InvoiceActions } from './invoice-actions';

/** The current invoice and its transactions. It closes with whether the report is out of date. */
@Component({
  selector: 'bulkinvoice-transactions',
  imports: [CustomerCard, EmailMenu, KIT, TransactionsList],
  templateUrl: './bulk-invoice-transactions.html',
  styleUrl: './bulk-invoice-transactions.scss',
  host: { class: 'page' },
})
export class BulkInvoiceTransactions {
  /**
   * Has to stand above `invoice`, whose initialiser reads it; fields are initialised in the order
   * written.
   */
  protected readonly state = inject(StateProvider);
  readonly #actions = inject(InvoiceActions);
  readonly #contactDialogs = inject(ContactDialogs);
  readonly #dialog = inject<MatDialogRef<unknown, boolean>>(MatDialogRef);
  readonly #emails = inject(EmailServiceProvider);
  readonly #ordering = inject(TransactionFilterOrderBy);
  readonly #saved = inject(SavedTransactions);
  readonly #service = inject(BulkInvoicesReportService);
  /**
   * The count is compared in `close`, so it must be taken before the list can change anything.
   */
  readonly #changesAtOpening = this.#saved.changes();
  #updateReport = false;
  /**
   * Here 1 means descending, as in `sortChanged`.
   */
  #order: TransactionSortFilter = { sortBy: 'TransactionDateTime', sortDirection: 1 };

  /** An edit changes it in place, and then publishes it again. */
  protected readonly invoice = signal(this.state.currentInvoice ?? inject(ModelFactory).createInvoice(), {
    // The signal is given the same object again after an edit. The default comparison would see no
    // change and notify nobody.
    equal: () => false,
  });
  protected readonly links = inject(LinkOpener);
  protected readonly shortId = Utilities.shortenGuid(this.invoice().InvoiceId ?? '');
  protected readonly templateTypes = INVOICE_TEMPLATE_TYPES;
  protected readonly load = new LatestLoad({ showsEveryFailure: true });
  protected readonly transactions = signal<Transaction[]>([]);
  /**
   * Reading the counter makes the sum run again: a sale changed in place leaves the array, and so
   * the `transactions` signal, as it was.
   */
  protected readonly totalDue = computed(() => {
    // The list's own actions pay, void and delete in place.
    this.#saved.changes();
    return totalDueOf(this.transactions().filter(countsAsOwed));
  });
  /**
   * Requires a finished load, because the list is also empty before the first reply and after a
   * failure, and its sum of 0 would then pass for paid.
   */
  protected readonly isFullyPaid = computed(
    () => this.load.status() === 'ready' && this.totalDue() === 0 && !!this.invoice().IsPaid,
  );
  /**
   * True only for an invoice to a group or a referrer, and only when at least one sale carries the
   * matching contact's id.
   */
  protected readonly showCustomer = computed(() => {
    const type = this.invoice().Customer?.ContactType;
    return this.transactions().some(
      (sale) =>
        (type === ContactType.Group && sale.CustomerGroupContactId) ||
        (type === ContactType.Referrer && sale.ReferrerContactId),
    );
  });

  constructor() {
    // A click on the backdrop would otherwise close the dialog without a result. With this set,
    // the click is passed to `close`, which returns one.
    this.#dialog.disableClose = true;
    this.#dialog.backdropClick().subscribe(() => this.close());
    void this.updateTransactionList();
  }

  protected close(): void {
    this.#dialog.close(this.#updateReport || this.#saved.changes() !== this.#changesAtOpening);
  }

  protected async updateTransactionList(): Promise<void> {
    const transactions = await this.load.run(this.#service.getInvoiceTransactions(this.invoice()));
    if (transactions === undefined) this.#dialog.close(true);
    // A failed load empties the list, so that old rows do not stay beside the failure. Null
    // without a failure leaves the rows alone.
    if (transactions || this.load.status() === 'failed') this.transactions.set(transactions ?? []);
  }

  protected sortChanged([sortBy, isDescending]: SortChange): void {
    this.#order = { sortBy, sortDirection: isDescending ? 1 : -1 };
  }

  /**
   * The list is loaded again whatever was done on the customer's page, but this alone does not
   * mark the report as out of date.
   */
  protected async customerClicked(contact: Contact): Promise<void> {
    await this.#contactDialogs.showPage(contact);
    await this.updateTransactionList();
  }

  protected markPaid(): Promise<void> {
    return this.#reloadAfter(this.#actions.markPaid(this.invoice(), 'Error paying invoice. Please try again later.'));
  }

  protected editInvoice(): Promise<void> {
    return this.#reloadAfter(this.#actions.editInvoice(this.invoice()));
  }

  protected deletePayments(): Promise<void> {
    return this.#reloadAfter(this.#actions.deletePayments(this.invoice()));
  }

  protected async deleteInvoice(): Promise<void> {
    // Closes with true at once, since no invoice is left to load again. If the action reports
    // false, the dialog stays open.
    if (await this.#actions.deleteInvoice(this.invoice(), 'Yes, delete invoice')) this.#dialog.close(true);
  }

  /** The mail asks for what is owing now, and lists the transactions in the order shown. */
  protected async sendInvoice(template: EmailTemplate): Promise<void> {
    const invoice = this.invoice();
    // Loaded afresh rather than taken from the list, whose sales may have been paid since. Without
    // a reply no mail is prepared.
    const sales = await this.#actions.loadTransactions(invoice);
    if (!sales) return;
    this.transactions.set(sales);
    // The list on screen gets all the sales, the mail only those that count as owed: of three
    // sales with one settled, it lists two.
    invoice.Transactions = this.#ordering.transform(sales.filter(countsAsOwed), this.#order) ?? [];
    this.#emails.emailBulkInvoice(invoice, template);
  }

  /**
   * Runs after an action that reports whether it changed something; on false nothing is marked or
   * loaded.
   */
  async #reloadAfter(action: Promise<boolean>): Promise<void> {
    if (!(await action)) return;
    // Set before the reload, so that closing the dialog while it is still loading reports the
    // change too.
    this.#updateReport = true;
    // Returns the same object on purpose: this is what makes the computed values read the edited
    // invoice again, and it works only because `equal` is always false.
    this.invoice.update((invoice) => invoice);
    await this.updateTransactionList();
  }
}
