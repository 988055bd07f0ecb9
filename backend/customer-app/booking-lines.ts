/*
 * Rebuilds the lines of a requested booking from the store's own items, prices, taxes and
 * durations. `bookingLines` sets the automatic items aside and matches the remaining lines, in
 * order, with single items or whole bundles on offer. It then prices the automatic items on top of
 * the result. The request decides which items, quantities and groups are wanted, but its prices
 * are merely compared with the store's. `taxForCustomer` and `giveServicesTime` work on lines that
 * have already been built.
 */
import { giveTime } from '@model/booking/appointment-time';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import { type TimedItem, turnaroundMinutes } from '@model/catalogue/turnaround';
import { lineValue, roundToCents, sumOf } from '@model/transaction/line-amounts';
import { followsHead } from '@model/transaction/line-groups';
import { z } from 'zod';
import type { Item } from '../catalogue/items';
import type { Contact } from '../contacts/contacts';
import type { StoreContext } from '../frame/context';
import { categories, taxes } from '../settings/settings-records';
import { parseList } from '../storage/fields';
import { stores } from '../stores/store-records';
import type { RequestedLine } from './booking-request';
import type { BookingSettings } from './booking-settings';
import { type BundleLine, bundleLinesOf, itemsNamed, itemsOnLayouts, priceBookOf } from './offered-items';
import { ownTaxesOf } from './own-taxes';

/**
 * Used when the store has no figure of its own. A stored 0 is kept.
 */
const DEFAULT_PRODUCTION_PER_HOUR = 80;

export type BookedLine = ReturnType<typeof lineOf>;

/**
 * An item's loose fields are checked here: an unknown `SoldBy` counts as sold by quantity, and a
 * `UnitText` that is not text becomes empty.
 */
function timedItem(item: Item): TimedItem {
  return {
    ProgressTracking: item.ProgressTracking === true,
    SoldBy: z.enum(MeasureUnit).catch(MeasureUnit.Quantity).parse(item['SoldBy']),
    TurnaroundTimeMinutes: Number(item['TurnaroundTimeMinutes']),
    UnitText: z.string().catch('').parse(item['UnitText']),
  };
}

/**
 * Joins an item with the terms of its sale. For an item sold by time the minutes follow from price
 * and amount, whatever the terms say; other items keep the minutes they came with. `IsGrouped` is
 * settled later, when all lines are known.
 */
function lineOf(shop: StoreContext, item: Item, terms: BundleLine) {
  const timed = timedItem(item);
  const isByTime = timed.SoldBy === MeasureUnit.Time;
  return {
    ...terms,
    TurnaroundTimeMinutes: isByTime
      ? turnaroundMinutes(timed, { price: terms.Price, quantity: terms.Amount ?? 0 })
      : terms.TurnaroundTimeMinutes,
    OriginalPrice: terms.OriginalPrice ?? terms.Price,
    Item: item as Item & { IsAddOn?: boolean },
    CategoryId: item.CategoryId,
    SeparateSequence: categories.find(shop, item.CategoryId)?.SeparateSequence ?? false,
    ProgressTracking: item.ProgressTracking === true,
    CollectionTracking: item['CollectionTracking'] === true,
    IsGrouped: false,
    Notes: '',
  };
}

function productionPerHourOf(shop: StoreContext): number {
  return Number(stores.find(shop, shop.storeId)?.['ProductionPerHour'] ?? DEFAULT_PRODUCTION_PER_HOUR);
}

/**
 * A tax that is no longer on record is left out, so the result can be shorter than the list asked
 * for. `taxBundled` relies on that.
 */
function taxedToday(shop: StoreContext, taxIds: string[]) {
  const known = taxIds.flatMap((taxId) => taxes.find(shop, taxId) ?? []);
  return known.map(({ TaxId, Rate, IsInclusive }) => ({ TaxId, Rate, IsInclusive }));
}

/** A bundle's line has the rates of the day it was put together. The wizard charges today's, as the till does. */
function taxBundled(shop: StoreContext, item: Item, terms: BundleLine): BundleLine {
  const chosen = taxedToday(
    shop,
    terms.TransactionDetailTaxes.map(({ TaxId }) => TaxId),
  );
  // If even one tax of the line is gone, the item's present taxes replace the whole set. With two
  // taxes on the line and one found, 1 is not 2, so neither is kept.
  const isKnown = chosen.length === terms.TransactionDetailTaxes.length;
  return { ...terms, TransactionDetailTaxes: isKnown ? chosen : taxedToday(shop, parseList(item.Taxes, z.string())) };
}

/** Prices an item as the wizard does. One that costs a percentage takes it of the lines given. */
function pricerOf(shop: StoreContext, settings: BookingSettings) {
  const book = priceBookOf(shop, settings);
  const productionPerHour = productionPerHourOf(shop);
  return (item: Item, others: BookedLine[], Quantity = 1): BookedLine => {
    // When the price book has several rows for an item, the last one counts.
    const row = book?.rows.findLast(({ ItemId }) => ItemId === item.ItemId);
    const percentage = item.CalculatecPricePercentage;
    // The percentage goes before both the price book and the retail price. An item at 10 percent
    // costs 5.00 when the other lines are worth 50.00 together.
    const Price = percentage
      ? roundToCents((sumOf(others, lineValue) * percentage) / 100)
      : (row?.Price ?? item.RetailPrice);
    // The book's duration replaces the item's own only if the book uses durations and the row has
    // one above nothing.
    const priced = book?.UseDurations && row?.Duration ? { ...item, TurnaroundTimeMinutes: row.Duration } : item;
    const work = { price: Price, quantity: 0, productionPerHour };
    return lineOf(shop, priced, {
      ItemId: item.ItemId,
      Price,
      Quantity,
      GroupId: 0,
      TurnaroundTimeMinutes: turnaroundMinutes(timedItem(priced), work),
      TransactionDetailTaxes: taxedToday(shop, parseList(item.Taxes, z.string())),
    });
  };
}

/** The wizard puts the automatic items last. */
function withoutAutomatic(lines: RequestedLine[], automatic: Item[]): RequestedLine[] {
  // Works from the end: with A and B automatic, the lines X, A, B lose B and then A. An automatic
  // item that is absent is passed over, so X, A also becomes X.
  return automatic.reduceRight(
    (rest, { ItemId }) => (rest.at(-1)?.ItemId === ItemId ? rest.slice(0, -1) : rest),
    lines,
  );
}

/** A bundle's prices hold only for all its lines together, one after the other. */
function standsWhole(bundle: BundleLine[], lines: RequestedLine[]): boolean {
  // Compares place by place, so a request with too few lines left fails. Prices are rounded on
  // both sides, so that tiny fractions do not count as a difference.
  return bundle.every(({ ItemId, Quantity, Price }, place) => {
    const line = lines.at(place);
    return line?.ItemId === ItemId && line.Quantity === Quantity && roundToCents(line.Price) === roundToCents(Price);
  });
}

/** The till taxes the lines as usual again for whoever else takes the booking over. Goods without taxes have none for anybody. */
export function taxForCustomer(shop: StoreContext, customer: Contact, lines: BookedLine[]): void {
  const own = ownTaxesOf(shop, customer, shop.storeId);
  if (!own) return;
  for (const line of lines) {
    const usualTaxes = line.TransactionDetailTaxes;
    // Changes the given lines in place, and keeps the usual taxes on each line so that they can be
    // restored.
    if (usualTaxes.length) Object.assign(line, { usualTaxes, TransactionDetailTaxes: taxedToday(shop, own) });
  }
}

export function giveServicesTime(shop: StoreContext, { Interval: interval }: BookingSettings, services: BookedLine[]) {
  const productionPerHour = productionPerHourOf(shop);
  giveTime(services, { interval, productionPerHour, itemOf: ({ Item }) => timedItem(Item) });
}

/** The lines of a booking, from the store's own records. Nothing when one of them is not on offer at that price. */
export function bookingLines(shop: StoreContext, settings: BookingSettings, requested: RequestedLine[]) {
  const price = pricerOf(shop, settings);
  // Disabled items are removed before the bundles are read, so a disabled bundle is not on offer
  // either.
  const onOffer = itemsOnLayouts(shop, settings.Layouts).filter((item) => !item['Disable']);
  const bundles = onOffer.map(bundleLinesOf).filter((bundle) => bundle.length);
  const automatic = itemsNamed(shop, settings.AutoAddItems);
  const chosen = withoutAutomatic(requested, automatic);

  /** The next line alone, or all lines of a bundle that begins there. */
  function* offersAfter(services: BookedLine[]): Generator<BookedLine[]> {
    const next = chosen.slice(services.length);
    // There is a next line whenever this runs, because `complete` returns first when all lines are
    // matched.
    const { ItemId, Quantity, Price } = next[0];
    for (const item of onOffer.filter((offered) => offered.ItemId === ItemId && !offered['Bundle'])) {
      // The lines matched so far are passed along because a percentage price depends on them.
      const line = price(item, services, Quantity);
      // A request for 19.99 does not match an item at 20.00. Single items are offered before
      // bundles and are therefore tried first.
      if (Number.isInteger(Quantity) && roundToCents(line.Price) === roundToCents(Price)) yield [line];
    }
    for (const bundle of bundles.filter((lines) => standsWhole(lines, next))) {
      const items = itemsNamed(
        shop,
        bundle.map((terms) => terms.ItemId),
      );
      // A bundle is offered only if all its items are found, and `items` must be in the bundle's
      // order for the places to match.
      if (items.length === bundle.length)
        yield bundle.map((terms, place) => lineOf(shop, items[place], taxBundled(shop, items[place], terms)));
    }
  }

  // So that no line belongs to two bundles, each is taken once. Where that leaves lines over, another way is tried.
  const leadNowhere = new Set<number>();
  // Suppose A is sold alone, B only in a bundle of A and B, and both are requested. A alone leads
  // to place 1, where nothing fits B, so place 1 is noted as a dead end. The bundle is tried next
  // and completes the booking. Noting dead ends keeps a long request from repeating the same
  // failed search.
  function complete(services: BookedLine[]): BookedLine[] | undefined {
    if (services.length === chosen.length) return services;
    if (leadNowhere.has(services.length)) return undefined;
    for (const offer of offersAfter(services)) {
      const all = complete([...services, ...offer]);
      if (all) return all;
    }
    leadNowhere.add(services.length);
    return undefined;
  }

  // The lines match `chosen` one to one and in order, so the index finds the requested group of
  // each.
  const services = complete([])?.map((line, index) => ({ ...line, GroupId: chosen[index].GroupId }));
  // A request with nothing but automatic items also ends here, since no service is left.
  if (!services?.length) return undefined;
  // This needs the group numbers of all lines, so it cannot be done while they are being matched.
  for (const line of services) line.IsGrouped = followsHead(services, line);
  // Priced last, so that an automatic item with a percentage takes it of all services, but not of
  // other automatic items.
  return { services, automatic: automatic.map((item) => price(item, services)) };
}
