/*
 * Gathers the shared providers, the entity factory and two display pipes into one read-only
 * bundle. An entity reads it through `services`, as a payment method does to log and to get the
 * app's version. Since the imports are types only, they are erased on compiling and load none of
 * the modules they name.
 */
import type { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import type { DialogProvider } from '@core/dialogs/dialog-provider';
import type { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import type { HttpServiceProvider } from '@core/http/http-service-provider';
import type { LogProvider } from '@core/log/log-provider';
import type { Busy } from '@core/state/busy';
import type { StateProvider } from '@core/state/state-provider';
import type { StorageProvider } from '@core/storage/storage-provider';
import type { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { ModelFactory } from './model-factory';
import type { PaymentMethodIdToNamePipe } from './pipes/payment-method-id-to-name-pipe';
import type { UserIdToDisplayNamePipe } from './pipes/user-id-to-display-name-pipe';

/** What the factory hands to every entity. Entities know these by type only, so no import cycle can arise. */
export interface ModelServices {
  /**
   * Lets an entity create nested objects without importing their classes as values:
   * `PaymentMethod.rebuild` calls `createBreakup` here and knows `Breakup` only as a type.
   */
  readonly modelFactory: ModelFactory;
  readonly storageProvider: StorageProvider;
  readonly logProvider: LogProvider;
  readonly indexedDbProvider: IndexedDbProvider;
  readonly stateProvider: StateProvider;
  readonly busy: Busy;
  readonly utilitiesProvider: UtilitiesProvider;
  readonly connectionStatusProvider: ConnectionStatusProvider;
  readonly httpServiceProvider: HttpServiceProvider;
  readonly dialogProvider: DialogProvider;
  readonly useridtodisplaynamePipe: UserIdToDisplayNamePipe;
  readonly paymentMethodIdToNamePipe: PaymentMethodIdToNamePipe;
}
