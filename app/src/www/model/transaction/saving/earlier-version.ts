import { Overtaken } from '@core/http/call-outcome';
import { firstValueFrom } from 'rxjs';
import type { ModelServices } from '../../model-services';
import type { SavedTransaction, Transaction } from '../transaction';
import { isStoredAs } from './essence';
import { nextVersion } from './next-version';

/**
 * A save that seemed to fail may have arrived, with only its replies lost. The back-end then takes the next post for a repeat,
 * and answers with what it has: without what the cashier has changed since, and with what others have.
 */
export async function followEarlierVersion(
  reply: SavedTransaction,
  sale: Transaction,
  services: ModelServices,
): Promise<SavedTransaction | null> {
  if (sale.Id || !reply.Id) return reply;
  const stored = sale.remade(reply);
  if (isStoredAs(sale, stored)) return reply;
  if (sale.wasSent) {
    // The reply has taken the place of the sale's copy on the device, which may be the only record of a charge.
    await firstValueFrom(sale.persistChanges());
    // Whoever sent it catches up, and saves it as the next version.
    throw new Overtaken();
  }
  if (stored.IsVoided) return reply;
  return firstValueFrom(nextVersion(sale, stored, services).save());
}
