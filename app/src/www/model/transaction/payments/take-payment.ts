/*
 * Records money handed over for a sale as a payment and brings the rest of the sale into line with
 * it. The due is refreshed first, the tender is divided into payment and change, and then the
 * payment is added, the shares are split and the ledger rows are booked, in that order. The totals
 * are refreshed once more before the sale is kept locally.
 */
import { dayjs } from '@core/utilities/dates';
import { newGuid } from '@core/utilities/guid';
import type { ConfigType } from 'dayjs';
import type { ModelServices } from '../../model-services';
import { type PaymentMethod, PaymentMethodUse } from '../../payment-method/payment-method';
import { sameKindIn } from '../../payment-method/store-methods';
import type { Payment } from '../payment';
import type { Transaction } from '../transaction';
import { applyTender, paymentShares } from './payment-shares';
import { SaleLedger } from './sale-ledger';

interface Tender {
  amount: number;
  /**
   * May be replaced by what sameKindIn finds among the store's methods, so later steps read
   * tender.method.
   */
  method: PaymentMethod;
  persist: boolean;
  time?: ConfigType;
}

/** Adds a payment with its shares and ledger rows; false when it is refused. */
export function takePayment(sale: Transaction, services: ModelServices, taken: Tender): boolean {
  const { logProvider, stateProvider } = services;
  const tender = { ...taken, method: sameKindIn(sale.StoreId, taken.method, stateProvider.Store?.PaymentMethods) };
  if (tender.method.UsedFor === PaymentMethodUse.StoreCredit && !sale.Customer) {
    logProvider.log(`Store-credit payment refused: transaction ${sale.TransactionIds} has no customer.`);
    return false;
  }

  // A stale amount due would turn part of the payment into change.
  sale.refreshCalculations();
  // 50 on a due of 45.5 gives 45.5 paid and 4.5 change.
  const { paid, change } = applyTender(tender.amount, sale.TotalDue);
  sale.totalChangeDue = change;

  // Tests what was handed over, not what was paid: money given when nothing is due still leaves a
  // payment of 0.
  if (tender.amount) {
    sale.Payments.push(newPayment(sale, services, { ...tender, amount: paid }));
    // Runs after the push so that the new payment gets its shares too.
    splitPayments(sale, services);
    new SaleLedger(sale, services).addRowsFor(tender.method, paid);
    sale.refreshCalculations();
  }
  if (tender.amount && tender.persist) {
    const note = `Payment added to the transaction - ${sale.TransactionIds} - and persisted`;
    sale.keepLocally(() => logProvider.log(note));
  }
  logProvider.log(sale.TotalDue);
  return true;
}

function newPayment(sale: Transaction, services: ModelServices, { amount, method, time }: Tender): Payment {
  const payment = services.modelFactory.createPayment();
  payment.TenderId = newGuid();
  payment.Amount = amount;
  payment.PaymentMethodId = method.PaymentMethodId;
  payment.RegisterId = services.stateProvider.currentRegister?.RegisterId ?? null;
  payment.ReceivedByUserId = sale.actingUserId;
  // Otherwise the payment keeps the moment it was created.
  if (time) payment.PaymentDateTime = dayjs(time);
  if (sale.ProcessorReceipt) payment.ProcessorReceipt = sale.ProcessorReceipt;
  if (sale.ProcessorRef) payment.ProcessorRef = sale.ProcessorRef;
  return payment;
}

/** Splits every payment anew into the sale's category and tax shares. */
export function splitPayments(sale: Transaction, { modelFactory }: ModelServices): void {
  // Payments of 0 have nothing to share out and are left as they are.
  for (const payment of sale.Payments.filter(({ Amount }) => Amount)) {
    const { categories, taxes } = paymentShares(sale, payment.Amount);
    // Id is kept, so a saved payment still counts as saved.
    payment.PaymentId = undefined;
    payment.PaymentCategories = categories.map((share) => Object.assign(modelFactory.createPaymentCategory(), share));
    payment.PaymentTaxes = taxes.map((share) => Object.assign(modelFactory.createPaymentTax(), share));
  }
}
