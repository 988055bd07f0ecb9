// Runs in a page of the application's origin.
import Dexie from 'dexie';

/** Writes a table's rows into an empty table with the same indexes, in one call, and gives the time that it took. */
async function barePut(databaseName: string, tableName: string): Promise<number> {
  const original = await new Dexie(databaseName).open();
  const table = original.table<object>(tableName);
  const rows = await table.toArray();
  const { primKey, indexes } = table.schema;
  original.close();

  const bare = new Dexie('Bare', { chromeTransactionDurability: 'strict' });
  bare.version(1).stores({ [tableName]: [primKey, ...indexes].map(({ src }) => src).join() });
  await bare.open();
  const start = performance.now();
  await bare.table(tableName).bulkPut(rows);
  const elapsed = performance.now() - start;
  bare.close();
  return elapsed;
}

declare global {
  interface Window {
    barePut: typeof barePut;
  }
}
window.barePut = barePut;
