import type { Item } from '@model/catalogue/item';

const GUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

export const isGuid = (text: string) => GUID.test(text);

type Id = string | null | undefined;

/** The items that a file may refer to, indexed once for all its rows. Ids match in either case. */
export class KnownItems {
  readonly #storeItemsById: Map<string, Item>;
  readonly #companyItemsById = new Map<string, Item>();
  readonly #byName: Map<string, Item[]>;
  readonly #bySku: Map<string, Item[]>;

  constructor(readonly storeItems: readonly Item[]) {
    this.#storeItemsById = new Map(storeItems.map((item) => [item.ItemId.toLowerCase(), item]));
    const topLevel = storeItems.filter(({ ParentItemId }) => !ParentItemId);
    this.#byName = Map.groupBy(topLevel, ({ Name }) => Name.toLowerCase());
    this.#bySku = Map.groupBy(storeItems, ({ SKU }) => SKU);
  }

  addCompanyItems(items: readonly Item[]): void {
    for (const item of items) this.#companyItemsById.set(item.ItemId.toLowerCase(), item);
  }

  inStore(id: Id): Item | undefined {
    return id ? this.#storeItemsById.get(id.toLowerCase()) : undefined;
  }

  /** An item that only other stores of the company sell. */
  elsewhere(id: Id): Item | undefined {
    return id ? this.#companyItemsById.get(id.toLowerCase()) : undefined;
  }

  find(id: Id): Item | undefined {
    return this.inStore(id) ?? this.elsewhere(id);
  }

  /** The store's top-level item of this name, in any letter case. */
  named(name: string | undefined): Item | undefined {
    return name ? this.#byName.get(name.toLowerCase())?.[0] : undefined;
  }

  withSku(sku: string | undefined): Item | undefined {
    return sku ? this.#bySku.get(sku)?.[0] : undefined;
  }
}
