import { TransactionType } from '@core/state/transaction-type';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { PaymentMethodUse } from '../payment-method/payment-method';
import { numeric, roundToCents, sumOf } from './line-amounts';
import { categoryPieces, categoryQuantity } from './line-groups';
import { isCharge, type Payment } from './payment';
import { lineAverageProcessed, unitsLeft, unitsToCollect } from './progress';
import { groupTotal } from './rendering/line-layout';
import { earnedWhenPaid, type Work } from './statuses/earned-when-paid';
import { compareStatuses } from './statuses/status-order';
import { unfinishedVoidOf } from './statuses/till-notes';
import type { TransactionDetail } from './transaction-detail';
import { TransactionFields } from './transaction-fields';
import { type TransactionStatus, TransactionStatusCode as Status } from './transaction-status';
import { isRefund, isWithdrawn, takesBack } from './what-is-left';

/** The questions that a transaction answers from its own fields, on every read. */
export abstract class TransactionFacts extends TransactionFields {
  /** All but what comes back, or has. */
  get keptLines(): TransactionDetail[] {
    return this.TransactionDetails.filter(unitsLeft);
  }

  get ProgressTracking(): boolean {
    return this.keptLines.some((line) => line.Item?.ProgressTracking);
  }

  get CollectionTracking(): boolean {
    return this.keptLines.some((line) => line.Item?.CollectionTracking);
  }

  get DueDateTimeTracking(): boolean {
    return this.keptLines.some((line) => line.Item?.DueDateTimeTracking);
  }

  /**
   * Whose sale it is, in the reports and the commission as on the receipt. An online booking is nobody's. What takes a sale
   * back bears the name of whoever began it, and only its figures are the seller's.
   */
  get InsertedByUser(): string | null {
    const firstBy = this.TransactionStatuses.at(0)?.StatusBy;
    return ((this.isRefund || this.takesBack) && firstBy) || this.InsertedBy || firstBy || null;
  }

  get CustomerDisplayName(): string {
    return this.Customer?.DisplayName ?? '';
  }

  get DueDateTimeForSortPurpose(): Dayjs {
    return this.DueDateTime ?? dayjs();
  }

  get CollectionDateTime(): Dayjs | null {
    const times = this.TransactionDetails.flatMap((line) => line.Collections).map((collection) =>
      dayjs(collection.DateTimeCollected ?? undefined).valueOf(),
    );
    return this.CollectionTracking && times.length ? dayjs(Math.max(...times)) : null;
  }

  get hasMultipleCategories(): boolean {
    return this.otherCategoriesUsed(this.TransactionDetails.at(0)?.Item?.CategoryId);
  }

  otherCategoriesUsed(categoryId: string | null | undefined): boolean {
    return this.TransactionDetails.some((line) => (line.Item?.CategoryId ?? null) !== (categoryId ?? null));
  }

  getCategoryPieces(categoryIds: readonly string[] = []): number {
    return categoryPieces(this.TransactionDetails, categoryIds);
  }

  getCategoryQuantity(categoryIds: readonly string[] = []): number {
    return categoryQuantity(this.TransactionDetails, categoryIds);
  }

  calculateGroupTransactionTotal(line: TransactionDetail): number {
    return groupTotal(line, this.TransactionDetails);
  }

  hasStatus(code: Status): boolean {
    return this.TransactionStatuses.some((row) => row.Status === code);
  }

  get LastStatus(): TransactionStatus | undefined {
    return this.TransactionStatuses.toSorted(compareStatuses).at(-1);
  }

  /** What people are asked for. Nobody owes anything on a voided order, though its void has to cancel its sums. */
  get amountOwing(): number {
    return this.IsVoided ? 0 : this.TotalDue;
  }

  /**
   * The last status that still holds. The history keeps a payment after which an edit has made the order owe again, and an
   * edit of a voided order does not bring it back.
   */
  get StandingStatus(): TransactionStatus | undefined {
    const voided = this.TransactionStatuses.find((row) => row.Status === Status.VOIDED);
    if (voided) return voided;
    const isOver = ({ Status: code }: TransactionStatus) => code === Status.PAID || code === Status.COMPLETED;
    const standing = this.TransactionStatuses.toSorted(compareStatuses).filter((row) => !isOver(row));
    return (this.TotalDue > 0 && standing.at(-1)) || this.LastStatus;
  }

  get IsParked(): boolean {
    return this.TransactionStatuses.length === 1 && this.hasStatus(Status.PARKED);
  }

  get IsOnAccount(): boolean {
    return this.hasStatus(Status.ONACCOUNT);
  }

  get IsLayby(): boolean {
    return this.hasStatus(Status.LAYBY);
  }

  get IsVoided(): boolean {
    return this.hasStatus(Status.VOIDED);
  }

  /** Voiding it again finishes it. */
  get isVoidUnfinished(): boolean {
    return !!unfinishedVoidOf(this);
  }

  get isRefund(): boolean {
    return isRefund(this);
  }

  get takesBack(): boolean {
    return takesBack(this);
  }

  get isWithdrawn(): boolean {
    return isWithdrawn(this);
  }

  /** Its units can be worked on and handed over, one by one. */
  get takesWork(): boolean {
    return this.Confirmed && !this.isWithdrawn;
  }

  /** Whether a label that may be used only once has been used on every line that is not done. */
  isLabelUsedUp(labelId: string | null | undefined): boolean {
    const open = this.keptLines.filter((line) => line.Item?.ProgressTracking && lineAverageProcessed(line) < 100);
    return open.length > 0 && open.every((line) => line.isLabelUsedUp(labelId));
  }

  get IsCompleted(): boolean {
    return this.hasStatus(Status.COMPLETED);
  }

  /** Also when only a part came back. So it answers menus and refunds alone, and `isWithdrawn` whether anything is left. */
  get IsReturned(): boolean {
    return this.hasStatus(Status.RETURNED);
  }

  /** Money has gone back for it, in whole or in part, or it is a return itself: none goes back again. */
  get isReversed(): boolean {
    return this.IsVoided || this.IsReturned;
  }

  /** Somebody has voided or returned it. A return has the status "Returned" itself, and goes on. */
  get wasTakenBack(): boolean {
    return this.IsVoided || (this.IsReturned && !this.isRefund);
  }

  get IsEdited(): boolean {
    return this.hasStatus(Status.EDITED);
  }

  /** Also once it was parked meanwhile: the save that places it adds a status of its own. */
  get isBeingConverted(): boolean {
    return this.TransactionStatuses.at(-1)?.Status === Status.CONVERTED;
  }

  /**
   * When it is delivered, once it is due then. While a pickup is being converted, the van comes as agreed, or else as soon as
   * the goods are ready. A typed due date is agreed for both, until they differ; a slot on the calendar is the workroom's.
   */
  deliveryWhenDue(due: Dayjs, { isSlot = false } = {}): Pick<TransactionFields, 'DeliveryDateTime' | 'lateDelivery'> {
    const { DeliveryDateTime: delivery, lateDelivery: late } = this;
    if (this.TransactionType === TransactionType.DropDelivery) return { DeliveryDateTime: due };
    if (!this.isBeingConverted || !delivery) return {};
    const isTypedForBoth = !isSlot && delivery.isSame(this.DueDateTime);
    const agreed = late && delivery.isSame(late.now) ? dayjs(late.agreed) : isTypedForBoth ? due : delivery;
    if (!agreed.isBefore(due)) return { DeliveryDateTime: agreed, lateDelivery: null };
    return { DeliveryDateTime: due, lateDelivery: { agreed: agreed.toISOString(), now: due.toISOString() } };
  }

  get IsCollectedByStore(): boolean {
    return this.hasStatus(Status.COLLECTEDBYSTORE);
  }

  /** Whether the goods are gone. `FullyCollected` also holds where no hand-over is tracked. */
  get IsCollectedByCustomer(): boolean {
    return this.hasStatus(Status.COLLECTEDBYCUSTOMER);
  }

  get IsPaidOrCompleted(): boolean {
    return this.IsCompleted || (this.TotalDue === 0 && this.TransactionStatuses.length > 0);
  }

  get IsDone(): boolean {
    return this.AveragePercentProcessed === 100;
  }

  get IsProgressed(): boolean {
    return this.TransactionDetails.some((line) => line.Item?.ProgressTracking && line.AveragePercentProcessed > 0);
  }

  get FullyCollected(): boolean {
    return this.TransactionDetails.length > 0 && unitsToCollect(this.TransactionDetails) <= this.TotalItemCollected;
  }

  /** Whether the shop still has units whose hand-over is tracked. */
  get awaitsCollection(): boolean {
    return this.CollectionTracking && !this.FullyCollected;
  }

  /** Once units have been handed over by their labels: whether those were the last. Where none is tracked, each has its own. */
  get hasNoUnitLeft(): boolean {
    const isWaiting = ({ Item, IsGrouped, FullyCollected }: TransactionDetail) =>
      Item?.ProgressTracking && !IsGrouped && !FullyCollected;
    return this.FullyCollected && (this.TotalItemCollected > 0 || !this.keptLines.some(isWaiting));
  }

  get work(): Work {
    if (!this.ProgressTracking && !this.CollectionTracking) return 'untracked';
    return (this.ProgressTracking && !this.IsDone) || this.awaitsCollection ? 'open' : 'finished';
  }

  /** The status that full payment earns now. */
  statusUponFullPayment(): Status {
    return earnedWhenPaid(this, { isPaidAtCounter: this.isBeingPaid });
  }

  /** Somebody has paid something at the till, and it is not saved yet. */
  get isBeingPaid(): boolean {
    return this.unsavedPayments.some(({ Amount }) => Amount > 0);
  }

  get unsavedPayments(): Payment[] {
    return this.Payments.filter((payment) => !payment.Id);
  }

  get unsavedStoreCreditPayments(): Payment[] {
    return this.unsavedPayments.filter((payment) => payment.PaymentMethod?.UsedFor === PaymentMethodUse.StoreCredit);
  }

  get TotalPointsSpent(): number {
    return sumOf(this.unsavedPayments, (paid) => paid.Amount * numeric(paid.PaymentMethod?.LoyaltyPointClaimRatio));
  }

  get TotalInStoreCreditSpent(): number {
    return sumOf(this.unsavedStoreCreditPayments, (payment) => payment.Amount);
  }

  /** What a new sale has charged and given back again needs no record. A refund that came first was of the returned sale. */
  get HasUnsavedCardPayment(): boolean {
    const charges = Map.groupBy(this.unsavedPayments.filter(isCharge), (payment) => payment.PaymentMethodId);
    return [...charges.values()].some(
      (moved) => !!this.Id || moved[0].Amount < 0 || !!roundToCents(sumOf(moved, ({ Amount }) => Amount)),
    );
  }

  /** Its copy on the device may be the only record of a card charge, or the only way to know it in the history. */
  get mustBeFinished(): boolean {
    return this.HasUnsavedCardPayment || !!this.wasSent || !!this.sentSchedule;
  }
}
