import { Utilities } from '@core/utilities/utilities';
import * as fc from 'fast-check';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { filled } from '../entity';
import { sumOf } from './line-amounts';
import { giveLinesOwnPrices } from './own-prices';
import { CUSTOMER, GST, line, openShop, type Shop, STATE_TAX } from './testing/shop';
import type { Transaction } from './transaction';
import { TransactionStatusCode as Status } from './transaction-status';

const taxed = (price: number, ...TransactionDetailTaxes: object[]) => line(price, { TransactionDetailTaxes });
const weighed = (price: number, Amount?: number) => line(price, { Amount }, { SoldBy: 1 });
const percent = (SurchargeDiscountPercentage: number) => ({ SurchargeDiscountPercentage });
const amount = (SurchargeDiscountAmount: number) => ({ SurchargeDiscountAmount });

function figures(sale: Transaction) {
  return [sale.TotalCalculatedExcludingTax, sale.TotalCalculatedTax, sale.TotalCalculatedIncludingTax, sale.TotalDue];
}
const near = (values: number[]) => values.map((value): unknown => expect.closeTo(value, 6));

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});

describe('the totals of a sale', () => {
  // Excluding tax, tax, including tax, due.
  it.each<[string, object[], object, number[]]>([
    ['no lines', [], {}, [0, 0, 0, 0]],
    ['inclusive tax', [taxed(110, GST)], {}, [100, 10, 110, 110]],
    ['exclusive tax, unrounded', [taxed(1.05, STATE_TAX)], {}, [1.05, 0.105, 1.155, 1.16]],
    ['both taxes on one line', [taxed(110, GST, STATE_TAX)], {}, [100, 21, 121, 121]],
    ['the recorded rate', [taxed(100, { TaxId: 'state', Rate: 8 })], {}, [100, 8, 108, 108]],
    ['a percentage', [taxed(100, STATE_TAX)], percent(10), [110, 11, 121, 121]],
    ['an amount off', [taxed(100, GST)], amount(-10), [81.8181818, 8.1818182, 90, 90]],
    ['an amount that includes exclusive tax', [taxed(100, STATE_TAX), line(50)], amount(16), [165, 11, 176, 176]],
    ['both at once', [taxed(100, STATE_TAX)], { ...percent(-50), ...amount(-11) }, [40, 4, 44, 44]],
    ['measured lines', [weighed(4, 2.5), weighed(4, 0), weighed(4)], {}, [18, 0, 18, 18]],
    [
      'payments rounded one by one',
      [line(20)],
      { Payments: [{ Amount: 10.005 }, { Amount: 0.004 }] },
      [20, 0, 20, 9.99],
    ],
  ])('%s', (_, lines, fields, expected) => {
    expect(figures(shop.sale(lines, fields))).toEqual(near(expected));
  });

  it('returns a measured line that had no amount, and the surcharge', () => {
    const sale = shop.sale([line(10, { Quantity: 2, Id: 7 }), weighed(4, 0), weighed(4, 2.5)], amount(5));
    sale.addPayment(39, shop.cash, { persist: false });
    const refund = sale.getRefundReturn(Status.RETURNED);
    refund.refreshCalculations();

    expect(figures(refund)).toEqual(near([-39, 0, -39, -39]));
    expect(refund.TransactionDetails.map(({ Quantity, Amount }) => [Quantity, Amount])).toEqual([
      [-2, undefined],
      [1, -1],
      [1, -2.5],
    ]);
    expect(refund).toMatchObject({ Id: 0, TransactionIds: 'W7', Payments: [], IsReturned: true });
    expect(refund.TransactionId).not.toBe(sale.TransactionId);
  });
});

describe('every sale', () => {
  const cents = (min: number, max: number) => fc.integer({ min, max }).map((value) => value / 100);
  const anyLine = (price: fc.Arbitrary<unknown>) =>
    fc.record({
      Price: price,
      Quantity: fc.integer({ min: 1, max: 9 }),
      Amount: fc.oneof(fc.constant(null), cents(0, 500)),
      CategoryId: fc.constantFrom('alter', 'clean'),
      Item: fc.record({ ItemId: fc.constant('shirt'), SoldBy: fc.constantFrom(0, 1) }),
      TransactionDetailTaxes: fc.subarray([GST, STATE_TAX]),
    });
  const anySale = fc.record({
    TransactionDetails: fc.array(anyLine(cents(100, 50_000)), { minLength: 1, maxLength: 4 }),
    SurchargeDiscountPercentage: fc.integer({ min: -100, max: 50 }),
    SurchargeDiscountAmount: cents(-2000, 2000),
    Customer: fc.constantFrom(null, CUSTOMER),
    Notes: fc.string(),
    ExtraData: fc.string().map((Value) => JSON.stringify([{ Key: 'Rack', Value }])),
  });
  const paidSale = fc.tuple(anySale, fc.array(cents(1, 20_000), { maxLength: 3 })).map(([fields, payments]) => {
    const sale = shop.sale([], fields);
    for (const paid of payments) sale.addPayment(paid, shop.cash, { persist: false });
    return sale;
  });
  const holds = <T>(values: fc.Arbitrary<T>, check: (value: T) => void) => fc.assert(fc.property(values, check));

  beforeEach(() => {
    vi.spyOn(console, 'log').mockImplementation(() => undefined);
  });

  it('is cancelled by its void and by its return', () =>
    holds(paidSale, (sale) => {
      const [voided, returned] = [sale.getVoidedTransaction(Status.VOIDED), sale.getRefundReturn(Status.RETURNED)];
      voided.refreshCalculations();
      returned.refreshCalculations();
      const opposite = figures(sale).map((value) => -value);
      expect(figures(voided)).toEqual(near(opposite));
      expect(figures(returned)).toEqual(near(opposite.with(3, -sale.TotalDue - sale.TotalPaid)));
    }));

  it('comes back in two parts for what one return gives, whatever each part has', () =>
    holds(fc.tuple(paidSale, fc.array(fc.nat(9), { minLength: 4, maxLength: 4 })), ([sale, counts]) => {
      fc.pre(sale.TotalCalculatedIncludingTaxBeforeSurchargeDiscount > 0);
      const parts = [true, false].map((isFirst) => {
        const part = sale.getRefundReturn(Status.RETURNED);
        giveLinesOwnPrices(part);
        part.TransactionDetails.forEach((line, index) => {
          const first = Math.min(counts[index], sale.TransactionDetails[index].Quantity);
          line.Quantity =
            Math.sign(line.Quantity) * (isFirst ? first : sale.TransactionDetails[index].Quantity - first);
        });
        part.refreshCalculations();
        return figures(part);
      });
      const opposite = figures(sale).map((value) => -value);
      expect(parts[0].map((value, index) => value + parts[1][index]).slice(0, 3)).toEqual(near(opposite.slice(0, 3)));
    }));

  it('has payment shares that add up', () =>
    holds(paidSale, (sale) => {
      fc.pre(Math.abs(sale.TotalCalculatedIncludingTax) >= 0.01);
      for (const { Amount, PaymentCategories, PaymentTaxes } of sale.Payments) {
        const taxShare = (Amount * sale.TotalCalculatedTax) / sale.TotalCalculatedIncludingTax;
        const sums = [sumOf(PaymentCategories, (share) => share.Amount), sumOf(PaymentTaxes, (share) => share.Amount)];
        expect(sums).toEqual(near([Amount, taxShare]));
      }
    }));

  it('is rebuilt from its JSON into the same JSON', () =>
    holds(paidSale, (sale) => {
      const json = Utilities.stringify(sale);
      const rebuilt = filled(shop.factory.createTransaction(), JSON.parse(json) as object);
      expect(JSON.parse(Utilities.stringify(rebuilt))).toEqual(JSON.parse(json));
    }));

  it('has finite totals, whatever is missing or cancels out', () =>
    holds(
      fc.tuple(anySale, fc.array(anyLine(fc.constantFrom(0, null, undefined, '', 0.1, 0.2, -0.3)))),
      ([fields, lines]) => {
        const sale = shop.sale([], { ...fields, TransactionDetails: lines });
        sale.addPayment(-5, shop.cash, { persist: false });
        const totals = Object.entries(sale).flatMap(([key, value]: [string, unknown]) =>
          key.startsWith('Calc_') ? [value] : [],
        );
        const shares = sale.Payments.flatMap((paid) => [...paid.PaymentTaxes, ...paid.PaymentCategories]);
        expect([...totals, ...shares.map((share) => share.Amount)].filter((value) => !Number.isFinite(value))).toEqual(
          [],
        );
      },
    ));
});
