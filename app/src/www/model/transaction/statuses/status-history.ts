import { TransactionType } from '@core/state/transaction-type';
import type { StoreUser } from '../../access/store-user';
import type { ModelServices } from '../../model-services';
import { unitsOf } from '../progress';
import type { Transaction } from '../transaction';
import type { TransactionDetail } from '../transaction-detail';
import { TransactionStatusCode as Status } from '../transaction-status';

const OPENING_STATUS: Partial<Record<TransactionType, Status>> = {
  [TransactionType.Quote]: Status.QUOTE,
  [TransactionType.Booking]: Status.BOOKED,
  [TransactionType.PickupDelivery]: Status.BOOKED,
  [TransactionType.DropDelivery]: Status.DROPPED,
};

/** Writes a transaction's history in the name of one user, by default the one at the counter. */
export class StatusHistory {
  private readonly userId: string | undefined;

  constructor(
    private readonly sale: Transaction,
    private readonly services: ModelServices,
    user?: StoreUser | null,
  ) {
    this.userId = (user ?? services.stateProvider.currentStoreUser)?.UserId;
  }

  add(code: Status): void {
    const row = this.services.modelFactory.createTransactionStatus(code);
    row.TransactionId = this.sale.TransactionId;
    row.StatusBy = this.userId;
    this.sale.TransactionStatuses.push(row);
  }

  addInitial(): void {
    const { sale } = this;
    if (sale.isRefund) {
      const isTracked = sale.TransactionDetails.some((line) => line.Item?.CollectionTracking);
      if (isTracked || this.#isTakenAtOnce())
        this.add(sale.FullyCollected ? Status.COLLECTEDBYCUSTOMER : Status.COLLECTEDBYSTORE);
    } else if (sale.TransactionType !== TransactionType.Invoice) {
      this.addForType();
    } else if (sale.CollectionTracking) {
      this.addOnce(Status.COLLECTEDBYSTORE);
    }
  }

  /** Where an order has been delivered, untracked goods that are taken in exchange only go out when another trip is agreed. */
  #isTakenAtOnce(): boolean {
    const { returnOrRefundingTransaction: returned } = this.services.stateProvider;
    const { DeliveryDateTime: delivery, work } = this.sale;
    return work === 'untracked' && !!returned?.IsCollectedByCustomer && !!delivery?.isSame(returned.DeliveryDateTime);
  }

  addForType(): void {
    const code = OPENING_STATUS[this.sale.TransactionType];
    if (code) this.add(code);
  }

  addProgressOrDone(): void {
    const { sale } = this;
    this.add(sale.IsDone ? Status.DONE : Status.PROGRESSED);
    if (sale.IsDone && sale.TotalDue === 0) sale.addPaidOrCompletedStatusUponFullPayment();
  }

  addPaidOrCompleted(): void {
    this.addOnce(Status.PAID);
    this.addOnce(this.sale.statusUponFullPayment());
  }

  markProcessed(percent: number, notes: string | undefined, labelId: string | null): void {
    if (this.sale.IsDone) return;
    for (const line of this.sale.TransactionDetails) {
      if (!line.Item?.ProgressTracking || line.isLabelUsedUp(labelId)) continue;
      const unfinished = unitsOf(line).filter((unit) => line.GetTotalProcessed(unit) < 100);
      for (const unit of unfinished) line.addProcess(percent, notes, unit, this.userId, labelId);
    }
    this.sale.refreshAverageProcessed();
    this.addProgressOrDone();
  }

  markCollected(notes: string | undefined): void {
    const { sale } = this;
    for (const line of sale.TransactionDetails) {
      if (line.Item?.CollectionTracking && !line.IsGrouped && !line.FullyCollected) {
        this.collectRemainingUnits(line, notes === 'N/A' ? undefined : notes);
      }
    }
    sale.refreshTotalCollected();
    if (!sale.FullyCollected) return;
    this.addOnce(Status.COLLECTEDBYCUSTOMER);
    if (sale.TotalDue === 0) this.addPaidOrCompleted();
  }

  /** Takes back "collected" and "done" when an edit has added work since, and adds them when it took off all that was left. */
  normalise(): void {
    const { sale } = this;
    if (!sale.FullyCollected) this.removeFirst(Status.COLLECTEDBYCUSTOMER);
    else if (sale.TotalItemCollected) this.addOnce(Status.COLLECTEDBYCUSTOMER);
    if (sale.IsDone && sale.IsProgressed) this.addOnce(Status.DONE);
    this.followCompletion();
    const done = !sale.IsDone && sale.ProgressTracking && this.removeFirst(Status.DONE);
    if (!done || !sale.IsProgressed) return;
    const { TransactionId, StatusDateTime, StatusBy, Id, Notes } = done;
    const progressed = this.services.modelFactory.createTransactionStatus(Status.PROGRESSED);
    sale.TransactionStatuses.push(Object.assign(progressed, { TransactionId, StatusDateTime, StatusBy, Id, Notes }));
  }

  /** A save earns nothing by itself: it only follows an edit or a return, and gives back what opening the order took off. */
  private followCompletion(): void {
    const { sale } = this;
    const isPaid = sale.hasStatus(Status.PAID) && sale.TotalDue === 0;
    if (sale.work === 'open' || sale.TotalDue > 0) {
      sale.TransactionStatuses = sale.TransactionStatuses.filter((row) => row.Status !== Status.COMPLETED);
    } else if (sale.paidWhenCompleted !== undefined || (isPaid && sale.statusUponFullPayment() === Status.COMPLETED)) {
      this.addOnce(Status.COMPLETED);
    }
  }

  private addOnce(code: Status): void {
    if (!this.sale.hasStatus(code)) this.add(code);
  }

  private removeFirst(code: Status) {
    const rows = this.sale.TransactionStatuses;
    const index = rows.findIndex((row) => row.Status === code);
    return index < 0 ? undefined : rows.splice(index, 1)[0];
  }

  private collectRemainingUnits(line: TransactionDetail, notes: string | undefined): void {
    for (const unit of unitsOf(line)) {
      if (line.Collections.some((collection) => collection.Id === unit)) continue;
      const collection = this.services.modelFactory.createCollection();
      line.Collections.push(Object.assign(collection, { Id: unit, UserId: this.userId, Notes: notes }));
    }
  }
}
