import { randomUUID } from 'node:crypto';
import type { CompanyContext, Context } from '../frame/context';
import { KeyTaken } from '../frame/errors';
import { nextNumber } from './counters';
import { type Fields, keyOrNull, withoutClientFields } from './fields';

export interface StoredRecord extends Fields {
  Id: number;
  Revision: number;
}

interface Definition {
  /** The client's name for the collection, and the first segment of its paths. */
  controller: string;
  /** The field that holds the record's GUID. */
  key: string;
  /** A `shareable` record belongs to its store, unless it carries a `CompanyId`. */
  owner: 'company' | 'store' | 'shareable';
  /** Each company may have a record of its own under the same key. */
  perCompany?: true;
  /** A field to look records up by, with `childrenOf`. */
  parent?: string;
  /** Fields that are never stored: parsed twins of JSON texts, and screen flags. */
  twins?: readonly string[];
  /** Values for the fields that a new record leaves out. */
  defaults?: Fields;
}

/** Without a store, a context reaches the records of all the company's stores. */
type Scope = CompanyContext & { storeId?: string };

const collections = new Map<string, Collection>();

export function collectionNamed(controller: string): Collection | undefined {
  return collections.get(controller);
}

/** One kind of record in the entity store. Every operation but `findPublic` is confined to the context's company. */
export class Collection<Known = unknown, Row extends StoredRecord = StoredRecord & Known> {
  readonly controller: string;
  readonly key: string;
  readonly #definition: Definition;

  constructor(definition: Definition) {
    this.controller = definition.controller;
    this.key = definition.key;
    this.#definition = definition;
    collections.set(definition.controller, this);
  }

  find(scope: CompanyContext, key: unknown): Row | undefined {
    return this.#select(scope, 'key = ?', keyOrNull(key))[0];
  }

  /** For addresses that are opened without a token, where knowing the GUID is the right to read. */
  findPublic({ db }: Context, key: string): Row | undefined {
    return db.bodies<Row>('SELECT body FROM records WHERE key = ? AND kind = ?', key, this.controller)[0];
  }

  /** The records of the scope's store and those that the company shares, oldest first. */
  list(scope: Scope): Row[] {
    return scope.storeId
      ? this.#select(scope, '(store_id IS NULL OR store_id = ?)', scope.storeId)
      : this.#select(scope, 'TRUE');
  }

  /** The records of any store whose `parent` field holds the key, oldest first. */
  childrenOf(scope: CompanyContext, parentKey: string): Row[] {
    return this.#select(scope, 'parent_key = ?', parentKey);
  }

  /** Stores a new record, giving it its key (unless it brings one), `Id` and owner. */
  create(scope: Scope, fields: Fields): Row {
    const { owner, defaults, perCompany } = this.#definition;
    const key = keyOrNull(fields[this.key]);
    const sql = 'SELECT 1 FROM records WHERE key = ? AND kind = ? AND company_id <> ?';
    if (key && !perCompany && scope.db.exists(sql, key, this.controller, scope.companyId)) throw new KeyTaken();
    return this.#write(scope, {
      ...defaults,
      ...fields,
      ...(owner === 'company' ? { CompanyId: scope.companyId } : { StoreId: scope.storeId ?? null }),
      [this.key]: key ?? randomUUID(),
      Id: nextNumber(scope, this.controller),
      Revision: 1,
    });
  }

  /** Writes the changes over the stored record. What they leave out stays; so do its key, `Id` and store. */
  update(scope: CompanyContext, stored: Row, changes: Fields): Row {
    return this.#write(scope, {
      ...stored,
      ...changes,
      ...(this.#definition.owner === 'company' ? { CompanyId: scope.companyId } : { StoreId: stored['StoreId'] }),
      [this.key]: stored[this.key],
      Id: stored.Id,
      Revision: stored.Revision + 1,
    });
  }

  remove({ db, companyId }: CompanyContext, key: string): void {
    db.run('DELETE FROM records WHERE company_id = ? AND kind = ? AND key = ?', companyId, this.controller, key);
  }

  #select({ db, companyId }: CompanyContext, condition: string, ...values: (string | null)[]): Row[] {
    const sql = `SELECT body FROM records WHERE company_id = ? AND kind = ? AND ${condition} ORDER BY id`;
    return db.bodies<Row>(sql, companyId, this.controller, ...values);
  }

  #write({ db, companyId }: CompanyContext, fields: StoredRecord): Row {
    const { owner, parent, twins } = this.#definition;
    const record = withoutClientFields(fields, twins);
    const isShared = owner === 'company' || (owner === 'shareable' && record['CompanyId'] === companyId);
    db.put('records', {
      company_id: companyId,
      kind: this.controller,
      key: String(record[this.key]),
      id: record.Id,
      store_id: isShared ? null : (keyOrNull(record['StoreId']) ?? ''),
      parent_key: parent ? keyOrNull(record[parent]) : null,
      body: JSON.stringify(record),
    });
    return record as Row;
  }
}
