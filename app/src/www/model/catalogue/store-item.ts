import { Utilities } from '@core/utilities/utilities';
import { Entity } from '../entity';
import { parseList } from '../json-twins';
import type { Item } from './item';

type StoreValues = Pick<Item, 'SupplyPrice' | 'RetailPrice' | 'CalculatecPricePercentage' | 'Taxes' | 'CategoryId'>;

/** The values of an item that may differ from store to store. */
export function storeValues(source: StoreValues): StoreValues {
  const { SupplyPrice, RetailPrice, CalculatecPricePercentage, Taxes, CategoryId } = source;
  return { SupplyPrice, RetailPrice, CalculatecPricePercentage, Taxes, CategoryId };
}

/** An item's price and availability in one store. */
export class StoreItem extends Entity {
  override Controller = 'StoreItems';
  declare StoreItemId: string;
  declare StoreId: string;
  declare ItemId: string;
  RetailPrice = 0;
  SupplyPrice = 0;
  Stock = 0;
  CategoryId: string | null = null;
  CalculatecPricePercentage = 0;
  Taxes?: string;
  taxIds: string[] = [];

  updateFromItem(item: Item): void {
    Object.assign(this, storeValues(item), { taxIds: [...item.ItemTaxes] });
  }

  override get counts() {
    return ['Stock'];
  }

  override writeTexts(): void {
    this.Taxes = Utilities.stringify(this.taxIds);
  }

  protected override rebuild(source: Partial<StoreItem>): void {
    this.copyFrom(source);
    if (source.Taxes) this.taxIds = parseList<string>(source.Taxes);
    // The back-end finds it by its key; the number in the path is always 1.
    if (this.StoreItemId) this.Id = 1;
  }
}
