/*
 * Checks how an item becomes a line of a sale: its work time, its price and its taxes. Each test
 * builds a fresh world, fills an item with just the fields that matter and looks at the result.
 * Where the outcome depends on the current sale, that sale is put in hand first, because
 * `makeTransactionDetail` falls back on it.
 */
import { describe, expect, it } from 'vitest';
import { filled } from '../entity';
import { entityWorld, json } from '../testing/entity-world';
import { MeasureUnit } from './measure-unit';

const store = {
  Categories: [{ CategoryId: 'repairs', SeparateSequence: true }],
  Taxes: [
    { TaxId: 'gst', Rate: 10, IsInclusive: true },
    { TaxId: 'trade', Rate: 5, IsInclusive: false },
  ],
};

describe('Item', () => {
  // For items sold by time, unit and quantity outweigh both the fixed time and `ProgressTracking`:
  // 4.1 hours give 246 despite the 5, and 90 seconds give 1. A quantity of 0 counts as one unit,
  // hence 60 for an hour.
  it.each([
    [{ ProgressTracking: false, TurnaroundTimeMinutes: 5 }, 20, 0, 0],
    [{ TurnaroundTimeMinutes: 5 }, 20, 0, 5],
    [{}, 10, 0, 7],
    [{ SoldBy: MeasureUnit.Time, UnitText: ' Hours', TurnaroundTimeMinutes: 5 }, 10, 4.1, 246],
    [{ SoldBy: MeasureUnit.Time, UnitText: 'secs' }, 10, 90, 1],
    [{ SoldBy: MeasureUnit.Time, UnitText: 'hour', ProgressTracking: false }, 10, 0, 60],
    [{ SoldBy: MeasureUnit.Time, UnitText: 'min' }, 10, 25, 25],
  ])('%j at %d for %d takes %i minutes', (row, price, quantity, minutes) => {
    // An item starts with `ProgressTracking` off, so it is switched on here; the row is spread
    // last and can turn it off again.
    const item = filled(entityWorld().factory.createItem(), { ProgressTracking: true, ...row });
    expect(item.calculateTurnaourndTimeMinutes(price, quantity)).toBe(minutes);
  });

  it('prices a percentage of the sale, rounded in the current sale only', () => {
    const { factory, state } = entityWorld({ store });
    const sale = factory.createTransaction();
    state.putInHand({ currentTransaction: sale });
    sale.TransactionDetails.push(filled(factory.createItem(), { RetailPrice: 55.55 }).makeTransactionDetail());
    sale.refreshCalculations();
    const express = filled(factory.createItem(), { CalculatecPricePercentage: 10, CategoryId: 'repairs' });

    // 10% of 55.55 is 5.555, rounded to 5.56. The group id 3 is not 0, which makes the line
    // grouped.
    expect(express.makeTransactionDetail(3, 2)).toMatchObject({
      Price: 5.56,
      Quantity: 2,
      IsGrouped: true,
      SeparateSequence: true,
    });
    // The sale is passed in and the share stays unrounded, so only floating-point error is allowed
    // for.
    expect(express.makeTransactionDetailStandAlone([], [], 0, sale).Price).toBeCloseTo(5.555, 9);
  });

  it('notes on its line that a tax is added, also when the box for it was never touched', () => {
    const { factory, state } = entityWorld({ store });
    // `IsInclusive` is left out on purpose: the line must still say false.
    state.Store?.Taxes.push(filled(factory.createTax(), { TaxId: 'levy', Rate: 3 }));
    const line = filled(factory.createItem(), { Taxes: json(['levy']) }).makeTransactionDetail();
    expect(line.TransactionDetailTaxes).toMatchObject([{ TaxId: 'levy', IsInclusive: false }]);
  });

  it("gives a customer's preferred taxes, or their group's, only to items that are taxed", () => {
    const { factory, state } = entityWorld({ store });
    const taxesOf = (taxIds: string[]) =>
      filled(factory.createItem(), { Taxes: json(taxIds) }).makeTransactionDetail().TransactionDetailTaxes ?? [];
    // An id that the store does not know, such as 'gone', is dropped without an error.
    expect(taxesOf(['gone', 'gst'])).toMatchObject([{ TaxId: 'gst', Rate: 10, IsInclusive: true }]);

    const sale = factory.createTransaction();
    state.putInHand({ currentTransaction: sale });
    const Preferences = json([{ StoreId: 'store', UseTransactionTaxes: false, Taxes: ['trade'] }]);
    state.contactGroups = [filled(factory.createContact(), { ContactId: 'group', Preferences })];
    // The second customer has no preferences, only the id of the group that holds them.
    for (const customer of [{ Preferences }, { ContactGroupId: 'group' }]) {
      sale.Customer = filled(factory.createContact(), customer);
      expect(taxesOf(['gst'])).toMatchObject([{ TaxId: 'trade', Rate: 5 }]);
      expect(taxesOf([])).toEqual([]);
    }
  });
});
