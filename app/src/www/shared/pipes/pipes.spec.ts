import type { ProviderToken } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { StateProvider } from '@core/state/state-provider';
import { useCulture } from '@core/utilities/dates';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import type { StoreUser } from '@model/access/store-user';
import type { Item } from '@model/catalogue/item';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import type { PriceBook } from '@model/catalogue/price-book';
import type { Company } from '@model/company/company';
import type { Contact } from '@model/contact/contact';
import { ModelFactory } from '@model/model-factory';
import { type PaymentMethod, PaymentMethodUse } from '@model/payment-method/payment-method';
import type { Store } from '@model/store/store';
import { setUpWidgets } from '@www/testing/render';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
import { DatePipe } from './date-pipe';
import { ItemAttributesToValuePipe, ItemIdToNamePipe, ItemInfoPipe } from './item-pipes';
import { EnumToArrayPipe, MapPipe, OrderByImpurePipe, PaginatorPipe, RemoveDuplicatePipe } from './list-pipes';
import * as lookups from './lookup-pipes';
import { BulkInvoiceFilterPipe, ShowPaymentMethodPipe } from './payment-pipes';
import { FilterStoreUsersPipe, StoreUsersFilterPipe } from './store-user-pipes';

const pipe = <T>(type: ProviderToken<T>) => TestBed.inject(type);
const loadStore = (fields: object) =>
  (TestBed.inject(StateProvider).Store = {
    Culture: 'en-US',
    CurrencyCode: 'USD',
    CurrencyDisplay: 'symbol',
    ...fields,
  } as Store);

beforeEach(() => void setUpWidgets());

describe('look-ups', () => {
  it.each([
    [lookups.TaxIdToNamePipe, '7', 'GST'],
    [lookups.TaxIdToNamePipe, 8, ''],
    [lookups.StoreIdToNamePipe, 's', 'North'],
    [lookups.CategoryIdToNamePipe, undefined, 'No category'],
    [lookups.CategoryIdToNamePipe, 'gone', ''],
    [lookups.SurchargeDiscountIdToNamePipe, '', ''],
    [lookups.SurchargeDiscountIdToNamePipe, 'gone', 'No surcharge/discount label'],
    [lookups.AttributeIdToNamePipe, 'gone', 'Deleted attribute'],
    [lookups.ActionIdToNamePipe, 'a', 'Print'],
  ])('%#: names the id, or says what is missing', (type, id, expected) => {
    loadStore({ Taxes: [{ TaxId: 7, Name: 'GST' }], Actions: [{ ActionId: 'a', Name: 'Print' }] });
    TestBed.inject(StateProvider).Company = { Stores: [{ StoreId: 's', Name: 'North' }] } as Company;
    expect(pipe<{ transform(id: unknown): string }>(type).transform(id)).toBe(expected);
  });

  it('gives the extra fields in the company’s order, by default only those of transactions', () => {
    const { Customer, Transaction } = ExtraFieldTarget;
    const ExtraFields = [Customer, Transaction, Transaction].map((Target, index) => ({
      ExtraFieldId: `f${index}`,
      Target,
    }));
    TestBed.inject(StateProvider).Company = { ExtraFields } as Company;
    const fields = pipe(lookups.ExtraFieldIdsToExtraFieldsPipe);
    expect(fields.transform(['f2', 'f0'])).toEqual([ExtraFields[2]]);
    expect(fields.transform(['f2', 'f0'], true)).toEqual([ExtraFields[0], ExtraFields[2]]);
    expect(fields.transform(undefined)).toEqual([]);
  });

  it('names a status and a measure', async () => {
    await firstValueFrom(TestBed.inject(ConfigurationProvider).init());
    expect(pipe(lookups.StatusPipe).transform(70)).toBe('Paid');
    expect([0, 3, 4, null].map((soldBy) => pipe(lookups.SoldByPipe).transform(soldBy))).toEqual([
      'Quantity',
      'Time',
      undefined,
      undefined,
    ]);
  });
});

describe('lists', () => {
  const rows = [{ n: 10 }, { n: 9 }, { n: 1 }];

  it('pages, maps, filters and sorts', () => {
    expect(pipe(PaginatorPipe).transform(rows, 2, 1)).toEqual([{ n: 1 }]);
    expect(pipe(MapPipe).transform(rows, 'n', 'Page,ToPage', 'End')).toEqual(['Page', 'ToPage', 10, 9, 1, 'End']);
    expect(pipe(RemoveDuplicatePipe).transform(rows, [{ n: 9 }], 'n')).toEqual([{ n: 10 }, { n: 1 }]);
    expect(pipe(RemoveDuplicatePipe).transform(rows, [{ n: 9 }], 'n', false)).toEqual(rows);
    expect(pipe(OrderByImpurePipe).transform([...rows], 'n')).toEqual(rows.toReversed());
    expect(pipe(EnumToArrayPipe).transform({ Late: 5, 5: 'Late', All: -1, '-1': 'All' })).toEqual(['Late', 'All']);
    expect(pipe(BulkInvoiceFilterPipe).transform([{ IsPaid: true }, { IsPaid: false }], true)).toEqual([
      { IsPaid: false },
    ]);
  });
});

describe('date', () => {
  it.each([
    ['2025-04-05T14:05', 'daydatetime', 'Sat 05/04/2025 02:05 PM'],
    ['2025-04-05T14:05', 'minute', 5],
    [0, 'minutetospan', '0min'],
    [NaN, 'short', ''],
    ['unreadable', 'short', ''],
  ] as const)('writes %s as %s', async (value, format, expected) => {
    await useCulture('en-AU');
    expect(pipe(DatePipe).transform(value, format)).toBe(expected);
  });
});

describe('store users', () => {
  const staff = [
    {
      UserId: 'ann',
      IsActive: true,
      User: { IsActive: true, JobTitle: 'Tailor' },
      daySchedules: [{ DayOfWeek: 0, ShiftsList: [{}] }],
    },
    { UserId: 'bob', IsActive: true, User: { IsActive: true }, daySchedules: [{ DayOfWeek: 0, ShiftsList: [] }] },
    { UserId: 'cy', IsActive: true, User: { IsActive: false }, daySchedules: [{ DayOfWeek: 0, ShiftsList: [{}] }] },
  ] as StoreUser[];

  it.each([
    [-1, ['ann', 'bob', 'cy']],
    [0, ['ann', 'bob']],
    [1, ['ann']],
    ['cy', ['cy']],
  ])('filter %s on a Sunday keeps %j', (filter, expected) => {
    expect(
      pipe(StoreUsersFilterPipe)
        .transform(staff, filter, '2025-04-06')
        .map(({ UserId }) => UserId),
    ).toEqual(expected);
  });

  it('searches names and job titles in any case', () => {
    expect(pipe(FilterStoreUsersPipe).transform(staff, 'TAIL')).toEqual([staff[0]]);
  });
});

describe('showpaymentmethod', () => {
  const loyalty = { PaymentMethodId: 'points', LoyaltyPointClaimRatio: 10, LoyaltyContactTypesList: [0] };
  const credit = { UsedFor: PaymentMethodUse.StoreCredit };

  it.each([
    ['cash without a customer', {}, undefined, 5, true],
    ['points without a customer', loyalty, undefined, 5, false],
    ['points that are held', loyalty, { ContactType: 0, TotalPoints: 3 }, 5, true],
    ['points of an unlisted kind of customer', loyalty, { ContactType: 1, TotalPoints: 3 }, 5, false],
    ['no points', loyalty, { ContactType: 0, TotalPoints: 0 }, 5, false],
    ['credit that is held', credit, { InStoreCredits: 1 }, 5, true],
    ['no credit', credit, { InStoreCredits: 0 }, 5, false],
    ['a refund into credit', credit, { InStoreCredits: 0 }, -5, true],
    [
      'the last points, which have paid what comes back',
      loyalty,
      { ContactType: 0, TotalPoints: 0 },
      -5,
      true,
      'points',
    ],
    [
      'points that have paid an exchange which costs more',
      loyalty,
      { ContactType: 0, TotalPoints: 0 },
      5,
      false,
      'points',
    ],
  ])('%s', (_case, method, customer, TotalDue, shown, paidBy = '') => {
    const currentTransaction = { TotalDue, Payments: [], returnedSale: { paidBy: [paidBy] } };
    Object.assign(TestBed.inject(StateProvider), { currentTransaction });
    expect(pipe(ShowPaymentMethodPipe).transform(method as PaymentMethod, customer as Contact)).toBe(shown);
  });
});

describe('items', () => {
  let items: Record<string, Item>;

  beforeEach(() => {
    const item = (ItemId: string, RetailPrice: number, values: string[], more: object = { ParentItemId: 'shirt' }) =>
      Object.assign(TestBed.inject(ModelFactory).createItem(), {
        ItemId,
        Name: 'Shirt',
        RetailPrice,
        TurnaroundTimeMinutes: RetailPrice * 5,
        ItemAttributes: values.map((Value, index) => ({ Name: ['Colour', 'Size'][index], Value })),
        ...more,
      });
    const Items = [
      item('shirt', 12, ['', ''], {}),
      item('red-large', 13, ['Red', 'Large']),
      item('red-small', 10, ['Red', 'Small']),
      item('red-free', 0, ['Red', 'Tiny']),
      item('blue-small', 8, ['Blue', 'Small']),
      item('retired', 1, ['Red', 'Huge'], { ParentItemId: 'shirt', Disable: true }),
      item('pack', 99, [], {
        Bundle: JSON.stringify({
          TransactionDetails: [
            { ItemId: 'shirt', Price: 5, Quantity: 5 },
            { ItemId: 'blue-small', Price: 8, Quantity: 1, Amount: 2.5 },
          ],
        }),
      }),
    ];
    items = Object.fromEntries(Items.map((entry) => [entry.ItemId, entry]));
    loadStore({ Items });
  });

  it.each([
    ['shirt', 'price', 0, '$8.00'],
    ['red-large', 'price', 0, '$13.00'],
    ['red-large', 'price', 1, '$10.00'],
    ['red-small', 'price', 2, '$10.00'],
    ['pack', 'price', 0, '$45.00'],
    ['shirt', 'duration', 0, '40min'],
    ['red-large', 'duration', 2, '1h 5min'],
  ] as const)('%s has the %s, at level %i, %s', (id, kind, level, expected) => {
    expect(pipe(ItemInfoPipe).transform(items[id], kind, level)).toBe(expected);
  });

  it.each([
    ['shirt', 'price', 0, '$7.00'],
    ['red-large', 'price', 1, '$7.00'],
    ['blue-small', 'price', 2, '$9.00'],
    ['pack', 'price', 0, '$47.50'],
    ['shirt', 'duration', 0, '15min'],
  ] as const)('under a price book, %s has the %s, at level %i, %s', (id, kind, level, expected) => {
    const PriceBookItems = [
      { ItemId: 'blue-small', ParentItemId: 'shirt', Price: 9 },
      { ItemId: 'red-small', ParentItemId: 'shirt', Price: 7, Duration: 15 },
    ];
    const book = { UseDurations: true, PriceBookItems } as PriceBook;
    expect(pipe(ItemInfoPipe).transform(items[id], kind, level, book)).toBe(expected);
  });

  it('shows the hour that is sold, whatever the price book says', () => {
    const hourly = Object.assign(items['pack'], { Bundle: '', SoldBy: MeasureUnit.Time, UnitText: 'hour' });
    const book = { UseDurations: true, PriceBookItems: [{ ItemId: 'pack', Price: 9, Duration: 15 }] } as PriceBook;
    expect(pipe(ItemInfoPipe).transform(hourly, 'duration', 0, book)).toBe('1h');
  });

  it('names an item with its attributes and price', () => {
    expect(pipe(ItemIdToNamePipe).transform('red-large', true, true)).toBe('Shirt - Red - Large ━━━━━ $13.00');
    expect(pipe(ItemIdToNamePipe).transform('shirt', true)).toBe('Shirt');
    expect(pipe(ItemIdToNamePipe).transform('gone')).toBe('Item deleted');
    expect(pipe(ItemAttributesToValuePipe).transform(items['red-large'].ItemAttributes, 'Size')).toBe('Large');
  });
});
