import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { toCents } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import { saveLocally } from '@www/counter/sale/current-sale';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { carryPayments } from './carry-payments';

/**
 * - `current`: nobody else has changed the transaction.
 * - `changed`: it is now the newer version with this till's payments, and has yet to be closed.
 * - `closed`: the same, but it takes no more statuses: it was voided, or an earlier save did arrive.
 */
type Standing = 'current' | 'changed' | 'closed';

/**
 * A save that meets a newer version can only be cancelled, and a charged card forbids that. So before a card payment
 * is saved, it is moved onto whatever another till has stored meanwhile.
 */
@Injectable({ providedIn: 'root' })
export class NewerVersion {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #utilities = inject(UtilitiesProvider);

  /** @param options `isEditable`: the cashier may have changed more than the payments */
  async catchUp(sale: Transaction, { isEditable }: { isEditable: boolean }): Promise<Standing> {
    if (!sale.Id || !sale.HasUnsavedCardPayment || !this.#connection.IsOnline) return 'current';
    const newer = await this.#saved.reload(sale.TransactionId);
    if (!newer || (newer.Revision ?? 0) <= Math.abs(sale.Revision ?? 0)) return 'current';

    const dueBefore = toCents(sale.TotalDue);
    carryPayments(sale, newer, { withStatuses: isEditable });
    if (!sale.HasUnsavedCardPayment) return 'closed';

    saveLocally(sale);
    const advice = [
      this.#adviceOnMoney(sale, dueBefore),
      isEditable && 'Its payments and new lines were kept. Check it, and make any other change again.',
    ].filter(Boolean);
    if (advice.length) {
      const text = [`${sale.TransactionIds} was changed on another device.`, ...advice].join(' ');
      this.#dialogs.showMessage('Transaction changed', text, 'OK');
    }
    return sale.IsVoided ? 'closed' : 'changed';
  }

  #adviceOnMoney(sale: Transaction, dueBefore: number): string | undefined {
    if (sale.IsVoided) return 'It has been voided. The card payment is recorded on it, and must be given back.';
    const due = toCents(sale.TotalDue);
    if (!due || due === dueBefore) return undefined;
    const money = this.#utilities.formatCurrency(Math.abs(due), true);
    return due > 0 ? `${money} is still owing.` : `It is now overpaid by ${money}, which must be given back.`;
  }
}
