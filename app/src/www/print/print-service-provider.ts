import { inject, Injectable } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import type { StoreUser } from '@model/access/store-user';
import type { Contact } from '@model/contact/contact';
import type { ContactTagOptions } from '@model/contact/contact-tags';
import { ModelFactory } from '@model/model-factory';
import type { RegisterClosure } from '@model/register/register-closure';
import type { PrintLine } from '@model/templates/print-line';
import type { PrintTemplate } from '@model/templates/print-template';
import { PrinterType } from '@model/templates/printer-type';
import type { Transaction } from '@model/transaction/transaction';
import { CustomerTagFigures } from '@shared/records/customer-tag-figures';
import { CUT, feed, type LineDraft } from './jobs/line-draft';
import { listLines, type ListPrintOptions } from './jobs/list-lines';
import { receiptLines } from './jobs/receipt-lines';
import { coversAnyLine } from './jobs/template-filter';
import {
  printTransactionItemsBixolon270,
  printTransactionItemsBixolon275,
  printTransactionItemsEpsonTMU220,
} from './labels/impact-layouts';
import { thermalLabels } from './labels/thermal-labels';
import { PrintTransport } from './transport/print-transport';

/** Every other printer type takes the thermal labels. */
const IMPACT_LAYOUTS: Partial<Record<PrinterType, typeof thermalLabels>> = {
  [PrinterType.Bixolon_SRP275_Impact]: printTransactionItemsBixolon275,
  [PrinterType.Bixolon_SRP270_Impact]: printTransactionItemsBixolon270,
  [PrinterType.Epson_TM_U220]: printTransactionItemsEpsonTMU220,
};

/** What the customer has just been given, for the tags of a contact's print. */
export type ContactPrintOptions = Pick<ContactTagOptions, 'newPoints' | 'pointsReason' | 'newCredit' | 'creditReason'>;

/** The one way in which the interface prints and opens the cash drawer. It tells the user of failures itself. */
@Injectable({ providedIn: 'root' })
export class PrintServiceProvider {
  readonly #logProvider = inject(LogProvider);
  readonly #modelFactory = inject(ModelFactory);
  readonly #tagFigures = inject(CustomerTagFigures);
  readonly #toastProvider = inject(ToastProvider);
  readonly #transport = inject(PrintTransport);

  print(lines: PrintLine[], template: PrintTemplate): void {
    this.#transport.print(lines, template);
  }

  /** Does nothing for a user whose role may not open the drawer: by default the one at the counter. */
  openDrawer(
    printerName: string | null | undefined,
    printerInterface: number | null | undefined,
    user?: StoreUser,
  ): void {
    this.#transport.openDrawer(printerName ?? '', printerInterface ?? 0, user);
  }

  /** For a print that a press has asked for, and that waits for the back-end first. Without it, Safari prints nothing. */
  atPress(work: () => Promise<unknown>): Promise<void> {
    return this.#transport.atPress(work);
  }

  /** As `printTransaction`, at a press. `prepare` comes first, such as what brings the transaction up to date. */
  async printPressed(
    transaction: Transaction,
    template: PrintTemplate,
    prepare?: () => Promise<unknown>,
  ): Promise<void> {
    const work = async () => {
      await prepare?.();
      await this.printTransaction(transaction, template);
    };
    await (coversAnyLine(template, transaction) ? this.atPress(work) : work());
  }

  /** A receipt, or the item labels when the template is of that type. Resolves when it is at the printer. */
  async printTransaction(transaction: Transaction, template: PrintTemplate): Promise<void> {
    if (!coversAnyLine(template, transaction)) {
      this.#toastProvider.toast('Print template does not include the categories in this transaction.');
    } else if (template.Type === TemplateType.ItemLabels) {
      this.printTransactionItems(transaction, template);
    } else {
      const figures = this.#tagFigures.refresh(transaction, template);
      if (figures) await figures;
      this.#printDrafts([...this.replaceTags(template, transaction), ...ending(template)], template);
    }
  }

  printTransactionItems(transaction: Transaction, template: PrintTemplate): void {
    const layout = IMPACT_LAYOUTS[template.PrinterType] ?? thermalLabels;
    const labels = layout(transaction, template);
    if (labels.length > 0) this.#printDrafts(labels, template);
  }

  async printContact(contact: Contact, template: PrintTemplate, given: ContactPrintOptions = {}): Promise<void> {
    const figures = this.#tagFigures.refresh({ Customer: contact }, template);
    if (figures) await figures;
    const options = { ...given, autoAddCurrency: template.AutoAddCurrency };
    const lines = template.PrintLines.map((line) => ({ ...line, Text: contact.replaceTags(line.Text, options) }));
    this.#printDrafts([...lines, ...ending(template)], template);
  }

  printClosureReport(closure: RegisterClosure, template: PrintTemplate): void {
    const lines = template.PrintLines.map((line) => ({ ...line, Text: closure.replaceTags(line.Text) }));
    this.#printDrafts([...lines, feed(3), CUT], template);
  }

  async printTransactionsList(
    transactions: Transaction[],
    template: PrintTemplate,
    options: ListPrintOptions = {},
  ): Promise<void> {
    const figures = this.#tagFigures.refresh({ Customer: options.contact }, template);
    if (figures) await figures;
    this.#printDrafts([...listLines(transactions, template, options), ...ending(template, 2)], template);
  }

  /** A failure half-way leaves the lines built until then: part of a receipt is better than none. */
  replaceTags(template: PrintTemplate, transaction: Transaction): PrintLine[] {
    const lines: PrintLine[] = [];
    try {
      for (const draft of receiptLines(transaction, template)) lines.push(this.#complete(draft));
    } catch (error) {
      this.#logProvider.handleError(error);
    }
    return lines;
  }

  #printDrafts(drafts: LineDraft[], template: PrintTemplate): void {
    const lines = drafts.map((draft) => this.#complete(draft));
    this.print(lines, template);
  }

  #complete(draft: LineDraft): PrintLine {
    return Object.assign(this.#modelFactory.createPrintLine(), draft);
  }
}

function ending(template: PrintTemplate, lineFeeds = 3): LineDraft[] {
  return template.AutoCut ? [feed(lineFeeds), CUT] : [feed(lineFeeds)];
}
