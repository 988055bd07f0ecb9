import { provideHttpClient } from '@angular/common/http';
import { provideLocationMocks } from '@angular/common/testing';
import type { EnvironmentProviders, Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { createTestCompany, type TestCompany } from '@backend/testing/controls-client';
import type { CompanyOptions } from '@backend/testing/controls-types';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LocalStorageProvider } from '@core/databases/local-storage-provider';
import { SESSION_DATABASE } from '@core/databases/schemas';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { Workplace } from '@core/session/workplace';
import { StateProvider } from '@core/state/state-provider';
import { Revision } from '@core/storage/revision';
import { StorageProvider } from '@core/storage/storage-provider';
import type { CompanyAndStore } from '@core/storage/store-loader';
import { ModelFactory } from '@model/model-factory';
import { provideTranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { inject, type Mock, onTestFinished, vi } from 'vitest';
import { CalendarDialogs } from '../counter/calendar/calendar-dialogs';
import { TransactionCalendar } from '../counter/saved-transaction/actions/transaction-calendar';
import { environment } from '../environments/environment';
import { LocalMaps } from '../integrations/local/local-maps';
import { Maps } from '../integrations/maps/maps';

type Providers = (Provider | EnvironmentProviders)[];

export interface TestDevice {
  /** The test's own company, with the back-end's test controls. */
  backend: TestCompany;
  /** Stands in for the blocking message box. */
  alert: Mock<typeof alert>;
}

/** What the core services need around them. Every address is a route, and the browser's own stays as it is. */
export function coreTestProviders(): Providers {
  return [
    provideHttpClient(),
    provideRouter([{ path: '**', children: [] }]),
    provideLocationMocks(),
    provideTranslateService(),
    { provide: Maps, useClass: LocalMaps },
    { provide: TransactionCalendar, useExisting: CalendarDialogs },
    // It would load the tests' own page anew: what a test leaves running finds the next one's log-in.
    { provide: Workplace, useValue: { leave: () => undefined, takeReason: () => '' } },
  ];
}

/** Makes a company on the local back-end and points a fresh TestBed at it. Nobody is signed in. */
export async function setUpDevice(options: CompanyOptions = {}, providers: Providers = []): Promise<TestDevice> {
  const backend = await createTestCompany(inject('backendUrl'), options);
  environment.localBackendOrigin = backend.host;
  TestBed.configureTestingModule({ providers: [...coreTestProviders(), ...providers] });
  await TestBed.inject(SESSION_DATABASE).Local.clear();

  const alert = vi
    .spyOn(window, 'alert')
    .mockReset()
    .mockImplementation(() => undefined);
  onTestFinished(() => alert.mockRestore());
  return { backend, alert };
}

/**
 * As `setUpDevice`, with the owner signed in to the first store: the token is stored, the databases are open with their
 * revision records, and the state holds the company, the store with its items, its first register and the store user.
 */
export async function signInTestSession(
  options: CompanyOptions = {},
  providers: Providers = [],
): Promise<TestDevice & { loaded: CompanyAndStore }> {
  const device = await setUpDevice({ itemsWithStore: true, ...options }, providers);
  // As at the counter, where the line is watched: an answer does not end what a test calls offline.
  TestBed.inject(ConnectionStatusProvider).doubts.subscribe();
  await TestBed.inject(LocalStorageProvider).refreshJWT(await device.backend.token());
  await openDatabases(TestBed.inject(IndexedDbProvider), device.backend);
  await TestBed.inject(Revision).init();

  const loaded = await firstValueFrom(TestBed.inject(StorageProvider).getCompanyAndStore());
  if (!loaded) throw new Error('The test store did not load');
  await firstValueFrom(TestBed.inject(ConfigurationProvider).init());
  takeCounter(loaded, device.backend.users.owner.userId);
  return { ...device, loaded };
}

function takeCounter(loaded: CompanyAndStore, userId: string): void {
  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  const store = (state.Store = factory.createStore());
  state.Company = factory.createCompany();
  state.Company.updateFrom(loaded.Company);
  store.updateFrom(loaded.Store);
  state.currentRegister = store.Registers[0];
  state.currentStoreUser = store.StoreUsers.find((storeUser) => storeUser.UserId === userId);
}

export async function openDatabases(db: IndexedDbProvider, { companyId, storeId }: TestCompany): Promise<void> {
  await Promise.all([db.loadGlobalDataBase(companyId), db.loadStoreDataBase(storeId)]);
}

/** Lets the pauses before a resend pass at once, and collects how long they would have been. */
export function skipResendPauses(): number[] {
  const longestPause = 3000;
  const pauses: number[] = [];
  const setRealInterval = window.setInterval.bind(window);
  // RxJS timers run on `setInterval`; IndexedDB and the network need the rest of the clock as it is.
  const spy = vi.spyOn(window, 'setInterval').mockImplementation((handler, delay = 0) => {
    if (delay <= longestPause) pauses.push(delay);
    return setRealInterval(handler, delay <= longestPause ? 0 : delay);
  });
  onTestFinished(() => spy.mockRestore());
  return pauses;
}
