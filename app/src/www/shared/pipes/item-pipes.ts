import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Item } from '@model/catalogue/item';
import { findItem } from '@model/catalogue/list-index';
import { type PriceBook, termsIn } from '@model/catalogue/price-book';
import { lineValue, type PricedLine, sumOf } from '@model/transaction/line-amounts';
import { variantsOf } from './variants-of';

type BundleLine = PricedLine & { ItemId?: string };
type Attributes = readonly { Name?: string; Value?: string | null }[] | null | undefined;

const valuesOf = (attributes: Attributes) => attributes?.flatMap(({ Value }) => Value || []) ?? [];

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'itemattributestovalue' })
export class ItemAttributesToValuePipe implements PipeTransform {
  transform(attributes: Attributes, name?: string): string {
    if (!name) return valuesOf(attributes).join(' - ');
    return attributes?.find((attribute) => attribute.Name === name)?.Value ?? '';
  }
}

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'itemidtoname' })
export class ItemIdToNamePipe implements PipeTransform {
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);

  transform(id: string | null | undefined, withAttributes = false, withPrice = false, separator = ' ━━━━━ '): string {
    const item = findItem(this.#state.Store?.Items, id);
    if (!item) return 'Item deleted';

    const name = [item.Name, ...valuesOf(withAttributes ? item.ItemAttributes : [])].join(' - ');
    if (!withPrice) return name;
    const percentage = item.CalculatecPricePercentage;
    return name + separator + (percentage ? `${percentage}%` : this.#utilities.formatCurrency(item.RetailPrice, true));
  }
}

const priceOf = (item: Item) => item.RetailPrice ?? 0;

/**
 * An item's price or duration, or the lowest among the variants that can still be reached from it. With a price book,
 * those are the ones that it prices, and the figures are the book's.
 */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'iteminfo' })
export class ItemInfoPipe implements PipeTransform {
  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** @param level how many of the item's attributes have been chosen. */
  transform(item: Item, kind: 'duration' | 'price', level = 0, book?: PriceBook | null): string {
    const items = this.#state.Store?.Items ?? [];
    const inBook = [item, ...alternatives(item, level, items)].flatMap((offered) => {
      const terms = termsIn(book, offered);
      return terms ? { ...terms, minutes: terms.minutes ?? offered.minutesEach } : [];
    });
    switch (kind) {
      case 'price': {
        const least = () => lowest(inBook.map(({ price }) => price)) ?? lowestPrice(item, level, items);
        return this.#utilities.formatCurrency(item.Bundle ? bundlePrice(item.Bundle, book) : least(), true);
      }
      case 'duration':
        return Utilities.getTimeFromMins(
          lowest(inBook.map(({ minutes }) => minutes)) ?? shortestDuration(item, level, items),
        );
      default:
        return '';
    }
  }
}

const lowest = (figures: number[]) => (figures.length ? Math.min(...figures) : undefined);

function lowestPrice(item: Item, level: number, items: readonly Item[]): number {
  return Math.min(priceOf(item), ...alternatives(item, level, items).filter(priceOf).map(priceOf));
}

function shortestDuration(item: Item, level: number, items: readonly Item[]): number {
  const timed = alternatives(item, level, items).filter(
    (other) => (other.TurnaroundTimeMinutes ?? 0) > 0 || priceOf(other),
  );
  return Math.min(item.minutesEach, ...timed.map(({ minutesEach }) => minutesEach));
}

/** The variants that the choice of `item` at this level leaves open; none once it is settled. */
function alternatives(item: Item, level: number, items: readonly Item[]): Item[] {
  const valueAtLevel = (other: Item) => other.ItemAttributes?.[level - 1]?.Value;
  const family = variantsOf(items, item.ParentItemId || item.ItemId).filter((other) => !other.Disable);
  const siblings = level ? family.filter((other) => valueAtLevel(other) === valueAtLevel(item)) : [];
  const settled = (!!item.ParentItemId && siblings.length <= 1) || (item.ItemAttributes?.length ?? 0) === level;
  if (settled) return [];
  return level ? siblings : family;
}

/** What a tap rings up: the bundle's lines, at their own prices and quantities. */
function bundlePrice(bundle: string, book: PriceBook | null | undefined): number {
  const lines = Utilities.parseJson<{ TransactionDetails?: BundleLine[] }>(bundle)?.TransactionDetails ?? [];
  return sumOf(lines, (line) => lineValue({ ...line, Price: termsIn(book, line)?.price ?? line.Price }));
}
