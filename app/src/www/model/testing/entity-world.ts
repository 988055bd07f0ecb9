/*
 * Sets up the surroundings for model tests: factory, state and storage come from Angular's
 * injector, and the configuration provider is replaced by one with a short menu table. The caller
 * gets these objects back with a signed-in company and store, and a function that reads the logged
 * errors.
 */
import { TestBed } from '@angular/core/testing';
import type { MenuDefinition } from '@core/configuration/configuration';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { of } from 'rxjs';
import { onTestFinished, vi } from 'vitest';
import { ModelFactory } from '../model-factory';

const MENUS: MenuDefinition[] = [
  { KEY: 1, LABEL: 'Sell', ROUTE: 'transact' },
  { KEY: 20, LABEL: 'Payments', ROUTE: 'reports/payments', HASDATEPICKER: true },
  { KEY: 29, LABEL: 'Withheld page', ROUTE: 'withheld' },
  ...[215, 218, 219, 320, 341, 399, 400].map((KEY) => ({ KEY, LABEL: `Permission ${KEY}` })),
];

export const json = (value: unknown) => JSON.stringify(value);

/** The real factory and state with a small `MENUS` table, signed in to a company and store built from these rows. */
export function entityWorld(rows: { company?: object; store?: object } = {}) {
  // Has to come before the first `inject`, which creates the test module and closes it to further
  // configuration.
  TestBed.configureTestingModule({
    providers: [{ provide: ConfigurationProvider, useValue: { init: () => of(undefined), menus: MENUS } }],
  });
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  // Vitest accepts this hook only while a test is running, so `entityWorld` must be called inside
  // a test. Real timers return even if the test itself switched to fake ones.
  onTestFinished(() => {
    vi.restoreAllMocks();
    vi.useRealTimers();
  });

  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  const company = (state.Company = factory.createCompany());
  company.updateFrom({ CompanyId: 'company', ...rows.company });
  const store = (state.Store = factory.createStore());
  // The caller's rows are spread last and win over the defaults: a `CurrencyCode` of "EUR"
  // replaces "USD", while `CurrencyDisplay` stays "symbol".
  store.updateFrom({ StoreId: 'store', CurrencyCode: 'USD', CurrencyDisplay: 'symbol', ...rows.store });

  // The queue is read at each call, so it includes what was logged after the setup.
  const logged = () => TestBed.inject(ErrorQueueProvider).Logs.join('\n');
  return { factory, state, company, store, storage: TestBed.inject(StorageProvider), logged };
}
