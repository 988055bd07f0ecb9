import { SyncStatus } from '@core/storage/sync-status';
import { firstValueFrom } from 'rxjs';
import { toCents } from '../line-amounts';
import { sequenceOf } from '../order-numbers';
import type { SavedTransaction, Transaction } from '../transaction';

// A save that seemed to fail may have arrived, with only its replies lost. The back-end then takes the next post for a
// repeat, and answers with what it has: without the payment or the line that the cashier has added since.

export function isEarlierVersion(stored: SavedTransaction, sale: Transaction): boolean {
  if (sale.Id || !stored.Id) return false;
  const unmatched = [...(stored.Payments ?? [])];
  const hasEveryPayment = sale.Payments.every(({ PaymentMethodId, Amount }) => {
    const twin = unmatched.findIndex((row) => row.PaymentMethodId === PaymentMethodId && row.Amount === Amount);
    return twin >= 0 && unmatched.splice(twin, 1);
  });
  const total = sale.Calc_TotalCalculatedIncludingTax;
  return !hasEveryPayment || toCents(stored.Calc_TotalCalculatedIncludingTax ?? total) !== toCents(total);
}

/** Sends the sale through the offline queue, where a later version is taken as such. It keeps the stored numbers. */
export async function followEarlierVersion(stored: SavedTransaction, sale: Transaction) {
  for (const line of sale.TransactionDetails) {
    const numbered = stored.TransactionDetails?.find((other) => sequenceOf(other) === sequenceOf(line));
    if (numbered) Object.assign(line, { Id: numbered.Id, OfflinePrefix: numbered.OfflinePrefix });
  }
  sale.SyncStatus = SyncStatus.Sync;
  await firstValueFrom(sale.saveOfflineToSync());
  return firstValueFrom(sale.save());
}
