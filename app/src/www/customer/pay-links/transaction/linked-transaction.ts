/*
 * Lets the shared link pages work on a transaction. A reply becomes the state's current
 * transaction, and the id, the bill, the filled text and the recorded payment all go by that one.
 * While there is none, the amount is 0 and the text is empty.
 */
import { inject, Injectable } from '@angular/core';
import { filled } from '@model/entity';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { PageTemplate } from '@model/templates/page-template';
import type { RenderOptions } from '@model/transaction/rendering/render-options';
import type { Bill } from '@www/payments/online-card/online-card';
import { LinkedDocument, type PageReply } from '../linked-document';
import { PaymentListener } from '../payment-listener';

const LINE_WIDTH = 200;

@Injectable()
export class TransactionExtService extends PaymentListener {}

@Injectable()
export class LinkedTransaction extends LinkedDocument {
  readonly name = 'Transaction';
  readonly listener = inject(TransactionExtService);
  readonly withoutTemplates = '';

  get id(): string | undefined {
    return this.state.currentTransaction?.TransactionId;
  }

  get isVoided(): boolean {
    return !!this.state.currentTransaction?.IsVoided;
  }

  /**
   * The payment page builds the key of its card entry from the reference and the amount, so both
   * must stay the same over a reload that changes nothing. An amount of 0 sends that page on to
   * the receipt.
   */
  bill(): Bill {
    const transaction = this.state.currentTransaction;
    return {
      transaction,
      customer: transaction?.Customer,
      amount: transaction?.TotalDue ?? 0,
      autoPayment: !!transaction?.Subscriber?.AutoPayment,
      description: `Charge for: ${transaction?.TransactionIds}`,
      paymentReference: `T-O: ${transaction?.TransactionId}`,
    };
  }

  showAsPaid(method: PaymentMethod, processorRef: string): void {
    if (this.state.currentTransaction) this.addPayment(this.state.currentTransaction, method, processorRef);
  }

  protected installDocument(reply: PageReply): void {
    // The reply is plain data; laid over a new transaction it gains the model's methods, such as
    // `replaceTags`.
    const currentTransaction = filled(this.factory.createTransaction(), reply.Transaction);
    this.state.putInHand({ currentTransaction });
  }

  protected replaceTags(text: string, _: PageTemplate, options: RenderOptions): string {
    // The two settings stand last and so win over the options passed in.
    const style = { ...options, lineWidth: LINE_WIDTH, autoAddCurrency: true };
    return this.state.currentTransaction?.replaceTags(text, style) ?? '';
  }
}
