import type { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import type { LogProvider } from '@core/log/log-provider';
import type { Table } from 'dexie';
import { type Counter, type NumberedLine, raisedCounters } from '../order-numbers';

interface CounterServices {
  indexedDbProvider: IndexedDbProvider;
  logProvider: LogProvider;
}

function counterTable(indexedDbProvider: IndexedDbProvider): Table<Counter> {
  return indexedDbProvider.table<Counter>('Categories');
}

export function readCounters({ indexedDbProvider }: CounterServices): Promise<Counter[]> {
  return counterTable(indexedDbProvider).toArray();
}

/** Raises the local counters to the numbers of saved lines. A failure is logged, never thrown. */
export async function raiseCounters(services: CounterServices, lines: readonly NumberedLine[]): Promise<void> {
  try {
    const table = counterTable(services.indexedDbProvider);
    const written = await table.db.transaction('rw', table, async () =>
      table.bulkPut(raisedCounters(lines, await table.toArray()), { allKeys: true }),
    );
    services.logProvider.log(`Categories updated. Data imported: ${written.length}`);
  } catch (error) {
    services.logProvider.handleError(error);
  }
}
