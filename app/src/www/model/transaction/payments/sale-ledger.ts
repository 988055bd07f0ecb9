/*
 * Works out the loyalty-point and store-credit rows that belong to a sale's payments, and adds,
 * cancels or reverses them in the sale's own lists. Points are derived again from the payment
 * method's terms and the sale's present parties whenever they are needed, since a row holds no
 * link to its payment. Unsaved rows can therefore be dropped by matching their content or
 * position, while saved ones are answered with a row of the opposite sign. A payment takes store
 * credit as a negative amount, and a refund gives it as a positive one.
 */
import type { ModelServices } from '../../model-services';
import { type PaymentMethod, PaymentMethodUse } from '../../payment-method/payment-method';
import type { InStoreCredit } from '../in-store-credit';
import { isUnsavedRow, LedgerNotes } from '../ledger';
import { roundToCents } from '../line-amounts';
import type { LoyaltyPoint } from '../loyalty-point';
import type { Payment } from '../payment';
import type { Transaction } from '../transaction';
import { loyaltyEntries, type LoyaltyParties } from './loyalty';

/**
 * Either list may be absent, which voidCompensation reads as empty; it returns an empty object
 * when nothing may be restored.
 */
export type LedgerSource = Partial<Pick<Transaction, 'InStoreCredits' | 'LoyaltyPoints'>>;

/** Keeps a transaction's point and credit rows in step with its payments. */
export class SaleLedger {
  constructor(
    private readonly sale: Transaction,
    private readonly services: ModelServices,
  ) {}

  /**
   * Builds rows without adding them. A method with both ratios gives two, one earned and one
   * spent, and a negative amount turns their signs round.
   */
  loyaltyRowsFor(method: PaymentMethod | undefined, amount: number): LoyaltyPoint[] {
    if (method?.UsedFor !== PaymentMethodUse.Loyalty) return [];
    return loyaltyEntries(this.sale, method, amount).map((entry) => this.pointsRow(entry));
  }

  /**
   * Expects the amount actually paid, after change. A payment of 20 from store credit adds a row
   * of -20, a refund of 5 to it a row of 5.
   */
  addRowsFor(method: PaymentMethod, amount: number): void {
    const { sale } = this;
    sale.LoyaltyPoints.push(...this.loyaltyRowsFor(method, amount));
    if (method.UsedFor !== PaymentMethodUse.StoreCredit) return;
    const Notes = amount < 0 ? LedgerNotes.REFUND_TO_STORE_CREDIT : LedgerNotes.STORE_CREDIT_PAYMENT;
    sale.InStoreCredits.push(
      this.creditRow({ ContactId: sale.Customer?.ContactId, Amount: roundToCents(-amount), Notes }),
    );
  }

  /** The rows of an unsaved payment are dropped; those of a saved one are booked back. */
  removePointsFor(payment: Payment): void {
    // The rows to drop are worked out anew, so they are found only if the sale's parties and the
    // method's terms still give the contact and points that were booked.
    if (payment.Id) this.sale.LoyaltyPoints.push(...this.returnedRows([payment]).LoyaltyPoints);
    else for (const row of this.loyaltyRowsFor(payment.PaymentMethod, payment.Amount)) this.dropUnsavedPoints(row);
  }

  /** What the payments have earned goes from whoever the sale was for to whoever it is for now. Points that were spent stay. */
  movePoints(payments: readonly Payment[], before: LoyaltyParties): void {
    for (const { PaymentMethod: method, Amount } of payments) {
      // A method that charges points is passed over entirely, even if it also lets points be
      // collected.
      if (method?.UsedFor !== PaymentMethodUse.Loyalty || method.LoyaltyPointClaimRatio) continue;
      const earned = loyaltyEntries(before, method, Amount);
      const rows = loyaltyEntries(this.sale, method, Amount);
      // Without a claim ratio there is at most one row on each side, so comparing the first is
      // enough. Nobody before and nobody now also counts as unchanged.
      if (earned.at(0)?.ContactId === rows.at(0)?.ContactId) continue;
      const Notes = LedgerNotes.RETURNED_PAYMENT;
      for (const { ContactId, Points } of earned) this.addPoints({ ContactId, Points: -Points, Notes });
      for (const row of rows) this.addPoints(row);
    }
  }

  /** The rows that book back what these saved payments have moved. */
  returnedRows(payments: readonly Payment[]): Required<LedgerSource> {
    // Nothing is added to the sale here; the caller takes the lists it needs. Points change sign,
    // whereas credit keeps the payment's amount, because a payment of 20 had been booked as -20.
    const Notes = LedgerNotes.RETURNED_PAYMENT;
    return {
      LoyaltyPoints: payments
        .flatMap(({ PaymentMethod: method, Amount }) => this.loyaltyRowsFor(method, Amount))
        .map(({ ContactId, Points }) => this.pointsRow({ ContactId, Points: -Points, Notes })),
      InStoreCredits: payments
        .filter(({ PaymentMethod: method }) => method?.UsedFor === PaymentMethodUse.StoreCredit)
        .map(({ Amount }) => this.creditRow({ ContactId: this.sale.Customer?.ContactId, Amount, Notes })),
    };
  }

  /** Credit rows do not name their payment, so the unsaved ones are paired by position. */
  removeCreditFor(payment: Payment): void {
    if (payment.Id || payment.PaymentMethod?.UsedFor !== PaymentMethodUse.StoreCredit) return;
    const { sale } = this;
    // The payment must still be on the sale when this is read, or it has no position.
    const payments = sale.unsavedStoreCreditPayments;
    const rows = sale.InStoreCredits.filter(isUnsavedRow);
    const position = payments.indexOf(payment);

    if (position >= 0 && payments.length === rows.length) {
      // Compared by identity, so that another row of the same amount stays.
      sale.InStoreCredits = sale.InStoreCredits.filter((row) => row !== rows[position]);
      return;
    }
    console.warn(
      `In-store credit rows (${rows.length}) do not pair with the unsaved store-credit payments (${payments.length}) on transaction ${sale.TransactionIds} - reconciling by count instead.`,
    );
    // Keeps as many rows, from the oldest on, as there are other unsaved credit payments. With two
    // rows and this payment alone, that is none, and both go. Reversing affects just the order of
    // the warnings.
    const surplus = rows.slice(payments.filter((other) => other !== payment).length).reverse();
    for (const { Amount } of surplus) {
      console.warn(`Dropped a surplus unsaved in-store credit row of ${Amount} on transaction ${sale.TransactionIds}.`);
    }
    sale.InStoreCredits = sale.InStoreCredits.filter((row) => !surplus.includes(row));
  }

  /** The rows that undo the source's when this sale is voided. */
  voidCompensation(source: LedgerSource): LedgerSource {
    const { Customer, CustomerId, TransactionId } = this.sale;
    if (!Customer) {
      console.warn(
        `Void: transaction ${TransactionId} has no customer - in-store credit and loyalty points were not restored.`,
      );
      return {};
    }
    // The customer object and the id on the sale can disagree after a change of customer, and then
    // it is unclear whose balance to restore.
    if (Customer.ContactId !== CustomerId) {
      console.warn(
        `Void: transaction ${TransactionId} carries a different customer than the sale - ledger was not restored.`,
      );
      return {};
    }
    const Notes = LedgerNotes.VOID_COMPENSATION;
    // Each new row goes to the contact named on the row it undoes, so -20 of credit is answered
    // with 20 for that same contact. Rows of zero have nothing to undo.
    return {
      InStoreCredits: (source.InStoreCredits ?? [])
        .filter((row) => row.Amount)
        .map(({ ContactId, Amount }) => this.creditRow({ ContactId, Amount: roundToCents(-Amount), Notes })),
      LoyaltyPoints: (source.LoyaltyPoints ?? [])
        .filter((row) => row.Points)
        .map(({ ContactId, Points }) => this.pointsRow({ ContactId, Points: -Points, Notes })),
    };
  }

  private dropUnsavedPoints({ ContactId, Points, Notes }: LoyaltyPoint): void {
    const { LoyaltyPoints: rows, TransactionIds } = this.sale;
    // Notes are compared too, so a returned row is not mistaken for a collected one. One match
    // goes per call; a second, equal row belongs to another payment.
    const index = rows.findIndex(
      (row) => isUnsavedRow(row) && row.ContactId === ContactId && row.Points === Points && row.Notes === Notes,
    );
    if (index >= 0) {
      rows.splice(index, 1);
    } else {
      console.warn(
        `No unsaved loyalty row of ${Points} points to drop for the removed payment on transaction ${TransactionIds}.`,
      );
    }
  }

  /** An unsaved row that says the opposite goes instead. */
  private addPoints(entry: Pick<LoyaltyPoint, 'ContactId' | 'Points' | 'Notes'>): void {
    const { LoyaltyPoints: rows } = this.sale;
    // Notes are left out of the comparison, since opposite rows usually carry different ones. A
    // saved row is never removed here; its opposite is added beside it.
    const index = rows.findIndex(
      (row) => isUnsavedRow(row) && row.ContactId === entry.ContactId && row.Points === -entry.Points,
    );
    if (index >= 0) rows.splice(index, 1);
    else rows.push(this.pointsRow(entry));
  }

  private pointsRow(fields: Pick<LoyaltyPoint, 'ContactId' | 'Points' | 'Notes'>): LoyaltyPoint {
    const { modelFactory, stateProvider } = this.services;
    return Object.assign(modelFactory.createLoyaltyPoint(), fields, { CompanyId: stateProvider.Store?.CompanyId });
  }

  private creditRow(fields: Pick<InStoreCredit, 'ContactId' | 'Amount' | 'Notes'>): InStoreCredit {
    const row = this.services.modelFactory.createInStoreCredit();
    return Object.assign(row, fields, { AddedByUserId: this.sale.actingUserId });
  }
}
