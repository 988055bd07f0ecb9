import { inject, Injectable } from '@angular/core';
import { type Params, Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { joinRoute } from '@core/routing/join-route';
import type { InHand, SaleTask } from '@core/state/in-hand';
import { StateProvider } from '@core/state/state-provider';
import type { EditAction } from '@core/state/state-records';
import { TransactionType } from '@core/state/transaction-type';
import { ViewSize } from '@core/state/view-size';
import { SyncStatus } from '@core/storage/sync-status';
import { dayjs } from '@core/utilities/dates';
import type { Contact } from '@model/contact/contact';
import type { QueuedServiceRequest } from '@model/kiosk/queued-service-request';
import { ModelFactory } from '@model/model-factory';
import { keepAgreedPrices, paidForGoods } from '@model/transaction/agreed-prices';
import { handOn } from '@model/transaction/handed-on';
import { giveLinesOwnPrices } from '@model/transaction/own-prices';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { UNSAVED_CARD_PAYMENT } from '@www/payments/charging/unsaved-card-payment';
import { firstValueFrom, Subject } from 'rxjs';
import { SavedTransactions } from '../actions/saved-transactions';
import { removeFirstStatus } from '../actions/status-rows';
import { Duplicator } from './duplicator';

interface NewSaleOptions {
  serviceRequest?: QueuedServiceRequest;
}

/** Makes a saved transaction, or one derived from it, the current sale. Nothing is saved until that is paid. */
@Injectable({ providedIn: 'root' })
export class CartOpener {
  readonly #state = inject(StateProvider);
  readonly #router = inject(Router);
  readonly #saved = inject(SavedTransactions);
  readonly #duplicator = inject(Duplicator);
  readonly #factory = inject(ModelFactory);
  readonly #dialogs = inject(DialogProvider);
  readonly #toasts = inject(ToastProvider);

  readonly navigated = new Subject<void>();

  async edit(shown: Transaction, editAction: EditAction): Promise<void> {
    if (this.refuseWhileCardIsCharged()) return;
    const inHand = this.#state.inHand();
    const sale = await this.#reload(shown, inHand, { forEdit: true });
    if (!sale) return;
    // The caller offered it for a transaction that still stood. What a part return has left owing can be paid.
    if (editAction !== 'Pay' && !shown.IsVoided && this.#saved.refuseReversed(shown, sale)) return;

    // What was parked goes on as what it is.
    const isConverted = ['Convert', 'Pay'].includes(editAction) && sale.TransactionType !== TransactionType.Invoice;
    const wasParked = editAction !== 'Edit' && removeFirstStatus(sale, Status.PARKED);
    if (editAction === 'Edit') {
      sale.addStatus(Status.EDITED);
      sale.addEditHistory();
    } else if (isConverted) {
      this.#convertToInvoice(sale);
    } else if (!wasParked) {
      lockLines(sale);
    }
    // Paid at the till, a booking was completed before its customer came. They hear of its conversion as of a new sale.
    const isYetToCome = isConverted && sale.work === 'untracked' && !sale.IsCollectedByCustomer;
    const wasCompleted = removeFirstStatus(sale, Status.COMPLETED) && !isYetToCome;
    const paidWhenCompleted = wasCompleted ? paidForGoods(sale, this.#state.Store?.PaymentMethods) : undefined;
    handOn(sale, wasParked ? 'Continue' : editAction, { store: this.#state.Store });
    Object.assign(sale, { isExisting: true, paidWhenCompleted });

    if (!(await this.#routeToCart())) return;
    if (isConverted) this.#state.currentTransactionType = TransactionType.Invoice;
    await this.#makeCurrent(sale, inHand, { editAction, convertingTransaction: isConverted ? sale : undefined });
  }

  async duplicate(shown: Transaction): Promise<void> {
    if (this.refuseWhileCardIsCharged()) return;
    const inHand = this.#state.inHand();
    const original = await this.#reload(shown, inHand);
    if (!original) return;

    const sale = await this.#duplicator.newSaleLike(original);
    if (!(await this.#routeToCart())) return;
    await this.#makeCurrent(sale, inHand, {});
  }

  async newSaleFor(customer: Contact, options?: NewSaleOptions): Promise<void> {
    const sale = this.#factory.createTransaction();
    sale.Customer = customer;
    sale.CustomerId = customer.ContactId;
    await this.startSale(sale, options);
  }

  /** Opens the cart on a new sale. False when it was refused. */
  async startSale(sale: Transaction, { serviceRequest }: NewSaleOptions = {}): Promise<boolean> {
    const inHand = this.#state.inHand();
    if (this.refuseWhileCardIsCharged() || !(await this.#routeTo('transact/cart'))) return false;
    return this.#makeCurrent(sale, inHand, { currentServiceRequest: serviceRequest });
  }

  async refundReturn(shown: Transaction): Promise<void> {
    if (this.refuseWhileCardIsCharged()) return;
    const inHand = this.#state.inHand();
    const returning = await this.#reload(shown, inHand, { forEdit: true });
    if (!returning || this.#saved.refuseReversed(shown, returning)) return;
    // It was offered for an order that was paid, and only paid money can go back.
    if (returning.TotalDue > Math.max(0, shown.TotalDue)) {
      this.#saved.refill(shown, returning);
      this.#toasts.toastError(`${returning.TransactionIds} was changed on another device, and is not paid in full.`);
      return;
    }

    returning.addStatus(Status.RETURNED);
    const counter = returning.getVoidedTransaction(Status.RETURNED);
    // Perhaps only a part comes back, and with it its part of the amount.
    if (counter.SurchargeDiscountAmount) giveLinesOwnPrices(counter);
    const { TransactionId: transactionId, TransactionIds: number } = returning;
    const { TotalCalculatedIncludingTax: total, TotalPaid: paid } = returning;
    // Offline, nobody else dates it.
    counter.TransactionDateTime = dayjs();
    const paidBy = returning.Payments.flatMap(({ PaymentMethodId }) => PaymentMethodId ?? []);
    counter.returnedSale = { transactionId, number, total, paid, paidBy };
    keepAgreedPrices(counter);
    if (await this.#routeToCart())
      await this.#makeCurrent(counter, inHand, { returnOrRefundingTransaction: returning });
  }

  /** @param inPlaceOf what was in hand when the user asked for it. False when they have begun another sale since. */
  async openToPay(sale: Transaction, inPlaceOf = this.#state.inHand()): Promise<boolean> {
    sale.isExisting = true;
    handOn(sale, 'Pay', { store: this.#state.Store });
    sale.noteGoods();
    lockLines(sale);
    // The pay page leaves again when it finds no sale.
    return (await this.#makeCurrent(sale, inPlaceOf, { editAction: 'Pay' })) && this.#routeTo('transact/pay');
  }

  /** The current sale must not be replaced while it is the only record of a charge. */
  refuseWhileCardIsCharged(): boolean {
    if (!this.#state.currentTransaction?.HasUnsavedCardPayment) return false;
    this.#toasts.toastError(UNSAVED_CARD_PAYMENT);
    return true;
  }

  /** Null also for a user who has gone on meanwhile, to another page or to the next customer's sale. */
  async #reload(
    { TransactionId }: Transaction,
    inHand: InHand,
    options?: { forEdit: boolean },
  ): Promise<Transaction | null> {
    const address = this.#router.url;
    const sale = await this.#saved.reload(TransactionId, options);
    return this.#router.url === address && sale && this.#mayReplace(inHand, sale) ? sale : null;
  }

  #mayReplace(inHand: InHand, { TransactionIds }: Transaction): boolean {
    const mayReplace = this.#state.isCartStill(inHand);
    if (!mayReplace) this.#toasts.toast(`${TransactionIds || 'The sale'} was not opened: the cart is in use by now.`);
    return mayReplace;
  }

  #convertToInvoice(sale: Transaction): void {
    const isDelivered = [TransactionType.PickupDelivery, TransactionType.DropDelivery].includes(sale.TransactionType);
    if (isDelivered && sale.DeliveryDateTime) sale.DueDateTime = sale.DeliveryDateTime;
    sale.TransactionType = TransactionType.Invoice;
    // Whoever invoices what was asked for online has agreed to it.
    sale.Confirmed = true;
    sale.wasMadeAt = sale.TransactionDateTime.toISOString();
    sale.TransactionDateTime = dayjs();
    sale.InsertedBy ||= this.#state.currentStoreUser?.UserId;
    sale.addStatus(Status.CONVERTED);
  }

  #routeToCart(): Promise<boolean> {
    const isNarrow = (this.#state.currentViewSize ?? ViewSize.XS) < ViewSize.MD;
    return this.#routeTo('transact/cart', { showcart: isNarrow });
  }

  /** False when a guard led elsewhere. */
  async #routeTo(page: string, queryParams?: Params): Promise<boolean> {
    const route = joinRoute(this.#state.appRoot, page);
    this.#dialogs.closeAll();
    await this.#router.navigate([route], { queryParams });
    const hasArrived = this.#router.url.includes(route);
    if (hasArrived) this.navigated.next();
    return hasArrived;
  }

  /** The cart is opened first, because leaving the summary page clears all of this. */
  async #makeCurrent(sale: Transaction, inPlaceOf: InHand, task: SaleTask): Promise<boolean> {
    if (!this.#mayReplace(inPlaceOf, sale)) return false;
    sale.SyncStatus = SyncStatus.Modified;
    sale.LastGroupId = Math.max(0, ...sale.TransactionDetails.map(({ GroupId }) => GroupId));
    this.#state.putInHand({ currentTransaction: sale, ...task }, inPlaceOf);
    await firstValueFrom(sale.persistChanges());
    return true;
  }
}

function lockLines(sale: Transaction): void {
  for (const line of sale.TransactionDetails) line.isEditable = false;
}
