import { escapeHtml } from '@core/utilities/escape-html';
import { pairOff } from '@core/utilities/pair-off';
import { firstValueFrom } from 'rxjs';
import type { ModelServices } from '../../model-services';
import type { SavedTransaction, Transaction } from '../transaction';
import { isStoredAs } from './essence';
import { nextVersion } from './next-version';
import { isSameTender } from './twins';

// A save that seemed to fail may have arrived, with only its replies lost. The back-end then takes the next post for a
// repeat, and answers with what it has: without what the cashier has changed since.

/**
 * Gives the reply to a new sale's post, or, when that is an earlier version, saves the sale as the next one. The sale
 * itself stays new, so that a failure here is mended by the next attempt.
 */
export async function followEarlierVersion(
  reply: SavedTransaction,
  sale: Transaction,
  services: ModelServices,
): Promise<SavedTransaction | null> {
  if (sale.Id || !reply.Id) return reply;
  const stored = sale.remade(reply);
  if (isStoredAs(sale, stored)) return reply;
  // Its counter transaction has taken back exactly what is stored.
  if (stored.IsVoided) {
    tellVoided(sale, stored, services);
    return reply;
  }

  const { next, wasPaidElsewhere } = nextVersion(sale, stored, services);
  // The reply has taken the place of the sale's copy on the device, which may be the only record of a charge.
  await firstValueFrom(sale.persistChanges());
  const saved = await firstValueFrom(next.save());
  if (saved && wasPaidElsewhere && next.TotalDue < 0) tellOverpaid(next, services);
  return saved;
}

function tellVoided(
  sale: Transaction,
  stored: Transaction,
  { dialogProvider, utilitiesProvider }: ModelServices,
): void {
  const unrecorded = pairOff(sale.Payments, stored.Payments, isSameTender).flatMap(([own, twin]) => (twin ? [] : own));
  const advice = unrecorded.map(({ Amount, PaymentMethod: method, ProcessorRef }) => {
    const reference = ProcessorRef ? ` (reference ${ProcessorRef})` : '';
    return `${utilitiesProvider.formatCurrency(Amount, true)} by ${method?.Name}${reference} was not recorded, and must be given back.`;
  });
  const text = ['An earlier save of this sale did arrive, and was voided on another device.', ...advice].join(' ');
  dialogProvider.showWarning('Transaction changed', escapeHtml(text));
}

function tellOverpaid({ TotalDue }: Transaction, { dialogProvider, utilitiesProvider }: ModelServices): void {
  const money = utilitiesProvider.formatCurrency(-TotalDue, true);
  const text = `An earlier save of this sale did arrive, and was paid on another device. It is now overpaid by ${money}, which must be given back.`;
  dialogProvider.showWarning('Transaction changed', text);
}
