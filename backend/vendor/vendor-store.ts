/*
 * Sells credit to the other companies through an ordinary store that belongs to the service
 * itself. The first request for the store's details creates its company, store, register, payment
 * methods and packages from `CREDITS`; later requests only read them. The buyer's context is kept
 * apart from the vendor's: the first says who is buying, the second which records are read and
 * written.
 */
import { z } from 'zod';
import { itemsOfStore, saveItem } from '../catalogue/items';
import { findContact, saveContact } from '../contacts/contacts';
import type { Context, StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { OWN_PAY_PROCESSOR_ID } from '../settings/payment-processors';
import { categories, paymentMethods, registers } from '../settings/settings-records';
import { parseList } from '../storage/fields';
import { companies, companyOf, stores } from '../stores/store-records';

/** The service's own company, where the other companies buy credit. Nobody can sign in to it. */
export const VENDOR = {
  companyId: '7f3c2a10-5d1e-4b8a-9c47-0e6b1d2f8a01',
  storeId: '7f3c2a10-5d1e-4b8a-9c47-0e6b1d2f8a02',
  userId: '',
};

const CURRENCY = 'AUD';
export const VENDOR_STRIPE_ACCOUNT = 'acct_vendaro';

/** Each kind of credit is a category of the vendor's store, with the price of one unit for each size of package. */
export const CREDITS = [
  {
    category: 'SMS',
    name: 'text messages',
    balance: 'PrePaidTextMessageBalance',
    prices: { 500: 0.08, 2000: 0.07, 10_000: 0.06 },
  },
  {
    category: 'Route',
    name: 'route calculations',
    balance: 'PrePaidRouteCalculationBalance',
    prices: { 100: 0.2, 500: 0.15, 2000: 0.12 },
  },
] as const;

const attribute = z.object({ Value: z.string(), NumberValue: z.number() });

/**
 * `VENDOR` is spread last, so its ids replace the buyer's in the copy, and the buyer's own context
 * stays as it was.
 */
export function atVendor(context: Context): StoreContext {
  return { ...context, ...VENDOR };
}

/**
 * Joins each item with its parsed sizes and the name of its category, which is undefined when the
 * category is not found.
 */
export function packagesOf(vendor: StoreContext) {
  return itemsOfStore(vendor).map((Item) => ({
    Item,
    ItemAttributes: parseList(Item['Attributes'], attribute),
    Category: categories.find(vendor, Item.CategoryId)?.['Name'],
  }));
}

function openOnce(vendor: StoreContext): void {
  // The company's record marks the store as opened. Without this check every request would add the
  // registers, methods and packages again.
  if (companies.find(vendor, vendor.companyId)) return;
  companies.create(vendor, { CompanyId: vendor.companyId, Name: 'Vendaro' });
  stores.create(vendor, { StoreId: vendor.storeId, Name: 'Vendaro', CurrencyCode: CURRENCY });
  const { RegisterId } = registers.create(vendor, { Name: 'Online' });
  const Processor = JSON.stringify({ Key: OWN_PAY_PROCESSOR_ID, Value: '[]' });
  // Card is created before Stripe because `storeDetailsRoute` tells the two apart by their place
  // in the list.
  paymentMethods.create(vendor, { Name: 'Card', Processor, EcommerceRegisterId: RegisterId });
  paymentMethods.create(vendor, { Name: 'Stripe', StripeUserId: VENDOR_STRIPE_ACCOUNT });

  for (const { category, name: Name, prices } of CREDITS) {
    const { CategoryId } = categories.create(vendor, { Name: category });
    for (const [size, RetailPrice] of Object.entries(prices)) {
      // The keys of `prices` arrive as strings, so the size is kept both as text and as a number:
      // the first SMS package has Value '500', NumberValue 500 and RetailPrice 0.08.
      const Attributes = JSON.stringify([{ Value: size, NumberValue: Number(size) }]);
      saveItem(vendor, { Name, StoreId: vendor.storeId, CategoryId, RetailPrice, Attributes });
    }
  }
}

const params = { categoryNames: z.string().default('SMS') };

// A company is a customer of the vendor under its own id.
export const storeDetailsRoute = route('GET admin/StoreDetails', { params }, (buyer, { categoryNames }) => {
  const vendor = atVendor(buyer);
  openOnce(vendor);
  // Names are matched exactly, without trimming: 'SMS,Route' gives the packages of both. Whenever
  // Route is among them, the payment method is Stripe.
  const wanted = categoryNames.split(',');
  const [ownPay, stripe] = paymentMethods.list(vendor);
  return {
    Customer:
      findContact(vendor, buyer.companyId) ??
      saveContact(vendor, { ContactId: buyer.companyId, DisplayName: companyOf(buyer).Name }),
    Taxes: [],
    Categories: categories.list(vendor),
    CurrencyCode: CURRENCY,
    PaymentMethod: wanted.includes('Route') ? stripe : ownPay,
    RegisterId: ownPay['EcommerceRegisterId'],
    Items: packagesOf(vendor).filter(({ Category }) => wanted.includes(String(Category))),
    DefaultedToUS: false,
  };
});
