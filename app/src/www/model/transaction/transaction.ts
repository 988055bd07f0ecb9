import { untracked } from '@angular/core';
import type { TransactionType } from '@core/state/transaction-type';
import type { Row } from '@core/storage/row';
import { SyncStatus } from '@core/storage/sync-status';
import { hold, release } from '@core/storage/window-claims';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import type { NameValue } from '@core/utilities/name-value';
import { Utilities } from '@core/utilities/utilities';
import { environment } from '@www/environments/environment';
import { defer, firstValueFrom } from 'rxjs';
import type { StoreUser } from '../access/store-user';
import { extraDataSlots } from '../company/extra-field';
import { filled, type Source } from '../entity';
import type { ModelServices } from '../model-services';
import type { PaymentMethod } from '../payment-method/payment-method';
import { addLine } from './add-line';
import { followBookedLines } from './appointment';
import { copyAsNew, keepToSold, reversalOf, voidParked } from './copies';
import { withoutLine } from './line-groups';
import { customerGroupOf, taxesInForce } from './linked-group';
import type { LoyaltyPoint } from './loyalty-point';
import { judgeOffers } from './offers';
import type { Payment } from './payment';
import type { PaymentCategory } from './payment-category';
import type { PaymentTax } from './payment-tax';
import type { LoyaltyParties } from './payments/loyalty';
import { type LedgerSource, SaleLedger } from './payments/sale-ledger';
import { splitPayments, takePayment } from './payments/take-payment';
import { averageProcessed, collectedCount } from './progress';
import { rebuildTransaction, writeExtraData } from './rebuild-transaction';
import { cartOwners } from './saving/cart-owner';
import { goodsOf } from './saving/essence';
import { nextVersion } from './saving/next-version';
import { submit } from './saving/submit';
import { StatusHistory } from './statuses/status-history';
import { surchargeTooltip } from './surcharge-tooltip';
import { calculateTotals, categoryTotals, taxTotals } from './totals';
import type { TransactionDetail } from './transaction-detail';
import { TransactionDocuments } from './transaction-documents';
import { TransactionStatusCode } from './transaction-status';

/** A transaction as it was stored: plain data, to be rebuilt with `updateFrom`. */
export type SavedTransaction = Row<Transaction>;

/** Lets the screen finish setting up a new line before the sale is written. */
const ADD_LINE_WRITE_DELAY_MS = 100;

/** A sale, quote, booking or delivery order. Its layers: fields, facts, documents, and here its operations. */
export class Transaction extends TransactionDocuments {
  #pendingWrite?: ReturnType<typeof setTimeout>;
  #lastWrite?: Promise<unknown>;

  constructor(services: ModelServices, type: TransactionType) {
    super(services);
    const { Company, currentRegister } = services.stateProvider;
    this.TransactionType = type;
    this.Customer = currentRegister?.DefaultCustomerId ? (currentRegister.DefaultCustomer ?? null) : null;
    this.ExtraDataArray = extraDataSlots(Company?.ExtraFields, ExtraFieldTarget.Transaction);
  }

  /** The user at the counter or, on the customer's own pages, the one who made the sale. */
  get actingUserId(): string | undefined {
    return this.services.stateProvider.currentStoreUser?.UserId ?? this.InsertedByUser ?? undefined;
  }

  get IsEditable(): boolean {
    const lines = this.TransactionDetails;
    if (lines.length && !lines.some((line) => line.isEditable)) return false;
    const role = this.services.stateProvider.currentStoreUser?.Role;
    return !this.Id || !!(this.IsCompleted ? role?.canEditCompleted : role?.canEditTransaction);
  }

  /** Opened to be paid by somebody who may not edit it: it stays what it is, and whose it is. */
  get isOnlyPaid(): boolean {
    const isLocked = this.TransactionDetails.some((line) => !line.isEditable);
    return isLocked && !this.services.stateProvider.currentStoreUser?.Role?.canEditTransaction;
  }

  /** What the items' own taxes are replaced by for whoever buys today. */
  get ownTaxes(): string[] | undefined {
    const groupId = customerGroupOf(this);
    const group = this.services.stateProvider.contactGroups.find(({ ContactId }) => ContactId === groupId);
    return taxesInForce(this.Customer?.ContactPreferences, group?.ContactPreferences);
  }

  /** Never throws: after an error the transaction keeps what was rebuilt so far. */
  override updateFrom(source: Source, { recalculate = true } = {}): void {
    if (!source) return;
    try {
      rebuildTransaction(this, this.services, source);
      if (recalculate) this.refreshCalculations();
    } catch (error) {
      this.services.logProvider.handleError(error);
    }
  }

  // Totals

  /** Of the sale in hand, no more comes back than was sold, and only the offers that still hold stay. */
  refreshCalculations(): void {
    const { stateProvider } = this.services;
    // Untracked, so that an effect which recalculates does not wake itself.
    const isInHand = untracked(() => stateProvider.currentTransaction) === this;
    if (isInHand) {
      untracked(() => keepToSold(this, stateProvider.returnOrRefundingTransaction));
      judgeOffers(this);
    }
    Object.assign(this, calculateTotals(this));
    this.refreshAverageProcessed();
    this.refreshTotalCollected();
    if (isInHand) stateProvider.refreshTransaction();
  }

  /** Unless forced, the figure of a list row, or of a reversal, that has no processes of its own is kept. */
  refreshAverageProcessed(force = false): void {
    const isTakenOver =
      (!!this.Id || this.takesBack) &&
      this.AveragePercentProcessed > 0 &&
      this.TransactionDetails.every((line) => !line.Processes.length);
    if (force || !isTakenOver) this.Calc_AveragePercentProcessed = averageProcessed(this.TransactionDetails);
  }

  /** Unless forced, the figure of a list row that came without its collections is kept. */
  refreshTotalCollected(force = false): void {
    const isTakenOver = this.TransactionDetails.every((line) => !line.Collections.length);
    if (force || !isTakenOver || !this.TotalItemCollected)
      this.Calc_TotalItemCollected = collectedCount(this.TransactionDetails);
  }

  get PaymentTaxes(): PaymentTax[] {
    return this.getPaymentTaxes();
  }

  getPaymentTaxes(): PaymentTax[] {
    return taxTotals(this).map((total) => Object.assign(this.services.modelFactory.createPaymentTax(), total));
  }

  getPaymentCategories(): PaymentCategory[] {
    const { modelFactory } = this.services;
    return categoryTotals(this).map((total) => Object.assign(modelFactory.createPaymentCategory(), total));
  }

  get surchargeDiscountTooltip(): string {
    if (!this.TransactionSurchargeDiscount) return '';
    return surchargeTooltip(this.services, {
      percentage: this.SurchargeDiscountPercentage,
      amount: this.SurchargeDiscountAmount,
      labelId: this.SurchargeDiscountLabelId,
    });
  }

  // Editing

  /** Gives the line that it is on, which may be one that was there. */
  addTransactionDetail(line: TransactionDetail, { persist = true } = {}): TransactionDetail {
    const added = addLine(this, line);
    this.refreshCalculations();
    if (persist) {
      clearTimeout(this.#pendingWrite);
      this.#pendingWrite = setTimeout(() => this.keepLocally(), ADD_LINE_WRITE_DELAY_MS);
    }
    return added;
  }

  removeTransactionDetail(line: TransactionDetail): void {
    this.TransactionDetails = withoutLine(this.TransactionDetails, line);
    this.keepLocally();
  }

  setExtraField(value: string | null | undefined, entry: NameValue): void {
    if (value == null) return;
    entry.Value = value.replace(/['"]/g, '');
    this.addEditHistory();
    writeExtraData(this, this.services);
  }

  addEditHistory(user: StoreUser | null | undefined = this.services.stateProvider.currentStoreUser): void {
    if (!environment.production) return;
    const copy = filled(this.services.modelFactory.createTransaction(), { ...this, EditHistory: '' });
    this.EditHistoryArray.push({ DateValue: dayjs(), Key: user?.UserId, Object: copy });
    this.EditHistory = Utilities.stringify(this.EditHistoryArray);
  }

  /** Slims the transaction down for being stored inside another record. */
  removeAddedObjects(removeEditHistory = true): void {
    for (const line of this.TransactionDetails) Object.assign(line, { Item: null, Category: null });
    if (removeEditHistory) this.EditHistory = '';
    this.ExtraDataArray = [];
    this.EditHistoryArray = [];
  }

  // Statuses; each is written in the name of the given user, by default the one at the counter

  addStatus(code: TransactionStatusCode, user?: StoreUser | null): void {
    this.#history(user).add(code);
  }

  addInitialStatus(user?: StoreUser | null): void {
    this.#history(user).addInitial();
  }

  addNonInvoiceStatuses(user?: StoreUser | null): void {
    this.#history(user).addForType();
  }

  addProgressOrDoneStatus(user?: StoreUser | null): void {
    this.#history(user).addProgressOrDone();
  }

  addPaidOrCompletedStatusUponFullPayment(user?: StoreUser | null): void {
    this.#history(user).addPaidOrCompleted();
  }

  /** After goods have been taken off or put on, or have come back. */
  normaliseStatuses(): void {
    this.#history().normalise();
  }

  markProcessed(percent: number, notes?: string, processLabelId: string | null = '', user?: StoreUser | null): void {
    this.#history(user).markProcessed(percent, notes, processLabelId);
  }

  markCollected(notes?: string, user?: StoreUser | null): void {
    this.#history(user).markCollected(notes);
  }

  confirmTransaction(user?: StoreUser | null) {
    this.Confirmed = true;
    this.addStatus(TransactionStatusCode.CONFIRMED, user);
    return this.save(true);
  }

  // Payments

  /** False when the payment is refused: store credit needs a customer. */
  addPayment(amount: number, method: PaymentMethod, options: { persist?: boolean; time?: Dayjs | null } = {}): boolean {
    return takePayment(this, this.services, { amount, method, persist: options.persist ?? true, time: options.time });
  }

  updatePaymentCategoriesAndTaxes(): void {
    splitPayments(this, this.services);
  }

  loyaltyRowsFor(method: PaymentMethod, amount: number): LoyaltyPoint[] {
    return new SaleLedger(this, this.services).loyaltyRowsFor(method, amount);
  }

  /** Call it after the sale was given to somebody else than `before` says. */
  movePointsFrom(before: LoyaltyParties): void {
    new SaleLedger(this, this.services).movePoints(this.Payments, before);
  }

  /** Call it before the payment is taken out of `Payments`. */
  removeLoyaltyPointsFor(payment: Payment): void {
    new SaleLedger(this, this.services).removePointsFor(payment);
  }

  /** Call it before the payment is taken out of `Payments`. */
  removeInStoreCreditFor(payment: Payment): void {
    new SaleLedger(this, this.services).removeCreditFor(payment);
  }

  /** Takes a payment off with its ledger rows. The caller recalculates. */
  removePayment(payment: Payment): void {
    this.removeInStoreCreditFor(payment);
    this.removeLoyaltyPointsFor(payment);
    this.Payments = this.Payments.filter((other) => other !== payment);
  }

  // Saving

  override save(cloudOnly = false, urlSuffix = '') {
    followBookedLines(this, { isComplete: true });
    return super.save(cloudOnly, urlSuffix);
  }

  override saveWithOutcome(options?: { cloudOnly?: boolean; urlSuffix?: string }) {
    followBookedLines(this, { isComplete: true });
    return super.saveWithOutcome(options);
  }

  /** As `persistChanges`, for whoever does not wait. The failure has been logged, and does not stop the sale. */
  keepLocally(onKept?: () => void): void {
    this.persistChanges().subscribe({ next: onKept, error: () => undefined });
  }

  /** Keeps the unsaved sale over a reload. The write runs when the result is subscribed to. */
  persistChanges() {
    const { logProvider, stateProvider } = this.services;
    logProvider.log('Persisting Transaction...');
    clearTimeout(this.#pendingWrite);
    if (!this.Id) {
      this.SyncStatus = SyncStatus.Modified;
      // None while the store is being left.
      this.StoreId = stateProvider.Store?.StoreId || this.StoreId;
    }
    this.ShowDetails = false;
    this.LastPersisted = dayjs();
    this.refreshCalculations();
    if (this.returnedSale && stateProvider.currentStoreUser?.Role?.canRefund)
      this.returnedSale.agreed = this.TotalCalculatedIncludingTax;
    this.cartOf = cartOwners(this, this.services);
    // Another window must not offer it.
    if (this.cartOf) void hold(this.TransactionId);
    return defer(() => {
      const write = firstValueFrom(this.saveOfflineToSync());
      this.#lastWrite = write.catch(() => undefined);
      return write;
    });
  }

  /** The unsaved sales of the current store. */
  load(): Promise<SavedTransaction[]> {
    const { stateProvider, storageProvider } = this.services;
    return storageProvider.getModified<SavedTransaction>(this.Controller, stateProvider.Store?.StoreId ?? '');
  }

  /** Spares the other sales that must be finished, and those that were left in a cart, or stand in another window's. */
  async removeModifiedFromIdb(): Promise<void> {
    clearTimeout(this.#pendingWrite);
    // Written afterwards, it would come back as a sale that was left.
    await this.#lastWrite;
    const { modelFactory, storageProvider } = this.services;
    await storageProvider.removeModified(this.Controller, (row) => {
      const unsaved = filled(modelFactory.createTransaction(), row);
      const mustStay = unsaved.mustBeFinished || !!unsaved.isPaidOnline || !!unsaved.cartOf;
      return unsaved.TransactionId !== this.TransactionId && mustStay;
    });
    release(this.TransactionId);
  }

  /** Notes what is about to be saved, or has just been opened, as known. */
  noteGoods(): void {
    const goods = goodsOf(this);
    if (!this.knownGoods?.includes(goods)) this.knownGoods = [...(this.knownGoods ?? []), goods];
  }

  /**
   * Becomes the version after `stored`, keeping its edits. False when another till has taken the sale back, has edited the
   * goods, which this one must not undo, or has handed over what is taken off here.
   */
  follow(stored: Transaction): boolean {
    if (stored.wasTakenBack || !this.knownGoods?.includes(goodsOf(stored))) return false;
    const next = nextVersion(this, stored, this.services);
    if (collectedCount(next.TransactionDetails) < collectedCount(stored.TransactionDetails)) return false;
    const wasLocked = this.TransactionDetails.some((line) => !line.isEditable);
    this.updateFrom(next);
    if (wasLocked) for (const line of this.TransactionDetails) line.isEditable = false;
    return true;
  }

  /**
   * Resolves with the saved sale, or null when the save gave nothing. Rejects with the back-end's refusal, which has been
   * shown, or with `Overtaken`, which has not.
   */
  submit({ cloudOnly = false } = {}): Promise<SavedTransaction | null> {
    clearTimeout(this.#pendingWrite);
    return this.services.busy.during(submit(this, this.services, cloudOnly));
  }

  processSubscription(amountPaid: number): void {
    // A refund pays for no period, nor does what is taken in exchange.
    if (amountPaid <= 0 || this.isRefund) return;
    const path = `Subscribers/ProcessSubscription?amountPaid=${amountPaid}`;
    // Nothing else would ever report the payment.
    this.services.httpServiceProvider.send({ method: 'POST', path, body: this, waitsForAnswer: true }).subscribe();
  }

  // Derived transactions; callers recalculate or submit them

  /** @param ledgerSource for a void: the sale as loaded with its point and credit rows */
  getRefundReturn(status: TransactionStatusCode, ledgerSource?: LedgerSource | null): Transaction {
    return reversalOf(this, this.services, status, ledgerSource);
  }

  getVoidedTransaction(status: TransactionStatusCode, ledgerSource?: LedgerSource | null): Transaction {
    const isParked = status === TransactionStatusCode.PARKED;
    return isParked ? voidParked(this, this.services) : this.getRefundReturn(status, ledgerSource);
  }

  copyAsNew(): Transaction {
    return copyAsNew(this, this.services);
  }

  #history(user?: StoreUser | null): StatusHistory {
    return new StatusHistory(this, this.services, user);
  }
}
