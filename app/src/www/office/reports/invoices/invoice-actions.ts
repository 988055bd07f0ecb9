/*
 * Carries out what a user can do to one invoice: pay, edit, delete, delete its payments or mail
 * it. The actions that touch money or sales first load the stored transactions, which also
 * refreshes the invoice object in place, and decide by those. Paying and deleting payments read
 * the invoice again after the user has answered, because it may have changed while the question
 * was open. An answer of true tells the caller to update its view, even where the action itself
 * didn't go through.
 */
import { inject, Injectable } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { refusalIn } from '@core/http/call-outcome';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Invoice } from '@model/invoice/invoice';
import type { EmailTemplate } from '@model/templates/email-template';
import { countsAsOwed } from '@model/transaction/debts';
import { isCharge, type Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { askPayment, changeOf } from '@www/counter/transaction-list/batch/ask-payment';
import { BatchActionsService, totalDueOf } from '@www/counter/transaction-list/batch/batch-actions-service';
import { editInvoice } from '@www/counter/transaction-list/invoice/invoice-new-edit';
import { PaymentGate } from '@www/payments/gate/payment-gate';
import { firstValueFrom } from 'rxjs';
import { BulkInvoicesReportService } from './bulk-invoices-report-service';
import { RecordWriter } from '@shared/records/record-writer';

export const INVOICE_TEMPLATE_TYPES = [TemplateType.BulkInvoice];

const PAID = 'Invoice paid successfully!';
const CHANGED = 'The invoice was changed on another device, so nothing was charged. Please check and try again.';
const NOTHING_OWED = 'Nothing is owing on this invoice.';
const PAID_MEANWHILE = 'A new payment has just been made on this invoice, so nothing was deleted. Please check it.';
const PAYMENTS_QUESTION = {
  title: 'Delete invoice payments?',
  text: 'Are you sure you want to delete payments for all transactions on this invoice?',
  yes: 'Yes delete all payments',
  no: 'No',
};
const CARD_PAYMENTS_QUESTION = {
  title: 'Referenced transactions found',
  text:
    'This invoice contains payments that are made through payment terminal/processor.<br><br>' +
    'Removing these payments will prevent you from being able to refund them to the customer in the future.',
  yes: "Delete payments, I won't refund",
};

/** What the report and the invoice's dialog do to an invoice. Each answers whether what they show is out of date now. */
@Injectable()
export class InvoiceActions {
  readonly #batch = inject(BatchActionsService);
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #gate = inject(PaymentGate);
  readonly #log = inject(LogProvider);
  readonly #service = inject(BulkInvoicesReportService);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #writer = inject(RecordWriter);

  /** Asks, charges and gives change by what is owing now, whatever the screen shows. */
  async markPaid(invoice: Invoice, failure: string): Promise<boolean> {
    if (!this.#gate.mayMarkPaid) return this.#fail('You do not have permission to mark transactions paid.');
    const sales = await this.loadTransactions(invoice);
    // An invoice that is gone answers true, since the screen still shows it. A failed read answers
    // false, since nothing is known to have changed.
    if (!sales) return sales === undefined;
    // Tests for "not zero" and not for "above zero", so a sale with a negative amount due stays in
    // and lowers the total. With 30, 0 and -5 due, the first and the last are kept and 25 is asked
    // for.
    const owing = sales.filter((sale) => countsAsOwed(sale) && sale.TotalDue !== 0);
    if (owing.length === 0) {
      // Sales that count as owed but have nothing due mean the invoice is paid; without such sales
      // there was nothing to pay. Either way the answer is true, because the screen offered a
      // payment that isn't due.
      this.#toasts.toast(sales.some(countsAsOwed) ? 'Invoice is already fully paid.' : NOTHING_OWED);
      return true;
    }

    // One sale that can't be paid stops the payment of the whole invoice, so the rest aren't
    // charged without it.
    if (this.#batch.payable(owing).length < owing.length) return false;

    const totalDue = totalDueOf(owing);
    // Kept before the question is asked, because the refresh below writes into this same invoice.
    // Read afterwards, the list would be compared with itself.
    const { TransactionIds: billed } = invoice;
    const choice = await askPayment(this.#dialogs, totalDue);
    if (!choice) return false;
    // The amount was agreed for a certain set of sales, so a different list of ids means that it
    // may no longer be right. The lists are compared as text, so a new order counts as a change
    // too. An invoice that can't be read again also ends here, before any charge.
    if (!(await this.#busy.during(this.#service.refresh(invoice))) || invoice.TransactionIds !== billed) {
      this.#fail(CHANGED);
      return true;
    }
    const payment = {
      invoiceId: invoice.InvoiceId,
      customer: invoice.Customer,
      paymentDateTime: choice.paymentDateTime,
    };
    const paid = await firstValueFrom(this.#batch.markPaid(owing, choice.paymentMethod, payment));
    // Null and false are different failures: null gets the caller's message, while false adds no
    // toast of its own.
    if (!paid) {
      this.#log.log(`Error paying the invoice. Invoice no: ${invoice.InvoiceId}`);
      // The reason for a refusal is on the screen.
      if (paid === null) this.#fail(failure);
      // Another till may have paid meanwhile, or only the reply was lost.
      return true;
    }

    // Updates the invoice object only. A report row works out its own `paid` when it is built, so
    // the list needs the reload that the answer true asks for.
    invoice.IsPaid = true;
    this.#log.log(PAID);
    // Worked out from the total the user was asked for. Change to hand back is shown in a message
    // with an OK button, because a toast could go away before the amount has been read.
    const change = changeOf(choice, totalDue);
    if (change <= 0) this.#toasts.toast(PAID);
    else this.#dialogs.showMessage(PAID, `Total change due: ${this.#utilities.formatCurrency(change, true)}`, 'OK');
    return true;
  }

  /** The invoice takes over what was saved. */
  async editInvoice(invoice: Invoice): Promise<boolean> {
    const sales = await this.loadTransactions(invoice);
    if (!sales) return sales === undefined;
    // The sales just loaded are put on the record that the writer opened, so the editor starts
    // from the stored transactions and not from older ones on the screen.
    const copy = Object.assign(this.#writer.open(invoice), { Transactions: sales, Customer: invoice.Customer });
    const saved = await editInvoice(this.#dialogs, copy);
    if (saved) invoice.updateFrom(saved);
    return !!saved;
  }

  async deleteInvoice(invoice: Invoice, yesText: string): Promise<boolean> {
    // The question names the invoice by Id, which is the number the report shows, while the call
    // below deletes by InvoiceId.
    const text = `Are you sure you want to permanently delete invoice ${invoice.Id}?`;
    if (!(await this.#dialogs.confirm({ title: 'Delete invoice?', text, yes: yesText }))) return false;
    const reply = await this.#busy.during(invoice.delete(invoice.InvoiceId ?? ''));
    // There are two ways to fail: no reply at all, or a reply that carries a refusal. The order
    // matters, as the second test needs a reply to look into.
    if (!reply || refusalIn(reply)) return this.#fail('Error deleting invoice');
    this.#toasts.toast('Invoice deleted successfully');
    return true;
  }

  /** Warns when a card was charged, since no refund can follow. */
  async deletePayments(invoice: Invoice): Promise<boolean> {
    // Remembers which payments the user is being asked about, to compare with the stored ones
    // after the answer.
    const shown = await this.#loadPayments(invoice);
    if (!shown) return shown === undefined;
    // A single charge among the payments is enough to bring up the stronger warning.
    const question = shown.some(isCharge) ? CARD_PAYMENTS_QUESTION : PAYMENTS_QUESTION;
    if (!(await this.#dialogs.confirm(question))) return false;

    // The customer may have paid from the link, or at another till, while the question stood open.
    const stored = await this.#loadPayments(invoice);
    if (!stored) return stored === undefined;
    // Looks for payments that have been added since the question. If 1 and 2 were shown, finding
    // 1, 2 and 3 stops the deletion, while finding just 1 doesn't, as the user had agreed to
    // delete that one.
    if (stored.some(({ Id }) => !shown.some((payment) => payment.Id === Id))) {
      this.#fail(PAID_MEANWHILE);
      return true;
    }
    if (!(await this.#busy.during(this.#service.deleteInvoicePayments(invoice.InvoiceId))))
      return this.#fail('Error deleting invoice payments');
    // Changed after the back-end has confirmed, so a failed deletion leaves the invoice marked as
    // it was.
    invoice.IsPaid = false;
    this.#toasts.toast('Invoice payments deleted successfully');
    return true;
  }

  /** The back-end writes this mail. */
  async emailBulkInvoice(invoice: Invoice, template: EmailTemplate): Promise<void> {
    // An empty recipient on the template falls back to the invoice's address as well, which `??`
    // wouldn't do. The address decides whether to send and what the toast says; the request itself
    // carries the template's id.
    const recipient = template.Recipient || invoice.Email;
    if (!recipient) this.#fail('Invoice has no emails. Edit the invoice to add an email address.');
    else if (await this.#busy.during(this.#service.sendBulkInvoiceEmail(invoice, template.EmailTemplateId)))
      this.#toasts.toast(`Email sent to ${recipient}`);
    else this.#fail('The email could not be sent. Please check your connection and try again.');
  }

  /** As they are stored now. Null after a failure and undefined when the invoice is gone, which the user has been told. */
  async loadTransactions(invoice: Invoice): Promise<Transaction[] | null | undefined> {
    const sales = await this.#busy.during(this.#service.getInvoiceTransactions(invoice));
    // Null alone gets a toast here, since for undefined the service has already shown one.
    if (sales === null) this.#fail('Error loading the invoice transactions. Please try again.');
    return sales;
  }

  async #loadPayments(invoice: Invoice): Promise<Payment[] | null | undefined> {
    const sales = await this.loadTransactions(invoice);
    // Null and undefined pass through unchanged for the caller to tell apart, while an invoice
    // without sales gives an empty list. Payments on sales that don't count as owed are left out.
    return sales && sales.filter(countsAsOwed).flatMap((sale) => sale.Payments);
  }

  /**
   * Returns false so that a guard can show its message and leave in one statement. Where the
   * screen is out of date, callers ignore this and return true themselves.
   */
  #fail(message: string): false {
    this.#toasts.toastError(message);
    return false;
  }
}
