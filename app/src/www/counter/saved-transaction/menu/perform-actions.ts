/*
 * Connects the outputs of the `TransactionMenu` on the same element to the services that do the
 * work. Each choice passes through `#on`, which adds the menu's current transaction. Results come
 * back through `#updateTransaction` or `#settle`, which raise `updated` only when there is a
 * transaction to report. Actions that lead elsewhere raise `handedOver` without waiting for their
 * outcome. Emails, texts and HTTP requests first have the sale brought up to date.
 */
import { Directive, inject, input, output, type OutputRef } from '@angular/core';
import { outputFromObservable } from '@angular/core/rxjs-interop';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { EditAction } from '@core/state/state-records';
import type { Transaction } from '@model/transaction/transaction';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { HttpRequestServiceProvider } from '@www/messaging/http-requests/http-request-service-provider';
import { TextMessageServiceProvider } from '@www/messaging/text-messages/text-message-service-provider';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { filter, type Observable, Subject, switchMap } from 'rxjs';
import { SavedTransactions } from '../actions/saved-transactions';
import { Settling } from '../actions/settling';
import { TransactionsListService } from '../transactions-list-service';
import { WorkDialogs } from '../work-dialogs/work-dialogs';
import { TransactionMenu } from './transaction-menu';

/** Carries out what is chosen in a transaction menu, and keeps the transaction and its list current. */
@Directive({ selector: 'transaction-menu[performActions]' })
export class PerformActions {
  /** The list that the transaction was opened from. */
  readonly transactions = input<Transaction[]>();
  /** An action has begun that goes on with its own questions, or in the cart. */
  readonly handedOver = output();
  readonly extraFieldSet = output<Transaction>();
  /**
   * A subject still accepts `next` after the directive is destroyed, when `emit` of a plain
   * `output()` would throw. Actions may well end after their menu has closed.
   */
  readonly #updated = new Subject<void>();
  /** An action has saved a change. */
  readonly updated = outputFromObservable(this.#updated);

  readonly #menu = inject(TransactionMenu);
  readonly #service = inject(TransactionsListService);
  readonly #saved = inject(SavedTransactions);
  readonly #settling = inject(Settling);
  readonly #workDialogs = inject(WorkDialogs);
  readonly #toasts = inject(ToastProvider);

  /**
   * The wiring has to run in the constructor, because `#performMessages` calls `inject`, which
   * works only in an injection context.
   */
  constructor() {
    this.#performWork();
    this.#performHandOvers();
    this.#performMessages();
  }

  #performWork(): void {
    const menu = this.#menu;
    this.#on(menu.onMarkDone, (sale) => this.#showTransactionProcess(sale));
    this.#on(menu.onMarkCollected, (sale) => this.#showCollection(sale));
    this.#on(menu.onEdit, (sale, action) => this.#edit(sale, action));
    this.#on(menu.onOutsourceTransaction, (sale, storeId) => this.#service.outsourceTransaction(sale, storeId));
    // The callback runs last, so `extraFieldSet` follows `updated`, and neither is raised when the
    // service gives null.
    this.#on(menu.onSetExtraField, (sale, field) =>
      this.#updateTransaction(this.#service.setExtraField(field, sale), () => this.extraFieldSet.emit(sale)),
    );
  }

  #performHandOvers(): void {
    const [menu, service] = [this.#menu, this.#service];
    // `handedOver` follows as soon as `perform` returns, not when its request ends. Voiding,
    // confirming and deleting can therefore raise `updated` some time after it.
    const handOver = (choice: OutputRef<void>, perform: (sale: Transaction) => void) =>
      this.#on(choice, (sale) => {
        perform(sale);
        this.handedOver.emit();
      });
    handOver(menu.onRefundReturn, (sale) => service.refundReturn(sale));
    handOver(menu.onDuplicate, (sale) => service.duplicate(sale));
    handOver(menu.onVoid, (sale) => this.#updateTransaction(service.void(sale, this.transactions())));
    handOver(menu.onConfirm, (sale) => this.#updateTransaction(service.confirm(sale)));
    handOver(menu.onDelete, (sale) => this.#updateTransaction(service.delete(sale, this.transactions())));
  }

  #performMessages(): void {
    const menu = this.#menu;
    const printer = inject(PrintServiceProvider);
    const emails = inject(EmailServiceProvider);
    const texts = inject(TextMessageServiceProvider);
    const requests = inject(HttpRequestServiceProvider);
    // The message waits until the sale has been brought up to date. If that fails, `perform` is
    // not reached and nothing is sent.
    const send = <T>(choice: OutputRef<T>, perform: (sale: Transaction, template: T) => unknown) =>
      this.#on(choice, async (sale, template) => {
        await this.#saved.bringUpToDate(sale);
        perform(sale, template);
      });
    // Printing gets the refresh as a callback instead, so the printer decides when it runs.
    this.#on(menu.onPrintTransaction, (sale, template) =>
      printer.printPressed(sale, template, () => this.#saved.bringUpToDate(sale)),
    );
    send(menu.onEmailTransaction, (sale, template) => emails.emailTransaction(sale, template).subscribe());
    send(menu.onTextMessageTransaction, (sale, template) => texts.textMessageTransaction(sale, template).subscribe());
    send(
      menu.onSendHttpRequestTransaction,
      (sale, { HttpRequestTemplateId }) => void requests.sendTransactionHttpRequest(sale, HttpRequestTemplateId),
    );
  }

  #showTransactionProcess(sale: Transaction): void {
    // The quick icons still offer marking on a finished sale, so the click gets an answer here and
    // no work is asked for.
    if (sale.IsDone) return void this.#toasts.toast('This transaction has already been marked as done.');
    this.#updateTransaction(
      this.#workDialogs.askProcess().pipe(switchMap((result) => this.#service.processTransaction(sale, result))),
    );
  }

  #showCollection(sale: Transaction): void {
    if (sale.FullyCollected) this.#toasts.toast('This transaction has already been marked as collected.');
    else void this.#settle(sale, 'collect');
  }

  #edit(sale: Transaction, action: EditAction): void {
    // Only paying a sale that isn't parked is settled here. Paying a parked one goes to `edit` and
    // hands over, as Edit, Continue and Convert do.
    if (action === 'Pay' && !sale.IsParked) return void this.#settle(sale, 'pay');
    this.#service.edit(sale, action);
    this.handedOver.emit();
  }

  async #settle(sale: Transaction, mode: 'pay' | 'collect'): Promise<void> {
    const { transaction } = await this.#settling.settle(sale, { mode }, this.transactions());
    if (transaction) this.#updated.next();
  }

  /** The subscription outlives the menu on purpose: the dialog around it closes while the action goes on. */
  #updateTransaction(action: Observable<Transaction | null>, then?: () => void): void {
    // Read before the action starts, so the list refilled later is the one from the moment of
    // choice, whatever the input holds by then.
    const list = this.transactions();
    action.pipe(filter(Boolean)).subscribe((updated) => {
      this.#saved.refillEntry(list, updated);
      this.#updated.next();
      then?.();
    });
  }

  #on<T>(choice: OutputRef<T>, perform: (sale: Transaction, value: T) => unknown): void {
    choice.subscribe((value) => {
      // Read at the click, not at subscription, so a menu that moves on to another sale acts on
      // its present one. Without a sale the choice is dropped.
      const sale = this.#menu.currentTransaction();
      if (sale) perform(sale, value);
    });
  }
}
