/*
 * Opens a dialog in which the customer and the sales of a bulk invoice can be changed, and hands
 * the invoice back once it is stored. Edits go straight into the invoice object that the caller
 * passed, while writable signals mirror its customer and sales so that the totals follow. Saving
 * is left to InvoiceSaver, which may ask questions of its own and may refuse; the dialog then
 * stays open with the edits in place.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import type { Invoice } from '@model/invoice/invoice';
import { countsAsOwed } from '@model/transaction/debts';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { Finder } from '@shared/finder/finder';
import { KIT } from '@shared/kit';
import { StatusPipe } from '@shared/pipes/lookup-pipes';
import { firstValueFrom } from 'rxjs';
import { isOfAnother } from '../batch/selection-customer';
import { customerLine } from '../list/customer-line';
import { InvoiceSaver } from './invoice-saver';

/** The invoice is edited in place, saved or not: pass a new one or a copy. Gives it back when it was saved. */
export function editInvoice(dialogs: DialogProvider, invoice: Invoice): Promise<Invoice | undefined> {
  const dialog = dialogs.openFullScreenNarrow<InvoiceNewEdit, Invoice>(InvoiceNewEdit);
  // The input is required, and Angular throws when such an input is read before it is set, so this
  // has to follow the opening at once.
  dialog.componentRef?.setInput('invoice', invoice);
  return firstValueFrom(dialog.afterClosed());
}

/** Creates or edits a bulk invoice. */
@Component({
  selector: 'invoiceNewEdit',
  imports: [Finder, KIT, StatusPipe],
  templateUrl: './invoice-new-edit.html',
  styles: `
    .form-grid {
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 180px), 1fr));
    }
    .card {
      flex: none;
    }
    .list-row {
      padding-inline-end: 0;
    }
    .totals {
      display: grid;
      justify-items: end;
      font: var(--mat-sys-body-medium);
    }
  `,
})
export class InvoiceNewEdit {
  readonly invoice = input.required<Invoice>();

  protected readonly state = inject(StateProvider);
  protected readonly dialog = inject<MatDialogRef<unknown, Invoice>>(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #saver = inject(InvoiceSaver);

  protected readonly customerLine = customerLine;
  protected readonly customerSearchMode = signal(false);
  protected readonly isSaving = signal(false);
  /**
   * Assigning to a property of the invoice notifies no signal. Whoever changes the customer or the
   * sales must therefore write both the invoice, which gets saved, and the signal, which the
   * computed values read. Another invoice object resets both signals.
   */
  protected readonly customer = linkedSignal(() => this.invoice().Customer);
  protected readonly transactions = linkedSignal(() => this.invoice().Transactions);
  /** What was voided since stays on the invoice, but is not billed. */
  readonly #billed = computed(() => this.transactions().filter(countsAsOwed));
  /**
   * Each sale is rounded before adding, so that the total matches the amounts line by line: three
   * sales of 10.004 make 30.00, whereas rounding their sum of 30.012 would give 30.01.
   */
  protected readonly total = computed(() =>
    sumOf(this.#billed(), (sale) => roundToCents(sale.TotalCalculatedIncludingTax)),
  );
  protected readonly totalDue = computed(() => sumOf(this.#billed(), (sale) => sale.TotalDue));
  /**
   * A group as payer is enough, even when no sale belongs to anyone else.
   */
  protected readonly showsCustomers = computed(() => {
    const payer = this.customer();
    return payer?.ContactType === ContactType.Group || this.transactions().some((sale) => isOfAnother(sale, payer));
  });

  protected contactSelected(contact: Contact): void {
    // The contact's email replaces the one on the invoice, also when the contact has none.
    Object.assign(this.invoice(), { Customer: contact, Email: contact.Email });
    this.customer.set(contact);
    this.customerSearchMode.set(false);
  }

  protected async removeTransaction(sale: Transaction): Promise<void> {
    const invoice = this.invoice();
    const text = `Would you like to remove <b>${escapeHtml(sale.TransactionIds)}</b> from invoice <b>${invoice.Id || ''}</b>?`;
    if (!(await this.#dialogs.confirm({ title: 'Remove transaction from invoice', text, yes: 'Yes', no: 'No' })))
      return;
    // The filter makes a new array, which the signal needs: given the same array again it would
    // see no change, and the totals would stay as they were. The removal is stored only when the
    // invoice is saved.
    invoice.Transactions = invoice.Transactions.filter(({ TransactionId }) => TransactionId !== sale.TransactionId);
    this.transactions.set(invoice.Transactions);
  }

  protected async saveInvoice(): Promise<void> {
    this.isSaving.set(true);
    // The flag is cleared on a refusal and on an error too, so the dialog does not stay in its
    // saving state.
    const isSaved = await this.#saver.save(this.invoice()).finally(() => this.isSaving.set(false));
    if (isSaved) this.dialog.close(this.invoice());
  }
}
