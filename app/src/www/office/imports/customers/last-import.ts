import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LocalKey } from '@core/databases/local-key';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { ImportCells, ImportRecord } from '@shared/import-wizard/definition/import-definition';
import { sha256 } from '@noble/hashes/sha2';
import { marksOf } from './customer-records';

const KEY = LocalKey.UnfinishedImport;
const IMPORTED_BEFORE = 'Imported with your last file. Importing it again will create a second customer.';
const CHANGED_SINCE =
  'If this customer came in before the import stopped, what has changed in the file since is left out.';

/** Digests of a row's cells, and of the people in it; so a device that is to hold no customers can keep them too. */
type KeptRow = [digests: string[], contactId: string];
interface Kept {
  /** Of files that stopped halfway. */
  rows: KeptRow[];
  /** Of the last file that went in whole. */
  finished: KeptRow[];
}
type KnownRecord = Omit<ImportRecord<Contact>, 'selected'>;

/** What became of the last files, because their rows may come again: after a failure, a reload or by mistake. */
@Injectable({ providedIn: 'root' })
export class LastImport {
  readonly #db = inject(IndexedDbProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  #sent: KeptRow[] = [];

  /** Rows of an unfinished import keep their ids, so that those stored already, and their credit, are not stored twice. */
  async recognize(records: readonly KnownRecord[]): Promise<void> {
    const { rows: unfinished, finished } = await this.#kept();
    if (!unfinished.length && !finished.length) return;

    const digests = new Map<KnownRecord, string[]>();
    for (const record of records) if (record.model) digests.set(record, this.#digestsOf(record.cells));
    for (const [record, [[cells], contactId]] of twinsAmong(unfinished, digests)) {
      if (record.model) record.model.ContactId = contactId;
      if (cells !== digests.get(record)?.[0]) record.infoReason ??= CHANGED_SINCE;
      digests.delete(record);
    }
    for (const record of twinsAmong(finished, digests).keys()) record.duplicateReason ??= IMPORTED_BEFORE;
  }

  async begin(records: readonly KnownRecord[], sent: readonly Contact[]): Promise<void> {
    const isSent = new Set(sent);
    this.#sent = [];
    for (const { model, cells } of records) {
      if (model && isSent.has(model)) this.#sent.push([this.#digestsOf(cells), model.ContactId]);
    }
    const { rows, finished } = await this.#kept();
    await this.#keep({ rows: [...this.#sent, ...this.#othersOf(rows)], finished });
  }

  async finish(): Promise<void> {
    const { rows } = await this.#kept();
    await this.#keep({ rows: this.#othersOf(rows), finished: this.#sent });
  }

  #digestsOf(cells: ImportCells): string[] {
    const { FirstName, LastName, DisplayName } = cells;
    // All staff of a company may be shown by its name.
    const names = FirstName || LastName ? [FirstName, LastName] : [DisplayName];
    const marks = marksOf(cells, this.#state.Store?.CountryCode);
    return [cells, ...marks.map(({ key }) => [...names, key])].map(digest);
  }

  async #kept(): Promise<Kept> {
    const kept = await this.#attempt((locals) => locals.get(KEY));
    return { rows: [], finished: [], ...(kept?.Value as Partial<Kept> | undefined) };
  }

  /** Another file may go in before the one that stopped comes again. */
  #othersOf(rows: KeptRow[]): KeptRow[] {
    const sentIds = new Set(this.#sent.map(([, contactId]) => contactId));
    return rows.filter(([, contactId]) => !sentIds.has(contactId));
  }

  async #keep(kept: Kept): Promise<void> {
    await this.#attempt((locals) => locals.put({ Key: KEY, Value: kept }));
  }

  /** An import must not fail for want of its own record. */
  async #attempt<T>(
    work: (locals: IndexedDbProvider['companyDB']['Locals']) => PromiseLike<T>,
  ): Promise<T | undefined> {
    try {
      return await work(this.#db.companyDB.Locals);
    } catch (error) {
      this.#log.handleError(error);
      return undefined;
    }
  }
}

/** Not the browser's own SHA-256, which a till served over plain HTTP on the shop's network does not have. */
function digest(value: object): string {
  const hash = sha256(new TextEncoder().encode(JSON.stringify(value)));
  return btoa(String.fromCharCode(...hash.subarray(0, 16)));
}

/** Finds each record's earlier row. It may have been corrected since, or have had its columns mapped otherwise. */
function twinsAmong(rows: readonly KeptRow[], records: ReadonlyMap<KnownRecord, string[]>): Map<KnownRecord, KeptRow> {
  const left = Map.groupBy(rows, ([[cells]]) => cells);
  const twins = new Map<KnownRecord, KeptRow>();
  for (const [record, [cells]] of records) {
    const twin = left.get(cells)?.shift();
    if (twin) twins.set(record, twin);
  }

  const people = new Map<string, KeptRow>();
  for (const row of [...left.values()].flat()) for (const person of row[0].slice(1)) people.set(person, row);
  const taken = new Set<KeptRow>();
  for (const [record, [, ...persons]] of records) {
    const twin = persons.map((person) => people.get(person)).find((row) => row && !taken.has(row));
    if (!twin || twins.has(record)) continue;
    twins.set(record, twin);
    taken.add(twin);
  }
  return twins;
}
