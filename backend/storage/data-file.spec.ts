/*
 * Checks that a data file whose tables differ from the schema is refused and left byte for byte
 * unchanged.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { openDataFile } from './data-file';

it.each(['ALTER TABLE payments DROP COLUMN tax', 'DROP TABLE transaction_dates'])(
  'refuses a file of another version, and leaves it as it is (%s)',
  (difference) => {
    const folder = mkdtempSync(join(tmpdir(), 'data-file-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const file = join(folder, 'old.sqlite');
    openDataFile(file).close();
    const reopened = openDataFile(file);
    reopened.exec(difference);
    reopened.close();
    // Closing the last connection folds the write-ahead log into the file, so these bytes already
    // include the dropped column or table.
    const before = readFileSync(file);

    expect(() => openDataFile(file)).toThrow(/old\.sqlite was made by another version\. Move it away/);
    expect(readFileSync(file).equals(before)).toBe(true);
  },
);
