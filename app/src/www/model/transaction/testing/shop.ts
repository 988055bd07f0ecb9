import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { coreTestProviders } from '@www/testing/test-session';
import { filled } from '../../entity';
import { ModelFactory } from '../../model-factory';

const SAM = { UserId: 'sam', DisplayName: 'Sam' };

const STORE = {
  Id: 3,
  StoreId: 'main',
  CompanyId: 'company',
  Name: 'Main',
  TransactionsPrefix: 'W',
  CurrencyCode: 'USD',
  CurrencyDisplay: 'symbol',
  Taxes: [
    { TaxId: 'gst', Name: 'GST', Rate: 10, IsInclusive: true },
    { TaxId: 'state', Name: 'State', Rate: 10, IsInclusive: false },
  ],
  Categories: [
    { CategoryId: 'alter', Name: 'Alterations', Prefix: 'A', SeparateSequence: true },
    { CategoryId: 'clean', Name: 'Cleaning' },
  ],
  PaymentMethods: [
    { PaymentMethodId: 'cash', Name: 'Cash', UsedFor: 0 },
    { PaymentMethodId: 'credit', Name: 'Credit', UsedFor: 20 },
    { PaymentMethodId: 'points', Name: 'Points', UsedFor: 10, LoyaltyPointCollectionRatio: 1 },
  ],
  ProcessLabels: [{ ProcessLabelId: 'press', PreventMultiUse: true }],
  SurchargeDiscountLabels: [{ SurchargeDiscountLabelId: 'seniors', Name: 'Seniors' }],
  StoreUsers: [{ UserId: 'sam', StoreId: 'main', User: SAM }],
};

const COMPANY = {
  CompanyId: 'company',
  Stores: [STORE, { StoreId: 'north', Name: 'North', TransactionsPrefix: 'N' }],
  Users: [SAM],
  ExtraFields: [
    { ExtraFieldId: 'rack', Name: 'Rack', Target: 1, Type: 0 },
    { ExtraFieldId: 'room', Name: 'Room', Target: 0, Type: 0 },
  ],
};

export const GST = { TaxId: 'gst', Rate: 10, IsInclusive: true };
export const STATE_TAX = { TaxId: 'state', Rate: 10, IsInclusive: false };
export const CUSTOMER = { ContactId: 'al', DisplayName: 'Al', ContactType: 0 };

/** The stored form of a line. */
export function line(Price: number, fields: object = {}, item: object = {}) {
  const Item = { ItemId: 'shirt', Name: 'Shirt', ...item };
  return { Price, OriginalPrice: Price, Quantity: 1, ItemId: Item.ItemId, Item, ...fields };
}

/** A small store with Sam at the counter, held in memory only. */
export function openShop() {
  TestBed.configureTestingModule({ providers: coreTestProviders() });
  const factory = TestBed.inject(ModelFactory);
  const state = TestBed.inject(StateProvider);
  state.Company = filled(factory.createCompany(), COMPANY);
  const store = filled(factory.createStore(), STORE);
  state.Store = store;
  state.currentStoreUser = store.StoreUsers[0];
  const [cash, credit, points] = ['cash', 'credit', 'points'].flatMap((id) =>
    store.PaymentMethods.filter((method) => method.PaymentMethodId === id),
  );
  points.LoyaltyContactTypesList = [0];

  const sale = (TransactionDetails: object[], fields: object = {}) =>
    filled(factory.createTransaction(), { TransactionDetails, ...fields });
  return { factory, state, store, cash, credit, points, sale };
}

export type Shop = ReturnType<typeof openShop>;
