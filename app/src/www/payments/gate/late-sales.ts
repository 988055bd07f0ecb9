import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LogProvider } from '@core/log/log-provider';
import type { StoredRow } from '@core/storage/row';
import type { Push } from '@core/storage/table-sync';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import { goodsOf } from '@model/transaction/saving/essence';
import { joinedWork, takeNumber } from '@model/transaction/saving/next-version';
import { dropRefundNote } from '@model/transaction/statuses/till-notes';
import type { Payment } from '@model/transaction/payment';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { isVoid } from '@model/transaction/what-is-left';
import { carryPayments, conversionOf } from './carry-payments';
import { MoneyAdvice } from './money-advice';
import { SpendableBalances } from './spendable-balances';
import { StoredVersions } from './stored-versions';

const TRANSACTIONS = 'Transactions';

/**
 * Saved sales that were changed offline, while another till changed them too. Before a push each is put on what is
 * stored by now, and afterwards the cashier is told what came of it. Of two edits the one that is stored stands; every
 * payment counts.
 */
@Injectable({ providedIn: 'root' })
export class LateSales {
  readonly #advice = inject(MoneyAdvice);
  readonly #balances = inject(SpendableBalances);
  readonly #db = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #versions = inject(StoredVersions);
  /** Their dialogs are open. */
  readonly #deleted = new Set<string>();

  /** Tells the cashier what came of each sale. */
  tell(push: Push): void {
    const [queued, sent, stored] = [push.queued, push.sent, push.stored] as SavedTransaction[][];
    const find = (rows: SavedTransaction[], { TransactionId }: SavedTransaction) =>
      rows.find((row) => row.TransactionId === TransactionId);
    for (const row of stored) {
      // A payment that had arrived unheard is known to whoever has changed the sale since.
      const { unsavedPayments } = this.#saleOf(find(sent, row) ?? row);
      const own = this.#saleOf(find(queued, row) ?? row);
      this.#tell(own, row, unsavedPayments, givenBackFor(row, unsavedPayments, sent));
    }
  }

  async rebase(rows: StoredRow[]): Promise<StoredRow[]> {
    const ids = (rows as SavedTransaction[]).map(({ TransactionId }) => TransactionId);
    const stored = await this.#versions.lookUpAll(ids, { retryOnFailure: false });
    if (!stored) throw new Error('The queued sales could not be held against the stored ones');

    const byId = new Map(stored.map((row) => [row.TransactionId, row]));
    return (rows as SavedTransaction[]).flatMap((row) => {
      const newer = byId.get(row.TransactionId);
      if (row.Id && !newer) {
        void this.#drop(row);
        return [];
      }
      // A new one is there when an earlier save or push has arrived unheard.
      if (!newer || newer.Revision <= Math.abs(row.Revision) || isCounter(row)) return row;
      const next = this.#putOn(this.#saleOf(row), this.#saleOf(newer));
      dropRefundNote(next, row.knownRefund);
      return Utilities.getObjectCopy(next);
    });
  }

  #putOn(sale: Transaction, newer: Transaction): Transaction {
    if (!sale.follow(newer)) this.#addTo(newer, sale);
    // The other till may have added work, or done the rest of it.
    if (!newer.isWithdrawn) sale.normaliseStatuses();
    return sale;
  }

  /** Turns the sale into the newer one, with the payments and the work that this till has recorded. */
  #addTo(newer: Transaction, sale: Transaction): void {
    const own = this.#saleOf(sale);
    carryPayments(sale, newer, { withStatuses: false });
    for (const line of sale.TransactionDetails) {
      const id = line.TransactionDetailId;
      const ownLine = id && own.TransactionDetails.find((other) => other.TransactionDetailId === id);
      if (ownLine) Object.assign(line, joinedWork(line, ownLine));
      if (!own.Id) takeNumber(line, own.TransactionDetails);
    }
    const isDeleted = ({ Id }: Payment) =>
      !!Id &&
      !!own.removedPayments?.some((removed) => removed.Id === Id) &&
      !own.Payments.some((kept) => kept.Id === Id);
    for (const payment of sale.Payments.filter(isDeleted)) sale.removePayment(payment);
    sale.refreshCalculations();

    if (newer.isWithdrawn) return;
    Object.assign(sale, conversionOf(own, newer));
    const lost: unknown[] = sale.TotalDue > 0 ? [Status.EDITED, Status.PAID] : [Status.EDITED];
    const added = own.TransactionStatuses.filter((row) => !row.TransactionStatusId && !lost.includes(row.Status));
    for (const row of added)
      if (!sale.TransactionStatuses.some(({ Status: code }) => code === row.Status)) sale.TransactionStatuses.push(row);
  }

  /** It is not stored anew. Its row waits until the cashier has read what to give back. */
  async #drop(row: SavedTransaction): Promise<void> {
    const { TransactionId: id } = row;
    if (this.#deleted.has(id)) return;
    this.#deleted.add(id);
    await this.#advice.deleted(this.#saleOf(row));
    await this.#db
      .table(TRANSACTIONS)
      .delete(id)
      .catch((error: unknown) => this.#log.handleError(error));
    this.#deleted.delete(id);
  }

  #tell(queued: Transaction, row: SavedTransaction, taken: Payment[], givenBack: number): void {
    const stored = this.#saleOf(row);
    if (stored.IsVoided) {
      if (queued.IsVoided) return;
      if (taken.length) this.#advice.paidLate(stored, taken);
      else if (givenBack) this.#advice.refundedLate(stored, givenBack);
      return;
    }
    if (givenBack && isGivenBackElsewhere(queued, stored)) this.#advice.refundedLate(stored, givenBack);
    void this.#balances.check(this.#balances.spending(queued), stored);
    // Another till may have been paid for the same order while this one was offline.
    if (stored.TotalDue < 0 && stored.TotalPaid > 0) this.#advice.overpaid(stored, stored.TotalDue);
    if (isEdited(queued) && goodsOf(queued) !== goodsOf(stored)) this.#advice.editedLate(stored, queued);
    // The customer may have left as one who owes nothing.
    else if (queued.unsavedPayments.length && !givenBack && queued.TotalDue <= 0 && stored.TotalDue > 0)
      this.#advice.changed(stored, { dueBefore: queued.TotalDue, isEditable: false });
  }

  #saleOf(row: object): Transaction {
    return filled(this.#factory.createTransaction(), row);
  }
}

/** What takes back a void. Nobody else changes it, and only as it was sent before is it known as a repeat: its credit goes back once. */
function isCounter(row: SavedTransaction): boolean {
  return !row.Id && isVoid(row);
}

/** Also in place, or between two attempts to save a new sale, where no status tells of it. */
function isEdited(queued: Transaction): boolean {
  const { Id, knownGoods = [], TransactionStatuses } = queued;
  if (TransactionStatuses.some((own) => own.Status === Status.EDITED && !own.TransactionStatusId)) return true;
  const goods = goodsOf(queued);
  // An older version of the program has noted none, and may have changed them.
  return Id ? !knownGoods.includes(goods) : (knownGoods.at(0) ?? goods) !== goods;
}

/** What was paid out for the sale offline: on an edit of it, or on a return. */
function givenBackFor({ TransactionId }: SavedTransaction, taken: Payment[], sent: SavedTransaction[]): number {
  const returns = sent.filter(({ returnedSale }) => returnedSale?.transactionId === TransactionId);
  return refundsIn([...taken, ...returns.flatMap(({ Payments }) => Payments.filter(({ Id }) => !Id))]);
}

/** Another till has returned the sale, or given back money that this one knew nothing of. */
function isGivenBackElsewhere(queued: Transaction, stored: Transaction): boolean {
  const [own, other] = [queued, stored].map(({ TransactionStatuses: rows }) =>
    rows.find((row) => row.Status === Status.RETURNED),
  );
  const isOwnReturn = !other || !!own?.StatusDateTime.isSame(other.StatusDateTime);
  return !isOwnReturn || refundsIn(stored.Payments) > refundsIn(queued.Payments);
}

function refundsIn(payments: readonly Pick<Payment, 'Amount'>[]): number {
  return roundToCents(-sumOf(payments, ({ Amount }) => Math.min(0, Amount)));
}
