import { inject, Injectable } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { LocalKey } from '@core/databases/local-key';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { ImportRecord } from '@shared/import-wizard/definition/import-definition';

const KEY = LocalKey.UnfinishedImport;
const IMPORTED_BEFORE = 'Imported with your last file. Importing it again will create a second customer.';

interface KeptImport {
  /** The cells of each row that was sent, as text, and the id of its customer. */
  rows: [cells: string, contactId: string][];
  isFinished: boolean;
}

const keyOf = ({ cells }: ImportRecord) => JSON.stringify(cells);

/** What became of the last file, because its rows may come again: after a failure, a reload or by mistake. */
@Injectable({ providedIn: 'root' })
export class LastImport {
  readonly #db = inject(IndexedDbProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  #kept?: KeptImport;

  /** Rows of an unfinished import keep their ids, so that those stored already, and their credit, are not stored twice. */
  async recognize(records: ImportRecord<Contact>[]): Promise<void> {
    const last = this.#kept ?? (await this.#read());
    const earlier = Map.groupBy(last?.rows ?? [], ([cells]) => cells);
    for (const record of records) {
      const twin = earlier.get(keyOf(record))?.shift();
      if (!twin || !record.model) continue;
      if (last?.isFinished) record.duplicateReason ??= IMPORTED_BEFORE;
      else record.model.ContactId = twin[1];
    }
  }

  async begin(records: readonly ImportRecord<Contact>[], sent: readonly Contact[]): Promise<void> {
    const isSent = new Set(sent);
    const rows = records.flatMap((record): KeptImport['rows'] =>
      record.model && isSent.has(record.model) ? [[keyOf(record), record.model.ContactId]] : [],
    );
    this.#kept = { rows, isFinished: false };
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
