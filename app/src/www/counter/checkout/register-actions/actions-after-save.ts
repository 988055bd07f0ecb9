import { inject, Injectable } from '@angular/core';
import { LocalKey } from '@core/databases/local-key';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { StateProvider } from '@core/state/state-provider';
import { LeftNotes, type Note } from '@core/storage/left-notes';
import type { Transaction } from '@model/transaction/transaction';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import type { Mark } from '@www/messaging/actions/transaction-steps';
import { untilDone } from '@www/messaging/actions/until-done';
import { SETTLEMENT_TRIGGERS } from './offered-actions';

/** What leaving a summary page brings about. */
export interface SummaryNote {
  sale: object;
  actionIds: readonly string[];
  changeDue: number;
  /** Who has sold it. */
  userId?: string;
}

/** Runs the automated actions of a sale that was just saved, once its summary is left. Nobody waits for them. */
@Injectable({ providedIn: 'root' })
export class ActionsAfterSave {
  readonly #keys = inject(LocalStorageProvider);
  readonly #notes = new LeftNotes<SummaryNote>(LocalKey.OpenSummaries);
  readonly #provider = inject(ActionsProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #state = inject(StateProvider);

  /**
   * A marking stays noted until it is saved. Whatever cannot be repeated is struck off before it begins: the history can send a
   * receipt again, but nobody can take one back. What is left when the log-in ends is done once the store is opened again.
   */
  async end(open: Note<SummaryNote>, sale: Transaction): Promise<void> {
    let note = await this.#notes.update(open, { changeDue: 0 });
    const strike = async (id: string) => {
      note = await this.#notes.update(note, { actionIds: note.actionIds.filter((other) => other !== id) });
    };
    if (!(await this.#isOpen(note))) return this.#notes.letGo(note);
    // Another device may have moved the order since, voided it or deleted it.
    const stands = !open.actionIds.length || ((await this.#saved.bringUpToDate(sale)) && !sale.IsVoided);
    if (!stands) return this.#notes.drop(note);

    const by = this.#state.Store?.StoreUsers.find(({ UserId }) => UserId === note.userId);
    for (const id of open.actionIds) {
      let isOver = true;
      const markStored = async (mark: Mark) => (isOver = await this.#mark(sale, mark));
      const options = { by, beforeSending: () => strike(id), markStored };
      await untilDone((onDone) =>
        this.#provider.processTransactionActions(sale, [id], SETTLEMENT_TRIGGERS, { ...options, onDone }),
      );
      if (!(await this.#isOpen(note))) break;
      if (isOver) await strike(id);
    }
    if (note.actionIds.length) this.#notes.letGo(note);
    else await this.#notes.drop(note);
  }

  async #isOpen({ storeId }: Note<SummaryNote>): Promise<boolean> {
    return (await this.#keys.isLoggedInTo(storeId)) && this.#state.Store?.StoreId === storeId;
  }

  /** Another till may have changed the order since. */
  async #mark(sale: Transaction, mark: Mark): Promise<boolean> {
    const working = await this.#saved.latestKnown(sale);
    if (!working) return false;
    if (working.IsVoided) return true;
    mark(working);
    const saved = await this.#saved.submit(working);
    if (saved) this.#saved.refill(sale, saved);
    return !!saved;
  }
}
