/*
 * Runs each batch action from the user's answer to the result on the screen. Paying, collecting
 * and processing share one path: ask, stop if the user backs out, leave out the sales that need
 * nothing, call the batch service, and let `#updateList` put the returned rows into the list. What
 * follows, such as a success message or collection actions, waits for that stored reply. Invoices
 * and emails go through their own dialogs and services instead.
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
import { toCents } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { SavedTransactions } from '@www/transaction/actions/saved-transactions';
import { WorkRecorder } from '@www/transaction/actions/work-recorder';
import { WorkDialogs } from '@www/transaction/work-dialogs/work-dialogs';
import { firstValueFrom, type Observable } from 'rxjs';
import { askPayment } from './ask-payment';
import { BatchActionsService, type BatchReply, totalDueOf } from './batch-actions-service';
import { billedCustomer, commonPayer } from './selection-customer';

/** The batch actions as the user meets them: the question, the call, and what is shown afterwards. */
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
    // Taken over the whole selection. The sales left out below have nothing due and so do not
    // alter it.
    const totalDue = totalDueOf(sales);
    const choice = await askPayment(this.#dialogs, totalDue);
    if (!choice) return;

    // Tests for not zero, not for above zero, so a sale with a negative amount due is sent too,
    // just as it counts in the total.
    const owing = sales.filter((sale) => sale.TotalDue !== 0);
    const customer = commonPayer(sales, this.#state.currentContact);
    const call = this.#batch.markPaid(owing, choice.paymentMethod, {
      customer,
      paymentDateTime: choice.paymentDateTime,
    });
    // Success may only be announced once the back-end has stored the payments.
    if (!(await this.#updateList(owing, call))) return;

    const success = `Selected ${owing.length === 1 ? 'transaction' : `${owing.length} transactions`} marked paid successfully!`;
    // With 50.00 received for 42.50 due there is 7.50 to hand back, so a dialog states it and
    // waits for OK. An exact amount leaves nothing to hand back, and a passing toast is enough.
    const change = toCents(choice.amountReceived - totalDue);
    if (change <= 0) this.#toasts.toast(success);
    else this.#dialogs.showMessage(success, `Total change due: ${this.#utilities.formatCurrency(change, true)}`, 'OK');
  }

  async collect(sales: Transaction[]): Promise<void> {
    // A dialog that closes without an answer would make `firstValueFrom` reject; the default turns
    // that into null. Empty notes are still an answer and go on, which is why the test below is
    // for null and not for any falsy value.
    const notes = await firstValueFrom(this.#workDialogs.askCollectionNotes(), { defaultValue: null });
    if (notes === null) return;

    const open = sales.filter((sale) => !sale.IsCollectedByCustomer);
    if (!(await this.#updateList(open, this.#batch.markCollected(open, notes)))) return;
    // Runs only after the collection is stored, and only for sales that track collection. The
    // method does not wait for it: a failure goes to the log and leaves the stored collection as
    // it is.
    this.#batch
      .runCollectionActions(open.filter((sale) => sale.CollectionTracking))
      .subscribe({ error: (error: unknown) => this.#log.handleError(error) });
  }

  async process(sales: Transaction[]): Promise<void> {
    const result = await firstValueFrom(this.#workDialogs.askProcess(), { defaultValue: null });
    if (!result) return;
    const { percent, label } = this.#work.stepOf(result);
    // A text answer must lead to a known label. If it does not, nothing is sent; a numeric answer
    // goes on without a label.
    if (!label && typeof result.percentOrLabel === 'string') return;

    const open = sales.filter((sale) => !sale.IsDone);
    await this.#updateList(
      open,
      this.#batch.markDone(open, percent, result.notes, result.doneByUser, label?.ProcessLabelId),
    );
  }

  /** Answers whether the invoice was saved. */
  async invoice(sales: Transaction[]): Promise<boolean> {
    this.#log.log('Creating an invoice...');
    const invoice = this.#factory.createInvoice();
    const customer = this.customerOf(sales);
    // Without a customer the new invoice keeps the contact fields it was created with.
    if (customer) Object.assign(invoice, { Customer: customer, ContactId: customer.ContactId, Email: customer.Email });
    // The invoice gets an array of its own, so adding or removing entries there leaves the
    // selection alone. The transactions inside are still the same objects.
    invoice.Transactions = [...sales];
    // Imported on demand, so the invoice editor is loaded only when somebody first makes an
    // invoice.
    const { editInvoice } = await import('../invoice/invoice-new-edit');
    return !!(await editInvoice(this.#dialogs, invoice));
  }

  email(sales: Transaction[], template: EmailTemplate): void {
    if (template.Recipient) return this.#emails.emailTransactionList(sales, template);
    const text = 'Email template does not have an explicit recipient. Set the recipient and try agian.';
    this.#dialogs.showMessage('No recipient', text, 'Ok');
  }

  /**
   * Gives a newly created contact filled from the billed customer, or null when the selection has
   * none.
   */
  customerOf(sales: Transaction[]): Contact | null {
    const customer = billedCustomer(sales, this.#state.currentContact);
    return customer && filled(this.#factory.createContact(), customer);
  }

  /** Answers whether the back-end has stored the batch. */
  async #updateList(sales: Transaction[], call: Observable<BatchReply | false>): Promise<boolean> {
    // Only `false` means not stored. An empty reply is still an array and therefore counts as
    // stored, with no rows to refill. An error in the call rejects here and reaches the caller.
    const reply = await firstValueFrom(call);
    for (const row of reply || []) this.#saved.refillEntry(sales, row);
    return !!reply;
  }
}
