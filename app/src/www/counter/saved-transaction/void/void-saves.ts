/*
 * Stores a voided transaction and finds out what became of the save when the answer is unclear. A
 * save overtaken by a newer version is tried once more on top of that version, if the void still
 * fits it. A save that yields nothing is followed by a look at the stored version, which counts as
 * success only if it holds this very void. Both paths run inside the one stream handed to the
 * shared save handling, so null means that the void is not known to be stored.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import type { Warning } from '@core/dialogs/interrupted-work';
import { Overtaken } from '@core/http/call-outcome';
import { escapeHtml } from '@core/utilities/escape-html';
import { refundBegunOn, unfinishedVoidOf } from '@model/transaction/statuses/till-notes';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { StoredVersions } from '@www/payments/gate/stored-versions';
import { catchError, firstValueFrom, of, switchMap } from 'rxjs';
import { SavedTransactions } from '../actions/saved-transactions';

const TITLE = 'Void interrupted';
const ADVICE =
  'Please open it: as long as "Void" is offered, its payments, in-store credit and loyalty points have not been taken back. Void it again to finish it.';

export function interruptedVoid({ TransactionIds }: Transaction): Warning {
  return { title: TITLE, text: `The window closed while ${TransactionIds} was being voided. ${ADVICE}` };
}

/** A void cannot be repeated once its first save is stored, so a save without a reply is looked for before giving up. */
@Injectable({ providedIn: 'root' })
export class VoidSaves {
  readonly #dialogs = inject(DialogProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #versions = inject(StoredVersions);

  save(voided: Transaction, urlSuffix = ''): Promise<SavedTransaction | null> {
    // The order matters: a retry that also yields nothing still goes on to the lookup, while an
    // error thrown by the retry check skips it.
    const save = voided.save(false, urlSuffix).pipe(
      catchError((error: unknown) => this.#saveOnNewest(voided, error)),
      switchMap((saved) => (saved ? of(saved) : this.#findStored(voided))),
    );
    return this.#saved.written(save);
  }

  /** The counter transaction takes back exactly what has been paid, so that must still be the same. */
  async #saveOnNewest(voided: Transaction, error: unknown): Promise<SavedTransaction | null> {
    // Only a version conflict can be solved by a newer version; other errors go on unchanged.
    if (!(error instanceof Overtaken)) throw error;
    const found = await firstValueFrom(this.#versions.lookUp(voided.TransactionId));
    const stored = found?.transaction && this.#saved.copyOf(found.transaction);
    // With 50 paid when the void was prepared and 70 paid in the stored version, the void would
    // take back the wrong amount, so it is not retried.
    const isOpen = stored && !stored.isReversed && stored.TotalPaid === voided.TotalPaid;
    const isOwnRefund = !!unfinishedVoidOf(voided)?.refundReference;
    // A refund begun on the stored version blocks the retry unless this void carries a refund
    // reference itself. The call to follow comes last, so it is not reached when an earlier check
    // fails.
    if (!isOpen || (refundBegunOn(stored) && !isOwnRefund) || !voided.follow(stored)) throw error;
    return firstValueFrom(voided.save());
  }

  async #findStored(voided: Transaction): Promise<SavedTransaction | null> {
    const found = await firstValueFrom(this.#versions.lookUp(voided.TransactionId));
    // A transaction without an Id is looked up by its TransactionId alone, and whatever is stored
    // there shows that the save arrived.
    const isCounter = !voided.Id;
    if (isCounter) return found?.transaction ?? null;
    // Only a lookup without any answer leaves the outcome open and needs the warning. An answer
    // without a transaction gives null quietly.
    if (!found) {
      const text = `The connection failed while ${escapeHtml(voided.TransactionIds)} was being voided. ${ADVICE}`;
      this.#dialogs.showWarning(TITLE, text);
    }
    return found?.transaction && isSameVoid(voided, this.#saved.copyOf(found.transaction)) ? found.transaction : null;
  }
}

/** Another till's void brings its own counter transaction. */
function isSameVoid(...versions: [Transaction, Transaction]): boolean {
  // Both versions are reduced to their first VOIDED status, in the order in which they were
  // passed.
  const [own, stored] = versions.map(({ TransactionStatuses }) =>
    TransactionStatuses.find(({ Status }) => Status === TransactionStatusCode.VOIDED),
  );
  return !!own && own.StatusBy === stored?.StatusBy && own.StatusDateTime.isSame(stored?.StatusDateTime);
}
