import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { LogProvider } from '@core/log/log-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { paidForGoods } from '@model/transaction/agreed-prices';
import { stockLess, unitsSold } from '@model/transaction/line-amounts';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { CreditReturns } from '@www/counter/sale/payments/credit-returns';
import { ReturnedOriginal } from '@www/counter/sale/payments/returned-original';
import { SaleSaver } from '@www/counter/sale/sale-saver';
import { TransactService } from '@www/counter/sale/transact-service';
import { EventActions, FIRES } from '@www/counter/saved-transaction/actions/event-actions';
import { environment } from '@www/environments/environment';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import type { Standing } from '@www/payments/gate/newer-version';
import { registerActionsForTransaction } from '../register-actions/offered-actions';
import { OpenSummaries } from '../summary/open-summaries';
import { addClosingStatus, hasUnsavedStatus, stampForSave, stockedLines, takeOverStock } from './save-steps';

/** The one place where a sale built in the cart becomes a saved transaction. */
@Injectable({ providedIn: 'root' })
export class SaleCloser {
  readonly #credits = inject(CreditReturns);
  readonly #email = inject(EmailServiceProvider);
  readonly #errorQueue = inject(ErrorQueueProvider);
  readonly #events = inject(EventActions);
  readonly #log = inject(LogProvider);
  readonly #original = inject(ReturnedOriginal);
  readonly #router = inject(Router);
  readonly #saver = inject(SaleSaver);
  readonly #state = inject(StateProvider);
  readonly #summaries = inject(OpenSummaries);
  readonly #transact = inject(TransactService);

  /** Whether the sale is still what the page shows. If not, the cashier has been told, and it has been seen to. */
  async isUpToDate(sale: Transaction): Promise<boolean> {
    const dueBefore = sale.TotalDue;
    const standing = await this.#transact.catchUp(sale);
    if (standing === 'voided') await this.#save(sale);
    if (standing !== 'arrived') return standing === 'current';
    if (!sale.TotalDue) await this.#save(sale, Status.PAID, standing);
    return sale.TotalDue === dueBefore && !!dueBefore;
  }

  /**
   * Saves the sale with its closing status and opens the summary. When the save fails, the statuses and the stock are
   * as before and only the payments stay, so it can be tried again by any road: at once, from the cart, after a reload.
   */
  async submitTransaction(sale: Transaction, status: Status): Promise<void> {
    this.#log.log('Saving transaction...');
    const mayOwe = status === Status.ONACCOUNT || status === Status.LAYBY;
    const standing = await this.#transact.catchUp(sale, { mayOwe });
    if (standing === 'voided') await this.#save(sale);
    else if (standing === 'current' || standing === 'arrived') await this.#save(sale, status, standing);
  }

  async #save(sale: Transaction, status?: Status, standing?: Standing): Promise<void> {
    const prepare = () => {
      if (status && !(standing === 'arrived' && sale.hasStatus(status))) this.#prepare(sale, status);
      this.#log.log(`Transaction due date time: ${sale.DueDateTime?.format() ?? ''}`);
    };
    takeStock(sale);

    const wasDone = sale.hasStatus(Status.DONE);
    const saved = await this.#saver.close(sale, { prepare, onNoResult: () => this.#reportLostSave() });
    if (saved && saved !== 'overtaken') return this.finish(sale, saved, { wasDone });
    takeStock(sale, -1);
    sale.refreshCalculations();
    if (saved === 'overtaken') await this.submitTransaction(sale, status ?? Status.PAID);
  }

  #prepare(sale: Transaction, status: Status): void {
    if (sale.Customer && !sale.Customer.InsertedByUserId) {
      this.#log.log('Inserting a new customer along with the order');
      sale.Customer.InsertedByUserId = this.#state.currentStoreUser?.UserId;
    }
    const isEditedDrop = sale.TransactionType === TransactionType.DropDelivery && hasUnsavedStatus(sale, Status.EDITED);
    if (isEditedDrop && sale.DeliveryDateTime) {
      sale.DueDateTime = sale.DeliveryDateTime;
      sale.TransactionType = this.#state.currentTransactionType = TransactionType.Invoice;
    }
    sale.addInitialStatus();
    addClosingStatus(sale, status);
    stampForSave(sale, this.#state);
  }

  /** All that follows once the sale is stored, up to its summary. */
  async finish(sale: Transaction, saved: SavedTransaction, { wasDone = true } = {}): Promise<void> {
    this.#saver.noteClosed(sale);
    // Only this till knows what change it gave, and the messages about the sale may tell it.
    const stored = sale.remade({ ...saved, totalChangeDue: sale.totalChangeDue });
    takeOverStock(stored, this.#state.Store);
    const { paidWhenCompleted: paidBefore } = sale;
    const paidNow = paidForGoods(stored, this.#state.Store?.PaymentMethods);
    const wasCompleted = paidBefore !== undefined && paidNow <= paidBefore;
    void this.#events.fire(stored, FIRES.saleClosed(stored, { wasCompleted }));
    void this.#events.run(stored, FIRES.goodsTakenOff(stored, { wasDone }));
    this.#log.log('Transaction saved.');
    const broughtBack = sale.TransactionDetails;
    sale.updateFrom(saved);
    sale.noteGoods();
    void this.#credits.returnAll(sale);
    void this.#original.mark(sale, broughtBack);

    const actions = registerActionsForTransaction(sale, !!this.#state.convertingTransaction, this.#state);
    await this.#summaries.open({ sale, actionIds: actions.map(({ Id }) => Id), changeDue: sale.totalChangeDue });
    // The pay page of a saved sale is nothing to go back to.
    await this.#router
      .navigateByUrl(joinRoute(this.#state.appRoot, 'transact/summary'), { replaceUrl: true })
      .catch((error: unknown) => this.#log.handleError(error));
  }

  #reportLostSave(): void {
    this.#log.log(`Error saving the transaction. The result is null. Software version: ${this.#state.version}`);
    const report = JSON.stringify(this.#errorQueue.Logs);
    this.#errorQueue.Logs = [];
    if (environment.production) this.#email.sendLog(report);
  }
}

function takeStock(sale: Transaction, times: 1 | -1 = 1): void {
  for (const line of stockedLines(sale)) line.Item.Stock = stockLess(line.Item.Stock, times * unitsSold(line));
}
