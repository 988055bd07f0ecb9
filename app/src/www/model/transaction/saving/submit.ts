import { Overtaken } from '@core/http/call-outcome';
import { isQueued } from '@core/storage/sync-status';
import { dayjs } from '@core/utilities/dates';
import { errorMessage } from '@core/utilities/error-message';
import { Utilities } from '@core/utilities/utilities';
import { firstValueFrom } from 'rxjs';
import type { ModelServices } from '../../model-services';
import { giveBookedTime } from '../appointment';
import { isBeingPlaced } from '../debts';
import { customerGroupOf } from '../linked-group';
import { writeExtraData } from '../rebuild-transaction';
import { StatusHistory } from '../statuses/status-history';
import { dropRefundNote } from '../statuses/till-notes';
import type { SavedTransaction, Transaction } from '../transaction';
import { followEarlierVersion } from './earlier-version';
import { keepOwnSums, LocalBalances } from './local-balances';
import { raiseCounters, takeOfflineNumbers } from './order-counters';

/** Saves a sale for good: at the back-end, or in the offline queue with numbers of our own. */
export async function submit(
  sale: Transaction,
  services: ModelServices,
  cloudOnly: boolean,
): Promise<SavedTransaction | null> {
  prepare(sale, services);
  const balances = new LocalBalances(sale, services);
  try {
    await balances.apply();
    const saved = await save(sale, services, cloudOnly);
    if (saved) {
      keepOwnSums(sale, saved);
      await balances.keep();
      await settle(sale, services, saved);
    } else {
      balances.undo();
    }
    return saved;
  } catch (error) {
    balances.undo();
    if (!(error instanceof Overtaken)) report(services, error);
    throw error;
  }
}

function prepare(sale: Transaction, services: ModelServices): void {
  giveBookedTime(sale, services.stateProvider.Store);
  if (!sale.Id) sale.InsertedBy ||= sale.actingUserId;
  sale.refreshCalculations();
  new StatusHistory(sale, services).normalise();
  dropRefundNote(sale, sale.knownRefund);
  writeExtraData(sale, services);
  if (sale.EditHistoryArray.length) sale.EditHistory = Utilities.stringify(sale.EditHistoryArray);
  // Its customer may join a group later, and what was sold to them alone stays theirs. So does what they bring back.
  if (isBeingPlaced(sale) && !sale.isRefund) sale.CustomerGroupContactId = customerGroupOf(sale);
  // A stored one has its goods noted when it is opened.
  if (!sale.Id) sale.noteGoods();
}

async function save(sale: Transaction, services: ModelServices, cloudOnly: boolean): Promise<SavedTransaction | null> {
  const { connectionStatusProvider, logProvider, stateProvider } = services;
  const wasOnline = connectionStatusProvider.IsOnline;
  // Online, nothing is awaited between this look at the connection and the save: it cannot be queued without a number.
  if (!wasOnline) {
    logProvider.log('Connection is offline, generating order numbers on the client');
    // An empty cart may have stood open since yesterday. Online, the back-end dates a new sale.
    const isNew = !sale.Id && !sale.isExisting && !sale.TransactionDetails.some((line) => line.Id);
    if (isNew) sale.TransactionDateTime = dayjs();
    const prefix = [stateProvider.Store?.Id ?? 0, stateProvider.currentRegister?.Id ?? 0].join('.');
    await takeOfflineNumbers(services, sale.TransactionDetails, prefix);
  }
  const saved = (await firstValueFrom(sale.save(cloudOnly), { defaultValue: null })) ?? null;
  // The till has learnt from this very save that it is offline, so the sale goes into the queue.
  if (!saved && wasOnline && !connectionStatusProvider.IsOnline) return save(sale, services, cloudOnly);
  return saved && followEarlierVersion(saved, sale, services);
}

/** The sale is stored by now, so a failure here must not look like a failed sale. */
async function settle(sale: Transaction, services: ModelServices, saved: SavedTransaction): Promise<void> {
  const steps = await Promise.allSettled([
    keepStoredCustomer(services, saved),
    raiseCounters(services, saved.TransactionDetails ?? []),
    sale.removeModifiedFromIdb(),
  ]);
  for (const step of steps) {
    if (step.status === 'rejected') services.logProvider.handleError(step.reason);
  }
}

/** The back-end's balances replace our own sums, unless the device has a newer version of the contact. */
async function keepStoredCustomer({ indexedDbProvider }: ModelServices, saved: SavedTransaction): Promise<void> {
  if (isQueued(saved) || !saved.Customer?.Revision || !(await indexedDbProvider.getRevision('Contacts'))) return;
  await indexedDbProvider.bulkPut('Contacts', [Utilities.getObjectCopy(saved.Customer)]);
}

function report({ dialogProvider, logProvider, utilitiesProvider }: ModelServices, error: unknown): void {
  const text = errorMessage(error);
  if (text.includes('outdate')) utilitiesProvider.showOutdatedVersion();
  else dialogProvider.showMessage('Error placing transaction', text, 'OK');
  logProvider.handleError(error);
}
