/*
 * Checks how a sale behaves as a whole: delivery dates, merging and grouping of lines, order
 * numbers, extra fields, tax totals and edit history. Each test starts from a fresh shop, whose
 * factory builds lines and sales against the same state. Most expectations are read from the
 * finished sale, so they cover the rebuild and the recalculation together. Local writes are
 * replaced by a stream that never emits wherever a test would trigger one.
 */
import { TransactionType } from '@core/state/transaction-type';
import { dayjs } from '@core/utilities/dates';
import { environment } from '@www/environments/environment';
import { NEVER } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { MeasureUnit } from '../catalogue/measure-unit';
import { filled } from '../entity';
import { numberOffline } from './order-numbers';
import { line, openShop, type Shop, STATE_TAX } from './testing/shop';
import { TransactionStatusCode as Status } from './transaction-status';

let shop: Shop;
/**
 * Goes through the factory because the sale's methods need a real line, not the plain data that
 * line() gives.
 */
const newLine = (source: object) => filled(shop.factory.createTransactionDetail(), source);

beforeEach(() => {
  shop = openShop();
});
// Fake timers would otherwise leak into the tests that follow.
afterEach(() => {
  vi.useRealTimers();
});

const { DropDelivery, PickupDelivery } = TransactionType;
const after = (...codes: Status[]) => ({ TransactionStatuses: codes.map((Status) => ({ Status })) });
const CONVERTED = after(Status.BOOKED, Status.CONVERTED);

// Steps run from left to right, all starting with due and delivery on the 5th. After "slot 7, slot
// 3" the delivery is back on the 5th, whereas after "typed 7, slot 3" it stays on the 7th: a typed
// date holds against an earlier slot.
it.each([
  ['typed 3', '3', CONVERTED],
  ['typed 7', '7', CONVERTED],
  ['slot 3', '5', CONVERTED],
  ['slot 7', '7', CONVERTED],
  ['slot 7, slot 3', '5', CONVERTED],
  ['slot 3, typed 4', '5', CONVERTED],
  ['slot 3, typed 7', '7', CONVERTED],
  ['slot 3, typed 7, typed 4', '5', CONVERTED],
  ['typed 7, slot 3', '7', CONVERTED],
  ['slot 7, slot 5, typed 7, slot 3', '7', CONVERTED],
  ['typed 7, slot 3', '5', after(Status.CONVERTED, Status.ONACCOUNT, Status.EDITED)],
  ['typed 7, slot 3', '5', { TransactionType: PickupDelivery }],
  ['typed 7, slot 3', '3', { TransactionType: DropDelivery }],
])('due on the 5th, then %s: an order is delivered on the %s (%#)', (steps, expected, fields) => {
  const day = dayjs('2031-02-05T10:00');
  const sale = shop.sale([line(1)], { DueDateTime: day, DeliveryDateTime: day, ...fields });
  for (const step of steps.split(', ')) {
    const [way, date] = step.split(' ');
    const due = day.date(Number(date));
    // The arguments are evaluated first, so deliveryWhenDue still sees the previous due date; the
    // new one is stored only afterwards.
    Object.assign(sale, sale.deliveryWhenDue(due, { isSlot: way === 'slot' }), { DueDateTime: due });
  }
  expect(sale.DeliveryDateTime?.format('D')).toBe(expected);
});

describe('the lines of a transaction', () => {
  it('merges a stock-tracked item into its line and writes the sale', () => {
    // Must come before the line is added, or the delayed write would be scheduled on the real
    // clock.
    vi.useFakeTimers();
    const hanger = line(2, {}, { StockTracking: true });
    const sale = shop.sale([hanger]);
    const write = vi.spyOn(sale, 'saveOfflineToSync').mockReturnValue(NEVER);
    sale.addTransactionDetail(newLine(hanger));
    // Matches the delay before an added line is written.
    vi.advanceTimersByTime(100);
    // Two lines at 2 become one with quantity 2, hence 4 due. StoreId is filled in by the write.
    expect(sale).toMatchObject({ TransactionDetails: [{ Quantity: 2 }], TotalDue: 4, StoreId: 'main' });
    expect(write).toHaveBeenCalledOnce();
  });

  it.each([
    ['at another price', { Price: 1 }, {}],
    ['with a tax on top', { TransactionDetailTaxes: [STATE_TAX] }, {}],
    ['in a group', { GroupId: 1 }, {}],
    ['by length', { Amount: 2.5 }, { SoldBy: MeasureUnit.Size }],
  ])('leaves a stock-tracked line %s as it is', (_, fields, item) => {
    // Only the line already present gets the special fields, while both share the item settings.
    // Two lines in the result prove that nothing was merged.
    const [present, more] = [fields, {}].map((each) => line(2, each, { StockTracking: true, ...item }));
    const sale = shop.sale([present]);
    sale.addTransactionDetail(newLine(more), { persist: false });
    expect(sale.TransactionDetails).toMatchObject([present, more]);
  });

  it('keeps a group together, and lets its add-ons leave with the head', () => {
    const sale = shop.sale([line(1, { GroupId: 1 }, { Pieces: 2 }), line(2)]);
    vi.spyOn(sale, 'saveOfflineToSync').mockReturnValue(NEVER);
    sale.addTransactionDetail(newLine(line(3, { GroupId: 1 }, { IsAddOn: true })), { persist: false });
    // The add-on priced 3 lands behind its head, ahead of the ungrouped line.
    expect(sale.TransactionDetails.map(({ Price }) => Price)).toEqual([1, 3, 2]);
    // Three lines give a quantity of only 2, as the add-on is not counted.
    expect([sale.getCategoryPieces(), sale.getCategoryQuantity(), sale.getCategoryQuantity(['alter'])]).toEqual([
      3, 2, 0,
    ]);

    sale.removeTransactionDetail(sale.TransactionDetails[0]);
    expect(sale.TransactionDetails.map(({ Price }) => Price)).toEqual([2]);
  });

  it('reads and sets a line discount', () => {
    const discounted = newLine(line(8, { OriginalPrice: 10, SurchargeDiscountLabelId: 'seniors' }));
    // 8 instead of 10 is a discount of 20%.
    expect(discounted.surchargeDiscountTooltip).toBe('-20% Discount Seniors');
    discounted.OriginalPrice = 9.99;
    discounted.SurchargeDiscountPercentage = -15;
    // 9.99 less 15% is 8.4915, rounded to 8.49.
    expect(discounted.Price).toBe(8.49);
  });
});

describe('order numbers', () => {
  // Both lines carry the same number, which is shown once. A store that cannot be found adds no
  // letter, and lines without an Id show nothing.
  it.each([
    [{ Id: 12, CategoryId: 'alter', OfflinePrefix: '3.2' }, 'WA3.2.12'],
    [{ Id: 12, CategoryId: 'alter', OfflinePrefix: '3.2', StoreId: 'main' }, 'WA3.2.12'],
    [{ Id: 305, StoreId: 'north', Category: { Prefix: 'B', SeparateSequence: true } }, 'NB305'],
    [{ Id: 305, StoreId: 'gone' }, '305'],
    [{ CategoryId: 'alter' }, ''],
  ])('shows %j as %j', (fields, expected) => {
    expect(shop.sale([line(1, fields), line(2, fields)]).TransactionIds).toBe(expected);
  });

  it('gives a line added offline the number of its order', () => {
    const lines = [{}, { Id: 7 }, { CategoryId: 'alter', SeparateSequence: true }];
    numberOffline(lines, [], '3.2');
    // The first line borrows 7 from its neighbour and gets no prefix; the separate sequence starts
    // at 1 with the prefix.
    expect(lines).toMatchObject([{ Id: 7, OfflinePrefix: undefined }, { Id: 7 }, { Id: 1, OfflinePrefix: '3.2' }]);
  });
});

describe('rebuilding a transaction', () => {
  it('keeps unknown fields and the values of dropped extra fields; a value keeps its colons', () => {
    const sale = shop.sale([], { Future: 1, TotalDue: 9, ExtraData: '[{"Key":"Old","Value":"x"}]' });
    // Both kinds of quote are stripped from the value before it is stored.
    sale.setExtraField(`"05/03/2024 02:30 PM'`, sale.ExtraDataArray[0]);
    expect(sale).toMatchObject({
      Future: 1,
      TotalDue: 0,
      ExtraData: '[{"Key":"Rack","Value":"05/03/2024 02:30 PM"},{"Key":"Old","Value":"x"}]',
    });
  });

  it('copies what has been typed into a field, also for a record that keeps the text alone', () => {
    const sale = shop.sale([], { ExtraData: '[{"Key":"Rack","Value":"9"}]' });
    // Bypasses setExtraField, so the sale's ExtraData text still says 9 when the copy is made.
    sale.ExtraDataArray[0].Value = '12';
    const copy = sale.remade(sale);
    expect(copy.ExtraDataArray).toMatchObject([{ Name: 'Rack', Value: '12' }]);
    expect(sale.remade({ ExtraData: copy.ExtraData }).ExtraDataArray).toMatchObject([{ Value: '12' }]);
  });

  it('stores a value under the name that its field has by now', () => {
    const sale = shop.sale([], { ExtraData: '[{"Key":"Rack","Value":"9"}]' });
    const [field] = shop.state.Company?.ExtraFields ?? [];
    // Renamed after the sale was built, so its entry was created under the old name.
    field.Name = 'Shelf';
    sale.setExtraField('12', sale.ExtraDataArray[0]);
    expect(sale.ExtraData).toBe('[{"Key":"Shelf","Value":"12"}]');
  });

  // With 10% on 12, a stored total of 13.2 means the tax was added and 12 that it was included.
  // Zero tells nothing, so the current setting decides.
  it.each([
    ['added', 13.2, 13.2],
    ['included', 12, 12],
    ['as it is by now, when nobody knows', 0, 12],
  ])('counts a tax that its line does not tell the kind of as %s', (_, cost, expected) => {
    const taxed = line(12, { TransactionDetailTaxes: [{ TaxId: 'gst', Rate: 10 }] });
    const sale = shop.sale([taxed], { Calc_TotalCalculatedIncludingTaxBeforeSurchargeDiscount: cost });
    // Remaking the sale must not add the tax a second time.
    expect([sale.TotalDue, sale.remade(sale).TotalDue]).toEqual([expected, expected]);
  });

  // An error escaping the rebuild would skip the recalculation in updateFrom.
  it('keeps its lines and totals when a JSON text is unreadable', () => {
    expect(shop.sale([line(5)], { EditHistory: '[{' }).TotalDue).toBe(5);
  });

  it('keeps each version before an edit, none of them with a history of its own', () => {
    // addEditHistory does nothing outside production. The environment object is shared, so the
    // flag is reset even if the test fails.
    environment.production = true;
    onTestFinished(() => void (environment.production = false));
    const sale = shop.sale([line(5)]);
    // History is taken before each change, so it holds 5 and 6 but not the current 7.
    for (const price of [6, 7]) {
      sale.addEditHistory();
      sale.TransactionDetails[0].Price = price;
    }
    expect(filled(shop.factory.createTransaction(), sale).EditHistoryArray).toMatchObject([
      { Key: 'sam', Object: { TotalDue: 5, EditHistory: '' } },
      { Key: 'sam', Object: { TotalDue: 6, EditHistory: '' } },
    ]);
  });
});
