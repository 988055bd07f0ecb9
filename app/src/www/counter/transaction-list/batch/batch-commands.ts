/*
 * Carries out batch actions on the transactions handed in by the caller. Paying, collecting and
 * processing refresh the rows, narrow them to those the action applies to and pass them to
 * #updateList, which sends copies and writes the reply back into the caller's own rows. Collecting
 * and processing ask the user before the refresh; paying asks after it, because the question
 * contains the amount due. Invoicing opens an editor instead of storing a batch. Emailing does no
 * refresh of its own, so SelectionToolbar does that before calling it.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { EmailTemplate } from '@model/templates/email-template';
import type { Transaction } from '@model/transaction/transaction';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { WorkRecorder } from '@www/counter/saved-transaction/actions/work-recorder';
import { WorkDialogs } from '@www/counter/saved-transaction/work-dialogs/work-dialogs';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { firstValueFrom, type Observable } from 'rxjs';
import { askPayment, changeOf } from './ask-payment';
import { BatchActionsService, type BatchReply, totalDueOf } from './batch-actions-service';
import { billedCustomer, commonPayer } from './selection-customer';

/**
 * The batch actions as the user meets them: the question, the call, and what is shown afterwards. Each reloads the rows,
 * because another till may have worked on them since the list was loaded.
 */
@Injectable({ providedIn: 'root' })
export class BatchCommands {
  readonly #state = inject(StateProvider);
  readonly #factory = inject(ModelFactory);
  readonly #batch = inject(BatchActionsService);
  readonly #saved = inject(SavedTransactions);
  readonly #work = inject(WorkRecorder);
  readonly #workDialogs = inject(WorkDialogs);
  readonly #emails = inject(EmailServiceProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #log = inject(LogProvider);

  async pay(sales: Transaction[]): Promise<void> {
    if (!(await this.#saved.refreshAll(sales))) return;
    // Asked of the whole selection before payable narrows it: with 0, 0 and 12 due the action goes
    // on, with 0 and 0 it ends with this toast.
    if (sales.every((sale) => sale.TotalDue === 0))
      return void this.#toasts.toast('The selected transactions are already paid.');
    const owing = this.#batch.payable(sales);
    if (owing.length === 0) return;

    // Taken from owing and not from sales, so the amount asked for covers the same rows that are
    // marked paid below.
    const totalDue = totalDueOf(owing);
    const choice = await askPayment(this.#dialogs, totalDue);
    if (!choice) return;

    const { paymentMethod, paymentDateTime } = choice;
    // The payer is looked for in the whole selection, not just in what is owing. Two customers
    // among the selected sales give null, even if one of them owes nothing.
    const payment = { customer: commonPayer(sales, this.#state.currentContact), paymentDateTime };
    if (!(await this.#updateList(owing, (copies) => this.#batch.markPaid(copies, paymentMethod, payment)))) return;

    const success = `Selected ${owing.length === 1 ? 'transaction' : `${owing.length} transactions`} marked paid successfully!`;
    // Uses the total read before the update. #updateList has refilled the rows in owing by now, so
    // adding them up here could give a different figure.
    const change = changeOf(choice, totalDue);
    if (change <= 0) this.#toasts.toast(success);
    else this.#dialogs.showMessage(success, `Total change due: ${this.#utilities.formatCurrency(change, true)}`, 'OK');
  }

  async collect(sales: Transaction[]): Promise<void> {
    // Without the default, firstValueFrom would reject when the dialog closes without a value.
    // Null means the user backed out; an empty note is still an answer and goes on.
    const notes = await firstValueFrom(this.#workDialogs.askCollectionNotes(), { defaultValue: null });
    if (notes === null || !(await this.#saved.refreshAll(sales))) return;

    // If everything was collected already, open is empty, #updateList answers false and no
    // collection actions start.
    const open = this.#batch.workable(sales).filter((sale) => !sale.IsCollectedByCustomer);
    if (!(await this.#updateList(open, (copies) => this.#batch.markCollected(copies, notes)))) return;
    // Started only once the batch is stored, and not awaited: collect ends while they may still be
    // running, and a failure goes to the log instead of to the caller.
    this.#batch
      .runCollectionActions(open.filter((sale) => sale.CollectionTracking))
      .subscribe({ error: (error: unknown) => this.#log.handleError(error) });
  }

  async process(sales: Transaction[]): Promise<void> {
    const result = await firstValueFrom(this.#workDialogs.askProcess(), { defaultValue: null });
    if (!result) return;
    const { percent, label } = this.#work.stepOf(result);
    // A text choice for which no label was found stops here. Going on would pass an undefined
    // label id to workable and markDone, as for a plain percentage.
    if (!label && typeof result.percentOrLabel === 'string') return;
    if (!(await this.#saved.refreshAll(sales))) return;

    // The same label id goes to workable and to markDone, so the rows are chosen for the step that
    // is then recorded.
    const open = this.#batch.workable(sales, label?.ProcessLabelId).filter((sale) => !sale.IsDone);
    await this.#updateList(open, (copies) =>
      this.#batch.markDone(copies, percent, result.notes, result.doneByUser, label?.ProcessLabelId),
    );
  }

  /** Answers whether the invoice was saved. */
  async invoice(sales: Transaction[]): Promise<boolean> {
    this.#log.log('Creating an invoice...');
    if (!(await this.#saved.refreshAll(sales))) return false;
    const billed = this.#batch.billable(sales);
    if (billed.length === 0) return false;
    const invoice = this.#factory.createInvoice();
    // Worked out from the billable rows, so a sale that billable left out has no say in whom the
    // invoice is for.
    const customer = this.customerOf(billed);
    if (customer) Object.assign(invoice, { Customer: customer, ContactId: customer.ContactId, Email: customer.Email });
    invoice.Transactions = billed;
    // Loaded on demand, so the invoice editor is fetched only when there is something to bill.
    const { editInvoice } = await import('../invoice/invoice-new-edit');
    // Closing the editor without a result becomes false, on which SelectionToolbar keeps the rows
    // ticked.
    return !!(await editInvoice(this.#dialogs, invoice));
  }

  email(sales: Transaction[], template: EmailTemplate): void {
    if (template.Recipient) return this.#emails.emailTransactionList(sales, template, '', this.customerOf(sales));
    const text = 'Email template does not have an explicit recipient. Set the recipient and try agian.';
    this.#dialogs.showMessage('No recipient', text, 'Ok');
  }

  /**
   * Gives a contact made by the factory and filled from the billed customer, or null if the first
   * sale has no customer.
   */
  customerOf(sales: Transaction[]): Contact | null {
    const customer = billedCustomer(sales, this.#state.currentContact);
    return customer && filled(this.#factory.createContact(), customer);
  }

  /** Answers whether the batch was stored. It works on copies, so no row shows what was not. */
  async #updateList(
    sales: Transaction[],
    call: (copies: Transaction[]) => Observable<BatchReply | false>,
  ): Promise<boolean> {
    // Nothing to do counts as not stored, so callers skip their success message and follow-up
    // actions.
    if (sales.length === 0) return false;
    // There is no default here, unlike with the dialogs: a stream that fails or ends without a
    // reply rejects, and the caller's action rejects with it.
    const reply = await firstValueFrom(call(sales.map((sale) => this.#saved.copyOf(sale))));
    // A false reply is looped over as an empty list and leaves the rows untouched. Otherwise each
    // returned row is written into the originals in sales, not into the copies.
    for (const row of reply || []) this.#saved.refillEntry(sales, row);
    return !!reply;
  }
}
