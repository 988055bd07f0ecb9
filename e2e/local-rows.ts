import type { Page } from '@playwright/test';

type Row = Record<string, unknown>;

/** The rows of a table on the device. The company's database is named by its id, and so is each store's. */
export function localRows(page: Page, database: string, table: string): Promise<Row[]> {
  return page.evaluate(
    ([database, table]) =>
      new Promise<Row[]>((resolve, reject) => {
        const opening = indexedDB.open(database);
        opening.onerror = reject;
        // Looking must not create a database that the application has yet to make.
        opening.onupgradeneeded = () => {
          resolve([]);
          opening.transaction?.abort();
        };
        opening.onsuccess = () => {
          const reading = opening.result.transaction(table).objectStore(table).getAll();
          reading.onsuccess = () => resolve(reading.result as Row[]);
          opening.result.close();
        };
      }),
    [database, table],
  );
}

export function putLocalRow(page: Page, database: string, table: string, row: Row): Promise<void> {
  return page.evaluate(
    ([database, table, row]) =>
      new Promise<void>((resolve, reject) => {
        const opening = indexedDB.open(database);
        opening.onerror = reject;
        opening.onsuccess = () => {
          const writing = opening.result.transaction(table, 'readwrite');
          writing.objectStore(table).put(row);
          writing.oncomplete = () => resolve(opening.result.close());
          writing.onabort = reject;
        };
      }),
    [database, table, row] as const,
  );
}
