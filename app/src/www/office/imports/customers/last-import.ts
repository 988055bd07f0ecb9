import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LocalKey } from '@core/databases/local-key';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { ImportCells, ImportRecord } from '@shared/import-wizard/definition/import-definition';
import { marksOf } from './customer-records';

const KEY = LocalKey.UnfinishedImport;
const IMPORTED_BEFORE = 'Imported with your last file. Importing it again will create a second customer.';
const CHANGED_SINCE =
  'If this customer came in before the import stopped, what has changed in the file since is left out.';

type KeptRow = [cells: string, contactId: string];

interface KeptImport {
  companyId?: string;
  /** The cells of each row that was sent, as text, and the id of its customer. */
  rows: KeptRow[];
  isFinished: boolean;
}

const keyOf = ({ cells }: ImportRecord) => JSON.stringify(cells);
const peopleIn = (cells: ImportCells) =>
  marksOf(cells).map(({ key }) => JSON.stringify([cells['FirstName'], cells['LastName'], key]));

/** What became of the last file, because its rows may come again: after a failure, a reload or by mistake. */
@Injectable({ providedIn: 'root' })
export class LastImport {
  readonly #db = inject(IndexedDbProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  #kept?: KeptImport;

  /** Rows of an unfinished import keep their ids, so that those stored already, and their credit, are not stored twice. */
  async recognize(records: ImportRecord<Contact>[]): Promise<void> {
    const isOwn = this.#kept?.companyId === this.#state.Company?.CompanyId;
    const last = (isOwn && this.#kept) || (await this.#read());
    for (const [record, [cells, contactId]] of twinsAmong(last?.rows ?? [], records)) {
      if (!record.model) continue;
      if (last?.isFinished) {
        record.duplicateReason ??= IMPORTED_BEFORE;
        continue;
      }
      record.model.ContactId = contactId;
      if (cells !== keyOf(record)) record.infoReason ??= CHANGED_SINCE;
    }
  }

  async begin(records: readonly ImportRecord<Contact>[], sent: readonly Contact[]): Promise<void> {
    const isSent = new Set(sent);
    const rows = records.flatMap((record): KeptRow[] =>
      record.model && isSent.has(record.model) ? [[keyOf(record), record.model.ContactId]] : [],
    );
    this.#kept = { companyId: this.#state.Company?.CompanyId, rows, isFinished: false };
    // A device that is to hold no customers holds no file of them either.
    if (this.#state.Company?.CacheContacts)
      await this.#attempt((locals) => locals.put({ Key: KEY, Value: this.#kept }));
  }

  async finish(): Promise<void> {
    if (this.#kept) this.#kept.isFinished = true;
    await this.#attempt((locals) => locals.delete(KEY));
  }

  async #read(): Promise<KeptImport | undefined> {
    return (await this.#attempt((locals) => locals.get(KEY)))?.Value as KeptImport | undefined;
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

/** Finds each record's earlier row. It may have been corrected since, or have had its columns mapped otherwise. */
function twinsAmong(rows: KeptRow[], records: readonly ImportRecord<Contact>[]): Map<ImportRecord<Contact>, KeptRow> {
  const left = Map.groupBy(rows, ([cells]) => cells);
  const twins = new Map(
    records.flatMap((record) => {
      const twin = left.get(keyOf(record))?.shift();
      return twin ? [[record, twin] as const] : [];
    }),
  );

  const people = new Map<string, KeptRow>();
  for (const row of [...left.values()].flat()) {
    for (const person of peopleIn(JSON.parse(row[0]) as ImportCells)) people.set(person, row);
  }
  const taken = new Set<KeptRow>();
  for (const record of records.filter((record) => !twins.has(record))) {
    const twin = peopleIn(record.cells)
      .map((person) => people.get(person))
      .find((row) => row && !taken.has(row));
    if (!twin) continue;
    twins.set(record, twin);
    taken.add(twin);
  }
  return twins;
}
