/*
 * Supplies what is particular to invoices among the documents that a link can show. `install` in
 * LinkedDocument sets the company and the store first and then calls `installDocument`, which puts
 * the invoice into the shared state. The other members read it from there, so until then the id is
 * undefined, the amount 0 and the filled text empty.
 */
import { inject, Injectable } from '@angular/core';
import { filled } from '@model/entity';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { PageTemplate } from '@model/templates/page-template';
import type { RenderOptions } from '@model/transaction/rendering/render-options';
import type { Bill } from '@www/payments/online-card/online-card';
import { LinkedDocument, type PageReply } from '../linked-document';
import { PaymentListener } from '../payment-listener';

@Injectable()
export class InvoiceExtService extends PaymentListener {}

@Injectable()
export class LinkedInvoice extends LinkedDocument {
  readonly name = 'Invoice';
  readonly listener = inject(InvoiceExtService);
  readonly isVoided = false;
  readonly withoutTemplates = '<h2>No page templates found</h2>';

  get id(): string | undefined {
    return this.state.currentInvoice?.InvoiceId;
  }

  /**
   * A `TotalDue` of 120 is asked as 120, while -5 or a missing invoice gives 0.
   */
  bill(): Bill {
    const invoice = this.state.currentInvoice;
    return {
      invoice,
      customer: invoice?.Customer,
      // An overpaid invoice asks for nothing.
      amount: Math.max(0, invoice?.TotalDue ?? 0),
      autoPayment: false,
      description: `Charge for invoice no: ${invoice?.Id}`,
      paymentReference: `Inv-O: ${invoice?.InvoiceId}`,
    };
  }

  showAsPaid(method: PaymentMethod, processorRef: string): void {
    const invoice = this.state.currentInvoice;
    if (!invoice) return;
    // Each sale is paid by its own `TotalDue`: sales of 30 and 20 get payments of 30 and 20, both
    // with the same reference and neither persisted.
    for (const sale of invoice.Transactions) this.addPayment(sale, method, processorRef);
    invoice.IsPaid = true;
  }

  protected installDocument(reply: PageReply): void {
    this.log.log(['Invoice details:', reply]);
    const { Invoice, Transactions = [] } = reply;
    // The reply carries the sales beside the invoice. Spread last, they replace any that the
    // invoice row has itself.
    this.state.currentInvoice = filled(this.factory.createInvoice(), { ...Invoice, Transactions });
  }

  protected replaceTags(text: string, template: PageTemplate, options: RenderOptions): string {
    const { Customer: customer, AutoAddCurrency: autoAddCurrency, Config: config } = template;
    const html = this.state.currentInvoice?.replaceTags(text, { ...options, customer, autoAddCurrency, config }) ?? '';
    this.log.log(`Page copy after replacements: ${html}`);
    return html;
  }
}
