import { Utilities } from '@core/utilities/utilities';
import { type Observable, of } from 'rxjs';
import { Entity, type Source } from '../entity';
import { parseList, twinList } from '../json-twins';
import type { Transaction } from '../transaction/transaction';
import type { TransactionDetail } from '../transaction/transaction-detail';
import type { Category } from './category';
import type { Image } from './image';
import { type AttributeValue, inParentOrder, type ItemAttribute } from './item-attribute';
import { findImage, findItem } from './list-index';
import { MeasureUnit } from './measure-unit';
import { type StoreItem, storeValues } from './store-item';
import type { Tax } from './tax';
import { turnaroundMinutes } from './turnaround';

type ItemLookup = (itemId: string) => Item | undefined;

const NOTHING_HELD = { taxes: false, variants: false, attributes: false };

/** A product or service of the catalogue. */
export class Item extends Entity {
  override Controller = 'Items';
  override Id = 0;
  declare ItemId: string;
  CompanyId?: string;
  StoreId?: string;
  Name = '';
  Description?: string;
  SKU = '';
  CategoryId: string | null = null;
  RetailPrice = 0;
  SupplyPrice = 0;
  /** When set, the price is this percentage of the total of the sale's lines. */
  CalculatecPricePercentage?: number;
  ParentItemId?: string | null;
  /** A variant keeps its own pieces, unit and pop-up settings. */
  OverrideDefaults?: boolean;
  SoldBy = MeasureUnit.Quantity;
  UnitText?: string;
  Pieces = 1;
  /** The fixed work time of a line; 0 when it is computed. */
  TurnaroundTimeMinutes = 0;
  ProgressTracking = false;
  CollectionTracking = false;
  DueDateTimeTracking = false;
  StockTracking = false;
  Stock?: number;
  IsAddOn?: boolean;
  AllowAddOns = false;
  AutoPopupAddOns?: boolean;
  AllowAddSubitems = false;
  AutoEditPopup?: boolean;
  /** JSON text of a record whose `TransactionDetails` are the lines of the bundle. */
  Bundle?: string | null;
  ImageId?: string | null;
  Disable?: boolean;

  Taxes?: string;
  ItemTaxes: string[] = [];
  Variants = '[]';
  ItemVariants: string[] = [];
  Attributes?: string;
  ItemAttributes: ItemAttribute[] = [];

  addOnQuantity = 0;
  /** The group's name, on the copy that a layout shows. */
  layoutGroup = '';
  selected = false;
  IsSelected?: boolean;

  get Image(): Image | undefined {
    return findImage(this.services.stateProvider.Store?.Images, this.ImageId);
  }

  /** As `updateFrom`, but the source's JSON texts win over the parsed lists held here. */
  updateFromWithReset(source: Source, findParent?: ItemLookup): void {
    if (!source) return;
    this.#read(source, NOTHING_HELD, findParent);
    this.markRebuilt();
  }

  updateFromStoreItem(storeItem: StoreItem): void {
    Object.assign(this, storeValues(storeItem), { Stock: storeItem.Stock });
    this.ItemTaxes = parseList<string>(this.Taxes);
    this.selected = false;
  }

  /** Takes over what a variant shares with its parent. */
  inheritFrom(parent: Item): void {
    this.#setAttributes(inParentOrder(parseList<AttributeValue>(this.Attributes), parent.ItemAttributes));
    const { Name, CollectionTracking, ProgressTracking, StockTracking, DueDateTimeTracking } = parent;
    const { IsAddOn, AllowAddSubitems, AllowAddOns, Pieces, UnitText, SoldBy, AutoEditPopup, AutoPopupAddOns } = parent;
    Object.assign(this, { Name, CollectionTracking, ProgressTracking, StockTracking, DueDateTimeTracking });
    Object.assign(this, { IsAddOn, AllowAddSubitems, AllowAddOns });
    if (!this.OverrideDefaults) Object.assign(this, { Pieces, UnitText, SoldBy, AutoEditPopup, AutoPopupAddOns });
  }

  /** The store's items whose name contains the text, case-sensitive. */
  search(text: string): Observable<Item[] | null> {
    const { stateProvider, logProvider } = this.services;
    try {
      return of(stateProvider.Store?.Items.filter((item) => item.Name.includes(text)) ?? null);
    } catch (error) {
      logProvider.handleError(error);
      return of(null);
    }
  }

  /** How long one of it takes. */
  get minutesEach(): number {
    const fixed = this.SoldBy === MeasureUnit.Time ? 0 : this.TurnaroundTimeMinutes;
    return fixed || this.calculateTurnaourndTimeMinutes(this.RetailPrice ?? 0);
  }

  calculateTurnaourndTimeMinutes(price: number, quantity = 0): number {
    const productionPerHour = this.services.stateProvider.Store?.ProductionPerHour;
    return turnaroundMinutes(this, { price, quantity, productionPerHour });
  }

  /** A line for the sale, taxed as its customer prefers. */
  makeTransactionDetail(
    groupId = 0,
    quantity = 1,
    sale = this.services.stateProvider.currentTransaction,
  ): TransactionDetail {
    const { Store: store } = this.services.stateProvider;
    const share = this.#shareOf(sale);
    const line = this.#newLine(
      share === undefined ? this.RetailPrice : Utilities.roundTo(share, 2),
      groupId,
      store?.Categories,
    );
    line.Quantity = quantity;
    this.#taxForSale(line, this.ItemTaxes, sale);
    return line;
  }

  /** As it is taxed today, which the line's own copy of the item notes for whoever repeats it. */
  taxAnew(line: TransactionDetail, sale: Transaction): void {
    const { Taxes, ItemTaxes } = this;
    Object.assign(line.Item, { Taxes, ItemTaxes });
    Object.assign(line, { TransactionDetailTaxes: [], usualTaxes: undefined });
    this.#taxForSale(line, ItemTaxes, sale);
  }

  /** A bundle's line has the rates of the day it was put together, perhaps in a sister store with taxes of its own. */
  taxBundled(line: TransactionDetail): void {
    const { Store: store, currentTransaction: sale } = this.services.stateProvider;
    const known = new Set(store?.Taxes.map(({ TaxId }) => TaxId));
    const chosen = line.TransactionDetailTaxes.map(({ TaxId = '' }) => TaxId);
    line.TransactionDetailTaxes = [];
    this.#taxForSale(line, chosen.every((id) => known.has(id)) ? chosen : this.ItemTaxes, sale);
  }

  /** A line outside the current sale, for documents built from the given lists. */
  makeTransactionDetailStandAlone(
    categories: readonly Category[],
    taxes: readonly Tax[],
    groupId = 0,
    transaction?: Transaction | null,
  ): TransactionDetail {
    const line = this.#newLine(this.#shareOf(transaction) ?? this.RetailPrice, groupId, categories);
    line.Quantity = 1;
    line.StoreId = this.StoreId;
    this.#addTaxes(line, this.ItemTaxes, taxes);
    return line;
  }

  /** A bundle's lines, and what would price, measure or ask twice. */
  override get inseparable() {
    return [
      ['Bundle'],
      ['RetailPrice', 'CalculatecPricePercentage'],
      ['SoldBy', 'UnitText'],
      ['AutoEditPopup', 'AutoPopupAddOns'],
    ];
  }

  override get listKeys() {
    return { Attributes: 'AttributeId' };
  }

  override get counts() {
    return ['Stock'];
  }

  override writeTexts(): void {
    this.Attributes = Utilities.stringify(this.ItemAttributes);
    this.Taxes = Utilities.stringify(this.ItemTaxes);
    this.Variants = Utilities.stringify(this.ItemVariants);
  }

  protected override rebuild(source: object): void {
    this.#read(source, {
      taxes: this.holds(this.ItemTaxes),
      variants: this.holds(this.ItemVariants),
      attributes: this.holds(this.ItemAttributes),
    });
  }

  #read(source: object, held: typeof NOTHING_HELD, findParent?: ItemLookup): void {
    this.copyFrom(source);
    this.selected = false;
    [this.Taxes, this.ItemTaxes] = twinList(held.taxes, this.Taxes, this.ItemTaxes);
    [this.Variants, this.ItemVariants] = twinList(held.variants, this.Variants, this.ItemVariants);
    this.ItemVariants = [...new Set(this.ItemVariants)];

    if (held.attributes) {
      this.Attributes = Utilities.stringify(this.ItemAttributes);
      this.#setAttributes(this.ItemAttributes);
    } else {
      this.#readAttributes(findParent ?? ((id) => findItem(this.services.stateProvider.Store?.Items, id)));
    }
  }

  #readAttributes(findParent: ItemLookup): void {
    try {
      const own = parseList<AttributeValue>(this.Attributes);
      const parents = this.ParentItemId ? findParent(this.ParentItemId)?.ItemAttributes : undefined;
      this.#setAttributes(parents?.length ? inParentOrder(own, parents) : own);
    } catch (error) {
      this.ItemAttributes = [];
      this.services.logProvider.handleError(error);
    }
  }

  #setAttributes(values: readonly AttributeValue[]): void {
    this.ItemAttributes = values
      .filter((value) => value.AttributeId)
      .map((value) => Object.assign(this.services.modelFactory.createItemAttribute(), value));
  }

  /** The price of an item that costs a percentage of the sale. */
  #shareOf(sale: Transaction | null | undefined): number | undefined {
    const percentage = this.CalculatecPricePercentage;
    return percentage && sale ? (sale.TotalPriceXQuantityXAmount * percentage) / 100 : undefined;
  }

  #newLine(price: number, groupId: number, categories: readonly Category[] = []): TransactionDetail {
    const line = this.services.modelFactory.createTransactionDetail();
    line.Item = this;
    line.ItemId = this.ItemId;
    line.TurnaroundTimeMinutes = this.calculateTurnaourndTimeMinutes(price);
    line.Price = line.OriginalPrice = price;
    line.GroupId = groupId;
    line.IsGrouped = groupId !== 0;
    line.ProgressTracking = this.ProgressTracking;
    line.CollectionTracking = this.CollectionTracking;
    line.CategoryId = this.CategoryId;
    line.SeparateSequence =
      categories.find(({ CategoryId }) => CategoryId === this.CategoryId)?.SeparateSequence ?? false;
    return line;
  }

  /** As the sale's customer prefers. */
  #taxForSale(line: TransactionDetail, taxIds: readonly string[], sale: Transaction | null | undefined): void {
    this.#addTaxes(line, taxIds, this.services.stateProvider.Store?.Taxes);
    line.taxAs((sale?.customerTerms ?? { taxes: sale?.ownTaxes }).taxes);
  }

  /** An item without taxes of its own stays untaxed, whichever ids are asked for. */
  #addTaxes(line: TransactionDetail, taxIds: readonly string[] | undefined, taxes: readonly Tax[] = []): void {
    if (this.ItemTaxes.length === 0) return;
    line.TransactionDetailTaxes = (taxIds ?? [])
      .flatMap((id) => taxes.find(({ TaxId }) => TaxId === id) ?? [])
      .map((tax) => {
        const { TaxId, Rate, IsInclusive } = tax;
        return Object.assign(this.services.modelFactory.createTransactionDetailTax(), {
          TaxId,
          Rate,
          IsInclusive,
          Tax: tax,
        });
      });
  }
}
