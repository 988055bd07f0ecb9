/*
 * Fills stores with taxes, categories, items, layouts and price books. Each call of `stock` writes
 * one store's own records, while two maps keep the items and attributes by name from call to call,
 * so that a further store reuses their ids. Within a call the order counts: bundles and price
 * books find their items by name, so those items must have been saved before.
 */
import { randomUUID } from 'node:crypto';
import { fullNameOf } from '../catalogue/item-names';
import { type Item, saveItem } from '../catalogue/items';
import type { StoreContext } from '../frame/context';
import { attributes, categories, layouts, priceBooks, taxes } from '../settings/settings-records';
import type { Fields } from '../storage/fields';
import { stores } from '../stores/store-records';
import { ADD_ONS, type Department, DEPARTMENTS, PRICE_BOOKS, type Product } from './catalogue';
import { addPicture } from './pictures';

/** Stocks one store after another with the catalogue. Items and attributes are made once and shared. */
export class Stocker {
  /**
   * Keyed by what `fullNameOf` gives for the saved item, so bundles and price books have to spell
   * names the same way.
   */
  readonly #items = new Map<string, Item>();
  readonly #attributeIds = new Map<string, string>();
  readonly #departments: Department[];
  readonly #withPictures: boolean;

  constructor({ extraItems = 0, pictures = false, departments = DEPARTMENTS }) {
    this.#withPictures = pictures;
    // Prices climb by 0.50 from 5 to 49.50 and start again after 90 items, and a group holds 100.
    // Index 100 gives Article 101 at 10 (5 + 10 / 2) in Range 2.
    const products = Array.from({ length: extraItems }, (_, index) => ({
      name: `Article ${index + 1}`,
      price: 5 + (index % 90) / 2,
      group: `Range ${Math.floor(index / 100) + 1}`,
      fields: { SKU: `ART${index + 1}` },
    }));
    this.#departments = extraItems ? [...departments, { name: 'Warehouse', fields: {}, products }] : departments;
  }

  /**
   * Empty until `stock` has run, and a new array each time, so a caller cannot change the map
   * through it.
   */
  get attributeIds(): string[] {
    return [...this.#attributeIds.values()];
  }

  stock(context: StoreContext): void {
    const gst = taxes.create(context, { Name: 'GST', Rate: 10, IsInclusive: true });
    // The add-ons come last, so a bundle that names one would not find it in the first store.
    for (const department of [...this.#departments, ADD_ONS]) {
      const { CategoryId } = categories.create(context, {
        Name: department.name,
        Prefix: '',
        SeparateSequence: false,
        ...department.category,
      });
      // Later spreads win: a department overrides the defaults, but not the category or the tax. A
      // product's own `fields` come later still, in `#addProduct`.
      const common = { ...ITEM_DEFAULTS, ...department.fields, CategoryId, Taxes: JSON.stringify([gst.TaxId]) };
      const tiles = department.products.map((product) => ({
        ItemId: this.#addProduct(context, product, common).ItemId,
        GroupName: product.group ?? '',
      }));
      // Add-ons are saved as items but get no layout of their own.
      if (department === ADD_ONS) continue;
      layouts.create(context, {
        Name: department.name,
        Items: JSON.stringify(tiles),
        ShowPrice: true,
        // Fittings are booked by the clock.
        ShowDuration: department.name === 'Alterations',
      });
    }
    for (const [Name, prices] of Object.entries(PRICE_BOOKS)) {
      // A book is left out whole when one of its items is unknown, as can happen when the
      // constructor was given other departments. Otherwise `#item` would throw.
      if (!Object.keys(prices).every((name) => this.#items.has(name))) continue;
      const entries = Object.entries(prices).map(([name, Price]) => {
        const { ItemId, ParentItemId = '' } = this.#item(name);
        return { ItemId, ParentItemId, Price };
      });
      priceBooks.create(context, { Name, Items: JSON.stringify(entries), UseDurations: false });
    }
  }

  #addProduct(context: StoreContext, { name, price, variants, bundle, fields }: Product, common: Fields): Item {
    const ImageId = this.#withPictures ? addPicture(context, name) : undefined;
    const base = { ...common, ImageId, Name: name, RetailPrice: price, ...fields };
    // A bundle is tested first, so a product with both a bundle and variants is saved as a bundle.
    if (bundle) return this.#save(context, { ...base, Bundle: this.#bundleText(context, bundle) });
    if (!variants) return this.#save(context, base);

    // A row holds one value for each attribute in `variants.by`, in that order, and then the
    // price. With `by` as ['Size'], the row ['Large', 30] gives one attribute with the value Large
    // and a price of 30.
    const attributesText = (values: unknown[]) =>
      JSON.stringify(
        variants.by.map((by, level) => ({
          AttributeId: this.#attributeId(context, by, values[level]),
          Value: values[level],
        })),
      );
    const variant = (row: unknown[]) => ({ ...base, Attributes: attributesText(row), RetailPrice: row.at(-1) });
    // The first variant heads the family, and stands for it on the layout.
    const [first = [], ...others] = variants.prices;
    // The head is saved twice: the others need its id as their parent, and it needs theirs, which
    // exist only after they are saved.
    const head = this.#save(context, variant(first));
    const variantIds = others.map((row) => this.#save(context, { ...variant(row), ParentItemId: head.ItemId }).ItemId);
    return saveItem(context, { ...head, Variants: JSON.stringify(variantIds) });
  }

  #bundleText(context: StoreContext, lines: NonNullable<Product['bundle']>): string {
    const lineTaxes = taxes.list(context).map(({ TaxId, Rate, IsInclusive }) => ({ TaxId, Rate, IsInclusive }));
    // Has to be above zero, as prices are divided by it. At 100 an hour, a line priced at 40 takes
    // 24 minutes (60 * 40 / 100).
    const productionPerHour = Number(stores.find(context, context.storeId)?.['ProductionPerHour']);
    const TransactionDetails = lines.map(([name, Quantity, Price]) => {
      const item = this.#item(name);
      return {
        ItemId: item.ItemId,
        CategoryId: item.CategoryId,
        Quantity,
        Price,
        OriginalPrice: item.RetailPrice,
        ProgressTracking: item.ProgressTracking,
        CollectionTracking: item['CollectionTracking'],
        // As on a line rung up alone: a garment with no time of its own takes as long as its price says.
        TurnaroundTimeMinutes: Math.floor((60 * Price) / productionPerHour),
        GroupId: 0,
        Notes: '',
        TransactionDetailTaxes: lineTaxes,
      };
    });
    return JSON.stringify({ TransactionDetails });
  }

  /** In a further store the item exists already, and only gains that store's values. */
  #save(context: StoreContext, fields: Fields): Item {
    // A known item keeps its id, and also the bundle text written for the first store, which takes
    // precedence over the one just built.
    const known = this.#items.get(fullNameOf(fields));
    const item = saveItem(context, {
      ...fields,
      ItemId: known?.ItemId ?? randomUUID(),
      Bundle: known?.['Bundle'] ?? fields['Bundle'],
    });
    this.#items.set(fullNameOf(item), item);
    return item;
  }

  /**
   * Throws instead of returning nothing, so a misspelt name, or a bundle listed before its parts,
   * stops the generation at once.
   */
  #item(name: string): Item {
    const item = this.#items.get(name);
    if (!item) throw new Error(`The catalogue has no "${name}".`);
    return item;
  }

  /** A new attribute takes the first value met for its default, which its form requires. */
  #attributeId(context: StoreContext, Name: string, DefaultValue: unknown): string {
    const id =
      this.#attributeIds.get(Name) ??
      attributes.create(context, { Name, DefaultValue, CompanyId: context.companyId }).AttributeId;
    this.#attributeIds.set(Name, id);
    return id;
  }
}

const ITEM_DEFAULTS = {
  SKU: '',
  Pieces: 1,
  SoldBy: 0,
  Variants: '[]',
  Attributes: '[]',
  TurnaroundTimeMinutes: 0,
  ProgressTracking: false,
  CollectionTracking: false,
  DueDateTimeTracking: false,
  StockTracking: false,
  IsAddOn: false,
  AllowAddOns: false,
  AllowAddSubitems: false,
  Disable: false,
};
