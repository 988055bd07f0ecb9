/*
 * Serves the generic record list from one list of the store: a Kind supplies the records, a new
 * record and the row that shows one, and the class passes the base's calls on to it.
 */
import type { Entity } from '@model/entity';
import type { Store } from '@model/store/store';
import { RecordList } from '@shared/records/record-list';
import type { SidenavItem } from '@shared/sidenav-selector/sidenav-item';

interface Kind<T> {
  listIn: (store: Store) => T[];
  create: () => T;
  rowOf: (record: T) => Omit<SidenavItem<T>, 'object'>;
}

/** One of the store's lists, as a tab of the item settings edits it. */
export class CatalogueList<T extends Entity> extends RecordList<T> {
  readonly #kind: Kind<T>;

  constructor(kind: Kind<T>) {
    super();
    this.#kind = kind;
  }

  /**
   * Empty while the state has no store.
   */
  protected records(): T[] {
    return this.state.Store ? this.#kind.listIn(this.state.Store) : [];
  }

  protected create(): T {
    return this.#kind.create();
  }

  protected rowOf(record: T) {
    return this.#kind.rowOf(record);
  }
}
