import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Item } from '@model/catalogue/item';
import {
  autoAddedIds,
  isCardMethod,
  type PaymentMethod,
  PaymentMethodUse,
  spendsBalance,
} from '@model/payment-method/payment-method';
import { isOfReturnedSale } from '@model/transaction/add-line';
import { numeric, roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { balanceLeft, exceedsCap } from '@www/payments/gate/payment-verdict';
import { PaymentAttempt } from './payment-attempt';

const POINTS_CAP_TOAST_MS = 7000;
const CHANGED_AMOUNT_TOAST_MS = 5000;
const NO_BALANCE_SWITCH =
  'A payment cannot be changed to or from points or in-store credit. Delete it and take the payment again.';

/** What happens to a sale around a payment, whichever screen takes it: caps, and the items that a method adds. */
@Injectable({ providedIn: 'root' })
export class PaymentRules {
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** Whether the customer has the points or credit left; if not, says how much they have. */
  checkMethodBalances(sale: Transaction, method: PaymentMethod, amount: number): boolean {
    if (!spendsBalance(method)) return true;
    const { money, points } = balanceLeft(sale, method);
    if (points === undefined) {
      if (roundToCents(amount) <= money) return true;
      this.#toasts.toast(`Maximum amount can be paid by in-store credit is:${this.#money(money)}`);
    } else {
      if (roundToCents(Math.abs(numeric(method.LoyaltyPointClaimRatio)) * amount) <= points) return true;
      const text = `Maximum amount can be paid by points is: ${this.#money(money)}`;
      this.#toasts.toast(text, '', POINTS_CAP_TOAST_MS);
    }
    return false;
  }

  /** Points and in-store credit are capped as cards are. */
  exceedsCardCap(sale: Transaction, method: PaymentMethod, amount: number): boolean {
    return exceedsCap(method, amount, sale.TotalDue);
  }

  toastCardCapped(amount: number, method?: PaymentMethod): void {
    const kind = !method || isCardMethod(method) ? 'card' : method.Name;
    const text = `Amount to pay has been updated to ${this.#money(amount)} - ${kind} payments cannot exceed the amount due.`;
    this.#toasts.toast(text, '', CHANGED_AMOUNT_TOAST_MS);
  }

  /**
   * Adds what the method charges for, such as a card fee. Never fails.
   * @param amountNow the amount being paid, which follows the amount due until the cashier types one
   */
  async addPaymentMethodItems(
    sale: Transaction,
    method: PaymentMethod,
    amountNow: () => number,
    attempt: PaymentAttempt,
  ): Promise<void> {
    Object.assign(attempt, new PaymentAttempt());
    try {
      const items = amountNow() < 0 ? [] : this.#itemsOf(method);
      if (!items.length) return;
      if (method.AutoAddItemSettings.Confirmation && !(await this.#confirm(method, items))) return;

      const before = roundToCents(amountNow());
      const base = Math.min(amountNow(), sale.TotalDue);
      for (const item of items) this.#charge(sale, item, base, attempt);
      sale.refreshCalculations();
      if (roundToCents(amountNow()) === before) return;
      const text = `Total amount to pay has been updated to ${this.#money(amountNow())}`;
      this.#toasts.toast(text, '', CHANGED_AMOUNT_TOAST_MS);
    } catch (error) {
      this.#log.handleError(error);
    }
  }

  reversePaymentMethodItems(sale: Transaction, attempt: PaymentAttempt): void {
    sale.TransactionDetails = sale.TransactionDetails.filter((line) => !attempt.addedItems.includes(line));
    for (const { transactionDetail, previousPrice, previousOriginalPrice } of attempt.repricedItems) {
      transactionDetail.Price = previousPrice;
      transactionDetail.OriginalPrice = previousOriginalPrice;
    }
    Object.assign(attempt, new PaymentAttempt());
    sale.refreshCalculations();
  }

  /** Takes a payment off with its ledger rows and its fees. After `true` the caller saves the sale locally. */
  removePayment(sale: Transaction, payment: Payment): boolean {
    if (!sale.Payments.includes(payment)) return false;
    const method = payment.PaymentMethod;
    if (payment.Id && method?.UsedFor === PaymentMethodUse.StoreCredit) {
      if (!payment.Amount) return false;
      sale.RemovedInStoreCredits.push(payment);
    }
    noteReplaced(sale, payment);
    // Change is given on the last payment only.
    if (payment === sale.Payments.at(-1)) sale.totalChangeDue = 0;
    sale.removePayment(payment);
    this.updateFees(sale, method);
    return true;
  }

  /** Call it after a payment by the method has gone: what it charges for, such as a card fee, goes too. */
  updateFees(sale: Transaction, method: PaymentMethod | undefined): void {
    for (const itemId of autoAddedIds(method)) this.#followPayments(sale, itemId);
    sale.refreshCalculations();
  }

  /** Corrects a payment's method, and the points that it has earned. Spending a balance has to pass the gate instead. */
  changeMethod(sale: Transaction, payment: Payment, method: PaymentMethod): void {
    if (payment.PaymentMethodId === method.PaymentMethodId) return;
    if ([payment.PaymentMethod, method].some(spendsBalance)) {
      this.#toasts.toast(NO_BALANCE_SWITCH, '', POINTS_CAP_TOAST_MS);
      return;
    }
    noteReplaced(sale, payment);
    sale.removeLoyaltyPointsFor(payment);
    payment.PaymentMethodId = method.PaymentMethodId;
    sale.LoyaltyPoints.push(...sale.loyaltyRowsFor(method, payment.Amount));
  }

  paymentsThroughMethodsWithItem(sale: Transaction, itemId: string): number {
    const payments = sale.Payments.filter((payment) => autoAddedIds(payment.PaymentMethod).includes(itemId));
    return sumOf(payments, (payment) => payment.Amount);
  }

  #itemsOf(method: PaymentMethod): Item[] {
    const ids = autoAddedIds(method);
    const items = ids.flatMap((id) => this.#state.Store?.getItem(id) ?? []);
    if (items.length < ids.length) {
      this.#toasts.toast(`${method.Name} is set to auto-add an item that no longer exists. The item was skipped.`);
    }
    return items;
  }

  #confirm(method: PaymentMethod, items: Item[]): Promise<boolean> {
    const names = items.map((item) => item.Name).join(', ');
    const text = `${escapeHtml(method.Name)} payment method adds ${escapeHtml(names)} to the transaction. Would you like to proceed with adding?`;
    return this.#dialogs.confirm({ title: `Add ${names}?`, text, yes: `Yes, add ${names}`, no: 'No, do not add' });
  }

  /** A fixed price is charged once for the sale; a percentage on all that is paid through such methods. */
  #charge(sale: Transaction, item: Item, base: number, attempt: PaymentAttempt): void {
    const present = chargedLines(sale, item.ItemId).at(0);
    if (!present) {
      const line = item.makeTransactionDetail(0, 1, sale);
      setPrice(line, item.CalculatecPricePercentage ? shareOf(base, item) : item.RetailPrice);
      // Not as what is ordered, which an appointment would make time for.
      sale.TransactionDetails.push(line);
      attempt.addedItems.push(line);
    } else if (item.CalculatecPricePercentage) {
      const { Price: previousPrice, OriginalPrice: previousOriginalPrice } = present;
      attempt.repricedItems.push({ transactionDetail: present, previousPrice, previousOriginalPrice });
      setPrice(present, shareOf(this.paymentsThroughMethodsWithItem(sale, item.ItemId) + base, item));
    }
  }

  #followPayments(sale: Transaction, itemId: string): void {
    const paid = this.paymentsThroughMethodsWithItem(sale, itemId);
    const charged = chargedLines(sale, itemId);
    if (roundToCents(paid) === 0) {
      sale.TransactionDetails = sale.TransactionDetails.filter((line) => !charged.includes(line));
      return;
    }
    const item = this.#state.Store?.getItem(itemId);
    const line = charged.at(0);
    if (line && item?.CalculatecPricePercentage) setPrice(line, shareOf(paid, item));
  }

  #money(amount: number): string {
    return this.#utilities.formatCurrency(amount, true);
  }
}

/** Others may have corrected or deleted it meanwhile, and only what was done here must count as this cashier's. */
function noteReplaced(sale: Transaction, payment: Payment): void {
  const { Id, TenderId, PaymentMethodId, Amount, RegisterId, ProcessorRef } = payment;
  (sale.removedPayments ??= []).push({ Id, TenderId, PaymentMethodId, Amount, RegisterId, ProcessorRef });
}

/** A fee that comes back with a return stays as it was paid. */
function chargedLines(sale: Transaction, itemId: string): TransactionDetail[] {
  return sale.TransactionDetails.filter((line) => line.ItemId === itemId && !isOfReturnedSale(sale, line));
}

function shareOf(amount: number, { CalculatecPricePercentage = 0 }: Item): number {
  return roundToCents((amount * CalculatecPricePercentage) / 100);
}

function setPrice(line: TransactionDetail, price: number): void {
  line.Price = line.OriginalPrice = price;
}
