import { LedgerNotes } from '@model/transaction/ledger';
import { randomUUID } from 'node:crypto';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import { changeContact, findContact } from '../contacts/contacts';
import type { CompanyContext, StoreContext } from '../frame/context';
import { lastNumber, nextNumber, setNumber } from '../storage/counters';
import { type Fields, isKey, keyOrNull, withoutClientFields } from '../storage/fields';

const HELD = 'Ledgers.Held';

interface Definition {
  kind: 'LoyaltyPoints' | 'InStoreCredits';
  key: 'LoyaltyPointId' | 'InStoreCreditId';
  value: 'Points' | 'Amount';
  balance: 'TotalPoints' | 'InStoreCredits';
}

interface Origin {
  transactionId: string;
  /** The revision of the transaction that the client held when it made the rows. */
  basedOn: number;
}

/** The rows that move one of a contact's balances. Nothing else moves it. */
class Ledger {
  readonly #definition: Definition;

  constructor(definition: Definition) {
    this.#definition = definition;
  }

  find(context: CompanyContext, key: unknown): Fields | undefined {
    return this.#select(context, 'key = ?', keyOrNull(key))[0];
  }

  ofContact(context: CompanyContext, contactId: string): Fields[] {
    return this.#select(context, 'contact_id = ?', contactId);
  }

  ofTransaction(context: CompanyContext, transactionId: string): Fields[] {
    return this.#select(context, 'transaction_id = ?', transactionId);
  }

  /** Stores the row and moves the balance of the contact that it names. */
  add(context: StoreContext, sent: Fields, origin?: Origin): Fields {
    const isApplied = !!findContact(context, sent['ContactId']) && !lastNumber(context, HELD);
    const row = this.#store(context, sent, isApplied, origin);
    if (isApplied) this.#moveBalance(context, row);
    return row;
  }

  /** Accounts for the balance that a contact was opened with. */
  addOpeningRow(context: StoreContext, ContactId: string, balance: number): void {
    if (balance)
      this.#store(context, { ContactId, [this.#definition.value]: balance, Notes: 'Imported balance' }, true);
  }

  #store(context: StoreContext, sent: Fields, Applied: boolean, origin?: Origin): Fields {
    const { kind, key } = this.#definition;
    const ids = { key: keyOrNull(sent[key]) ?? randomUUID(), id: nextNumber(context, kind) };
    const row = {
      ...withoutClientFields(sent, ['RejectionReported']),
      [key]: ids.key,
      Id: ids.id,
      Revision: 1,
      CompanyId: context.companyId,
      StoreId: context.storeId,
      TransactionId: origin?.transactionId ?? keyOrNull(sent['TransactionId']),
      AddedByUserId: sent['AddedByUserId'] ?? context.userId,
      DateTimeAdded: sent['DateTimeAdded'] ?? context.now,
      Applied,
    };
    context.db.put('ledger', {
      ...ids,
      company_id: context.companyId,
      kind,
      contact_id: keyOrNull(sent['ContactId']) ?? '',
      transaction_id: row.TransactionId,
      based_on: origin?.basedOn ?? null,
      body: JSON.stringify(row),
    });
    return row;
  }

  /** Adds the rows that bring what a transaction has moved back to nothing, for each contact. */
  takeBack(context: StoreContext, origin: Origin, Notes: string): void {
    const { value } = this.#definition;
    const rows = this.ofTransaction(context, origin.transactionId);
    for (const [ContactId, own] of Map.groupBy(rows, (row) => row['ContactId'])) {
      const moved = roundToCents(sumOf(own, (row) => Number(row[value])));
      if (moved) this.add(context, { ContactId, [value]: -moved, Notes }, origin);
    }
  }

  applyPending(context: CompanyContext): void {
    const sql = `UPDATE ledger SET body = json_set(body, '$.Applied', json('true')) WHERE company_id = ? AND key = ?`;
    for (const row of this.#select(context, `NOT body ->> 'Applied'`)) {
      if (this.#moveBalance(context, row)) context.db.run(sql, context.companyId, String(row[this.#definition.key]));
    }
  }

  /** What the rows that are not applied yet add up to. */
  pendingOf(rows: Fields[]): number {
    return roundToCents(sumOf(rows, (row) => (row['Applied'] ? 0 : Number(row[this.#definition.value]))));
  }

  /**
   * Adds the rows of a transaction that have no key yet. A client that never got the reply sends them again,
   * perhaps with further ones, so each row already taken from the same revision cancels one that equals it.
   */
  addUnsaved(context: StoreContext, rows: Fields[], origin: Origin): void {
    const { key, value } = this.#definition;
    const describe = (row: Fields) => JSON.stringify([row['ContactId'], row[value], row['Notes']]);
    const unsaved = rows.filter((row) => !isKey(row[key]));
    if (unsaved.length === 0) return;

    const taken = this.#takenFrom(context, origin).map(describe);
    for (const row of unsaved) {
      const index = taken.indexOf(describe(row));
      if (index >= 0) taken.splice(index, 1);
      else this.add(context, row, origin);
    }
  }

  /** Books back what an earlier copy of the same version has moved, and these rows, now taken, no longer do. */
  undoAllBut(context: StoreContext, rows: Fields[], origin: Origin): void {
    const { value } = this.#definition;
    const total = (own: Fields[]) => sumOf(own, (row) => Number(row[value]));
    for (const [ContactId, taken] of Map.groupBy(this.#takenFrom(context, origin), (row) => row['ContactId'])) {
      const change = roundToCents(total(rows.filter((row) => row['ContactId'] === ContactId)) - total(taken));
      if (change) this.add(context, { ContactId, [value]: change, Notes: LedgerNotes.RETURNED_PAYMENT }, origin);
    }
  }

  #takenFrom(context: CompanyContext, { transactionId, basedOn }: Origin): Fields[] {
    return this.#select(context, 'transaction_id = ? AND based_on = ?', transactionId, basedOn);
  }

  #moveBalance(context: CompanyContext, row: Fields): boolean {
    const { value, balance } = this.#definition;
    const contact = findContact(context, row['ContactId']);
    if (contact) changeContact(context, contact, { [balance]: roundToCents(contact[balance] + Number(row[value])) });
    return !!contact;
  }

  #select({ db, companyId }: CompanyContext, condition: string, ...values: (string | number | null)[]): Fields[] {
    const sql = `SELECT body FROM ledger WHERE company_id = ? AND kind = ? AND ${condition} ORDER BY id`;
    return db.bodies<Fields>(sql, companyId, this.#definition.kind, ...values);
  }
}

export const loyaltyPoints = new Ledger({
  kind: 'LoyaltyPoints',
  key: 'LoyaltyPointId',
  value: 'Points',
  balance: 'TotalPoints',
});
export const inStoreCredits = new Ledger({
  kind: 'InStoreCredits',
  key: 'InStoreCreditId',
  value: 'Amount',
  balance: 'InStoreCredits',
});

export function ledgerRowsOf(context: CompanyContext, transactionId: string) {
  return {
    LoyaltyPoints: loyaltyPoints.ofTransaction(context, transactionId),
    InStoreCredits: inStoreCredits.ofTransaction(context, transactionId),
  };
}

/** The real service may take a minute to apply a row. Here it is applied at once, unless the ledgers are held. */
export function holdLedgers(context: CompanyContext): void {
  setNumber(context, HELD, 1);
}

export function releaseLedgers(context: CompanyContext): void {
  setNumber(context, HELD, 0);
  for (const ledger of [loyaltyPoints, inStoreCredits]) ledger.applyPending(context);
}
