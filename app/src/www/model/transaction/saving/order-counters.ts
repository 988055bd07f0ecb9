import type { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import type { LogProvider } from '@core/log/log-provider';
import type { Table } from 'dexie';
import { type Counter, type NumberedLine, numberOffline, raisedCounters } from '../order-numbers';

interface CounterServices {
  indexedDbProvider: IndexedDbProvider;
  logProvider: LogProvider;
}

/** The row that holds this device's own part of its offline numbers. It is lost together with the counters. */
const DEVICE = 'Device';
/** A0 to ZZ: a longer number would make the barcode of an item label too wide for the printer, which then leaves it out. */
const [BASE, FIRST_CODE, CODES] = [36, 360, 936];

function counterTable(indexedDbProvider: IndexedDbProvider): Table<Counter> {
  return indexedDbProvider.table<Counter>('Categories');
}

/** Two devices may be at the same register, and offline neither hears of the other's numbers. */
function deviceAmong(counters: readonly Counter[]): Counter {
  const drawn = { CategoryId: DEVICE, MaxId: FIRST_CODE + Math.floor(Math.random() * CODES) };
  return counters.find(({ CategoryId }) => CategoryId === DEVICE) ?? drawn;
}

/** Takes the numbers and raises the counters in one step, so that no other window, and no later start, gives them again. */
export function takeOfflineNumbers(
  { indexedDbProvider }: CounterServices,
  lines: readonly NumberedLine[],
  prefix: string,
): Promise<void> {
  const table = counterTable(indexedDbProvider);
  return table.db.transaction('rw', table, async () => {
    const counters = await table.toArray();
    const device = deviceAmong(counters);
    numberOffline(lines, counters, prefix + device.MaxId.toString(BASE).toUpperCase());
    await table.bulkPut([device, ...raisedCounters(lines, counters)]);
  });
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
