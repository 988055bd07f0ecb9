import { errorMessage } from '@core/utilities/error-message';
import { Utilities } from '@core/utilities/utilities';
import { firstValueFrom } from 'rxjs';
import { ContactType } from '../../contact/contact-type';
import { filled } from '../../entity';
import type { ModelServices } from '../../model-services';
import { numberOffline } from '../order-numbers';
import { writeExtraData } from '../rebuild-transaction';
import { StatusHistory } from '../statuses/status-history';
import type { SavedTransaction, Transaction } from '../transaction';
import { LocalBalances } from './local-balances';
import { raiseCounters, readCounters } from './order-counters';

/** Saves a sale for good: at the back-end, or in the offline queue with numbers of our own. */
export async function submit(
  sale: Transaction,
  services: ModelServices,
  cloudOnly: boolean,
): Promise<SavedTransaction | null> {
  prepare(sale, services);
  const balances = new LocalBalances(sale, services);
  services.stateProvider.IsBusy = true;
  try {
    await balances.apply();
    const saved = await save(sale, services, cloudOnly);
    await (saved ? balances.keep() : balances.undo());
    if (saved) await settle(sale, services, saved);
    return saved;
  } catch (error) {
    await balances.undo();
    report(services, error);
    throw error;
  } finally {
    services.stateProvider.IsBusy = false;
  }
}

function prepare(sale: Transaction, services: ModelServices): void {
  sale.refreshCalculations();
  new StatusHistory(sale, services).normalise();
  writeExtraData(sale);
  if (sale.EditHistoryArray.length) sale.EditHistory = Utilities.stringify(sale.EditHistoryArray);

  const customer = sale.Customer;
  const groupId = customer?.ContactType === ContactType.Group ? customer.ContactId : customer?.ContactGroupId;
  if (groupId) sale.CustomerGroupContactId = groupId;
}

async function save(sale: Transaction, services: ModelServices, cloudOnly: boolean): Promise<SavedTransaction | null> {
  const { connectionStatusProvider, logProvider, stateProvider } = services;
  const counters = connectionStatusProvider.IsOnline ? [] : await readCounters(services);

  // Nothing is awaited between this look at the connection and the save, so both take the same path.
  if (!connectionStatusProvider.IsOnline) {
    logProvider.log('Connection is offline, generating order numbers on the client');
    const prefix = [stateProvider.Store?.Id ?? 0, stateProvider.currentRegister?.Id ?? 0].join('.');
    numberOffline(sale.TransactionDetails, counters, prefix);
  }
  return (await firstValueFrom(sale.save(cloudOnly), { defaultValue: null })) ?? null;
}

/** The sale is stored by now, so a failure here must not look like a failed sale. */
async function settle(sale: Transaction, services: ModelServices, saved: SavedTransaction): Promise<void> {
  const steps = await Promise.allSettled([
    keepNewerCustomer(services, saved.Customer),
    raiseCounters(services, saved.TransactionDetails ?? []),
    sale.removeModifiedFromIdb(),
  ]);
  for (const step of steps) {
    if (step.status === 'rejected') services.logProvider.handleError(step.reason);
  }
}

async function keepNewerCustomer(services: ModelServices, customer: SavedTransaction['Customer']): Promise<void> {
  if (!customer?.Revision) return;
  const known = await services.indexedDbProvider.getRevision('Contacts');
  if (!known || customer.Revision <= known.Revision) return;
  const contact = filled(services.modelFactory.createContact(), customer);
  await firstValueFrom(contact.saveOfflineToSync(), { defaultValue: null });
}

function report({ dialogProvider, logProvider, utilitiesProvider }: ModelServices, error: unknown): void {
  const text = errorMessage(error);
  if (text.includes('outdate')) utilitiesProvider.showOutdatedVersion();
  else dialogProvider.showMessage('Error placing transaction', text, 'OK');
  logProvider.handleError(error);
}
