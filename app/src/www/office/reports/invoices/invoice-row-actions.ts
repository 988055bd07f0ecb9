import { Component, computed, inject, input, output, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Invoice } from '@model/invoice/invoice';
import type { EmailTemplate } from '@model/templates/email-template';
import { KIT } from '@shared/kit';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { injectIsPhone } from '../frame/view-width';
import { INVOICE_TEMPLATE_TYPES, InvoiceActions } from './invoice-actions';
import type { BulkInvoiceReportRow } from './invoice-rows';

/** The buttons of one invoice in the report, which are a menu on a phone. */
@Component({
  selector: 'invoice-row-actions',
  imports: [EmailMenu, KIT],
  templateUrl: './invoice-row-actions.html',
  styles: ':host { display: flex }',
})
export class InvoiceRowActions {
  readonly row = input.required<BulkInvoiceReportRow>();
  readonly opened = output();
  readonly changed = output<Invoice>();
  readonly deleted = output<Invoice>();

  readonly #actions = inject(InvoiceActions);
  /** A second tap while the first is at work would open a second payment, or send a second mail. */
  readonly #isActing = signal(false);

  protected readonly state = inject(StateProvider);
  protected readonly isPhone = injectIsPhone();
  protected readonly templateTypes = INVOICE_TEMPLATE_TYPES;
  /** Also while the report loads: the next list may have another invoice in this row. */
  protected readonly isBusy = computed(() => this.#isActing() || !!this.state.IsBusy);

  protected markPaid(): Promise<void> {
    return this.#act((invoice) => this.#actions.markPaid(invoice, 'Error marking the invoice paid.'));
  }

  protected editInvoice(): Promise<void> {
    return this.#act((invoice) => this.#actions.editInvoice(invoice));
  }

  protected deletePayments(): Promise<void> {
    return this.#act((invoice) => this.#actions.deletePayments(invoice));
  }

  protected deleteInvoice(): Promise<void> {
    return this.#act((invoice) => this.#actions.deleteInvoice(invoice, 'Yes delete'), this.deleted);
  }

  protected emailBulkInvoice(template: EmailTemplate): Promise<void> {
    return this.#act(async (invoice) => {
      await this.#actions.emailBulkInvoice(invoice, template);
      return false;
    });
  }

  async #act(action: (invoice: Invoice) => Promise<boolean>, done = this.changed): Promise<void> {
    if (this.isBusy()) return;
    this.#isActing.set(true);
    const { invoice } = this.row();
    if (await action(invoice).finally(() => this.#isActing.set(false))) done.emit(invoice);
  }
}
