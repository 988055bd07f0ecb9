import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { PaymentReports } from './payment-reports';
import type { ProcessorPaymentReply } from './payment-result';
import { formatReceipt, receiptOf } from './receipt-text';

/** Puts a terminal's receipts on the transaction. Nothing that goes wrong here may change a payment's result. */
@Injectable({ providedIn: 'root' })
export class ProcessorReceipts {
  readonly #actions = inject(ActionsProvider);
  readonly #reports = inject(PaymentReports);
  readonly #state = inject(StateProvider);

  format(receipt: string, width?: number): string {
    try {
      return formatReceipt(receipt, width);
    } catch (error) {
      this.#reports.unreadableReceipt(error);
      return '';
    }
  }

  write(transaction: Transaction, receipt: string, width?: number): void {
    transaction.ProcessorReceipt = this.format(receipt, width) || transaction.ProcessorReceipt;
  }

  /** Writes the reply's receipt, if it has one, and runs the store's actions of the trigger, which may print it. */
  announce(transaction: Transaction, reply: ProcessorPaymentReply, trigger: TriggerAction | undefined): void {
    if (!receiptOf(reply)) return;
    this.write(transaction, receiptOf(reply), reply.ReceiptWidth);
    if (trigger === undefined) return;
    try {
      const actions = this.#state.Store?.Actions.filter((action) => action.TriggerAction === trigger) ?? [];
      const actionIds = actions.map((action) => action.ActionId);
      this.#actions.processTransactionActions(transaction, actionIds, [trigger]);
    } catch (error) {
      this.#reports.unexpected(error, transaction.TransactionId);
    }
  }
}
