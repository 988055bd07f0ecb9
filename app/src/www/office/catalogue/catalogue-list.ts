import type { Entity } from '@model/entity';
import type { Store } from '@model/store/store';
import { waiting } from '@shared/records/record-fields';
import { RecordList } from '@shared/records/record-list';
import { sameId } from '@shared/records/same-id';
import type { SidenavItem } from '@shared/sidenav-selector/sidenav-item';

interface Kind<T> {
  listIn: (store: Store) => T[];
  rowOf: (record: T) => Omit<SidenavItem<T>, 'object'>;
}

/** One of the store's lists, as a tab of the item settings edits it. */
export class CatalogueList<T extends Entity> extends RecordList<T> {
  readonly #kind: Kind<T>;

  constructor(kind: Kind<T>) {
    super();
    this.#kind = kind;
  }

  /** Stores a change of a listed record. The selection stays as it is. */
  async change(record: T, changes: Partial<T>): Promise<T | undefined> {
    return (await this.writer.save(this.writer.open(record), { changes }))?.record;
  }

  /** Stores a new record and shows it to a user who has waited for it. */
  async insert(record: T): Promise<T | undefined> {
    const isWaiting = waiting(this.editing);
    const saved = (await this.writer.save(record))?.record;
    if (saved && isWaiting()) this.show(saved);
    else this.updateNavItems();
    return saved;
  }

  /** Rebuilds the list and selects the record, or else the first one. */
  show(record: T | undefined): void {
    this.updateNavItems({ selectFirst: !record });
    if (record) this.selected.set(record);
  }

  /** The record that an address names by its number. */
  withId(id: string | null): T | undefined {
    return this.records().find(({ Id }) => sameId(Id, id));
  }

  protected records(): T[] {
    return this.state.Store ? this.#kind.listIn(this.state.Store) : [];
  }

  protected rowOf(record: T) {
    return this.#kind.rowOf(record);
  }
}
