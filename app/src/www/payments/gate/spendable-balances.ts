import { computed, effect, inject, Injectable, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ContactsApiProvider } from '@core/databases/contacts-api-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { CreditRow } from '@core/storage/credit-queue';
import { StorageProvider } from '@core/storage/storage-provider';
import type { Contact } from '@model/contact/contact';
import { ModelFactory } from '@model/model-factory';
import type { InStoreCredit } from '@model/transaction/in-store-credit';
import { numeric, roundToCents, sumOf } from '@model/transaction/line-amounts';
import { type Movement, unsavedMovements } from '@model/transaction/saving/local-balances';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { MoneyAdvice } from './money-advice';

export type Spendable = Pick<Contact, 'InStoreCredits' | 'TotalPoints'>;
type StoredBalances = Spendable & { Revision?: number };

/**
 * The one answer to what a customer can spend now: the stored balance, with what its ledger has yet to apply to it and
 * what this device has yet to send. The customer on a sale carries it. Offline that is what the till knows.
 */
@Injectable({ providedIn: 'root' })
export class SpendableBalances {
  readonly #advice = inject(MoneyAdvice);
  readonly #busy = inject(Busy);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #contacts = inject(ContactsApiProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #storage = inject(StorageProvider);
  readonly #refreshed = new WeakMap<Contact, Promise<void>>();
  /** Each customer as they were last read, which spares the next reading a question. */
  readonly #lastRead = new Map<string, StoredBalances>();

  constructor() {
    // By whatever road a customer comes onto the sale, their record may lag behind.
    const customer = computed(() => this.#state.currentTransaction?.Customer);
    effect(() => {
      const current = customer();
      untracked(() => void this.refresh(current));
    });
    this.#state.contactUpdated.pipe(takeUntilDestroyed()).subscribe((contact) => {
      // Most tell of a sale alone, and a shop's walk-in customer has many.
      if (!isSame(contact, customer() ?? contact)) this.#refreshOnSale(contact);
    });
  }

  /**
   * Brings the customer's balances up to date, unless the back-end cannot be asked. One after the other, so that a late
   * answer never replaces a newer one; but nobody waits for another customer's.
   */
  refresh(customer: Contact | null | undefined): Promise<void> {
    if (!customer) return Promise.resolve();
    const read = () => this.#read(customer);
    const refreshed = (this.#refreshed.get(customer) ?? Promise.resolve()).then(read, read);
    this.#refreshed.set(customer, refreshed);
    return refreshed;
  }

  /** Moves the balance at once, and back when the credit is refused. */
  async give(
    customer: Contact,
    credit: Pick<InStoreCredit, 'InStoreCreditId' | 'Amount' | 'Notes' | 'TransactionId'>,
  ): Promise<boolean> {
    const { ContactId } = customer;
    const AddedByUserId = this.#state.currentStoreUser?.UserId;
    const row = Object.assign(this.#factory.createInStoreCredit(), { ContactId, AddedByUserId, ...credit });
    moveCredit(customer, credit.Amount);
    try {
      await firstValueFrom(this.#storage.saveInStoreCredit(row));
      return true;
    } catch (error) {
      this.#log.handleError(error);
      moveCredit(customer, -credit.Amount);
      return false;
    } finally {
      // It may have been read while the credit was on its way.
      this.#refreshOnSale(customer);
    }
  }

  #refreshOnSale({ ContactId }: Pick<Contact, 'ContactId'>): void {
    const customer = this.#state.currentTransaction?.Customer;
    if (customer?.ContactId === ContactId) void this.refresh(customer);
  }

  async #read(customer: Contact): Promise<void> {
    // A save moves the balances before it is answered, and back when it fails.
    await this.#busy.idle();
    const before = balancesOf(customer);
    const now = await this.now(customer.ContactId);
    if (!now || isSame(now, customer)) return;
    // What was given or spent here meanwhile may be missing from the answer.
    if (!isSame(before, customer)) return this.#read(customer);
    Object.assign(customer, now);
    if (this.#state.currentTransaction?.Customer === customer) this.#state.refreshTransaction();
  }

  /** What a sale takes from its customer's balances. Call it before the save, which leaves nothing unsaved. */
  spending(sale: Transaction): Movement | undefined {
    const own = unsavedMovements(sale).find(({ contactId }) => contactId === sale.Customer?.ContactId);
    return own && (own.points < 0 || own.credit < 0) ? own : undefined;
  }

  /** Tells the cashier when a stored sale has taken more than there was: another till may have done so at the same time. */
  async check(spending: Movement | undefined, stored: Transaction): Promise<void> {
    if (!spending?.contactId || Math.min(spending.credit, spending.points) >= 0) return;
    const now = (await this.now(spending.contactId)) ?? stored.Customer;
    if (!now) return;
    if (spending.credit < 0 && now.InStoreCredits < 0) this.#advice.overspent(stored, 'credit', now.InStoreCredits);
    if (spending.points < 0 && now.TotalPoints < 0) this.#advice.overspent(stored, 'points', now.TotalPoints);
  }

  /** Undefined when the back-end cannot be asked. */
  async now(contactId: string): Promise<Spendable | undefined> {
    if (!this.#connection.IsOnline || !this.#state.currentStoreUser) return undefined;
    try {
      const stored = this.#lastRead.get(contactId) ?? (await this.#contacts.findContactsById(contactId));
      return await this.#add(contactId, stored);
    } catch (error) {
      this.#log.handleError(error);
      return undefined;
    }
  }

  /** The ledger may be applied between the questions, so the balance must be the same before and after them. */
  async #add(contactId: string, stored: StoredBalances | null): Promise<Spendable | undefined> {
    if (!stored) return undefined;
    const [pending, unsent] = await Promise.all([this.#contacts.pendingBalances(contactId), this.#unsent(contactId)]);
    const again = pending && (await this.#contacts.findContactsById(contactId));
    if (!again) return undefined;
    this.#lastRead.set(contactId, again);
    if (again.Revision !== stored.Revision || !isSame(again, stored)) return this.#add(contactId, again);
    return {
      InStoreCredits: roundToCents(
        numeric(stored.InStoreCredits) + pending.credit + sumOf(unsent, ({ credit }) => credit),
      ),
      TotalPoints: numeric(stored.TotalPoints) + pending.points + sumOf(unsent, ({ points }) => points),
    };
  }

  async #unsent(contactId: string): Promise<Movement[]> {
    const [sales, credits] = await Promise.all([
      this.#storage.getUnsynced<Transaction>('Transactions'),
      this.#storage.getUnsynced<CreditRow>('InStoreCredits'),
    ]);
    const given = credits
      .filter((row) => !row.RejectionReported)
      .map((row) => ({ contactId: row.ContactId, points: 0, credit: numeric(row.Amount) }));
    return [...sales.flatMap(unsavedMovements), ...given].filter((movement) => movement.contactId === contactId);
  }
}

export function balancesOf({ InStoreCredits, TotalPoints }: Spendable): Spendable {
  return { InStoreCredits, TotalPoints };
}

function moveCredit(customer: Contact, amount: number): void {
  customer.InStoreCredits = roundToCents(numeric(customer.InStoreCredits) + amount);
  customer.updateLocalDb().subscribe();
}

function isSame(a: Spendable, b: Spendable): boolean {
  return a.InStoreCredits === b.InStoreCredits && a.TotalPoints === b.TotalPoints;
}
