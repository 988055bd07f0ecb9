import { z } from 'zod';
import { itemsOfStore, saveItem } from '../catalogue/items';
import { findContact, saveContact } from '../contacts/contacts';
import type { Context, StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { OWN_PAY_PROCESSOR_ID } from '../settings/payment-processors';
import { categories, paymentMethods, registers } from '../settings/settings-records';
import { parseList } from '../storage/fields';
import { companies, companyOf, stores } from '../stores/store-records';

/** The service's own company, where the other companies buy text-message credit. Nobody can sign in to it. */
export const VENDOR = {
  companyId: '7f3c2a10-5d1e-4b8a-9c47-0e6b1d2f8a01',
  storeId: '7f3c2a10-5d1e-4b8a-9c47-0e6b1d2f8a02',
  userId: '',
};

const CURRENCY = 'AUD';
const PACKAGES = [
  { size: 500, price: 0.08 },
  { size: 2000, price: 0.07 },
  { size: 10_000, price: 0.06 },
];

const attribute = z.object({ Value: z.string(), NumberValue: z.number() });

export function atVendor(context: Context): StoreContext {
  return { ...context, ...VENDOR };
}

export function packagesOf(vendor: StoreContext) {
  return itemsOfStore(vendor).map((Item) => ({
    Item,
    ItemAttributes: parseList(Item['Attributes'], attribute),
    Category: 'SMS',
  }));
}

function openOnce(vendor: StoreContext): void {
  if (companies.find(vendor, vendor.companyId)) return;
  companies.create(vendor, { CompanyId: vendor.companyId, Name: 'Vendaro' });
  stores.create(vendor, { StoreId: vendor.storeId, Name: 'Vendaro', CurrencyCode: CURRENCY });
  const { RegisterId } = registers.create(vendor, { Name: 'Online' });
  const Processor = JSON.stringify({ Key: OWN_PAY_PROCESSOR_ID, Value: '[]' });
  paymentMethods.create(vendor, { Name: 'Card', Processor, EcommerceRegisterId: RegisterId });

  const { CategoryId } = categories.create(vendor, { Name: 'SMS' });
  for (const { size, price } of PACKAGES) {
    const Attributes = JSON.stringify([{ Value: String(size), NumberValue: size }]);
    saveItem(vendor, { Name: 'text messages', StoreId: vendor.storeId, CategoryId, RetailPrice: price, Attributes });
  }
}

// A company is a customer of the vendor under its own id.
export const storeDetailsRoute = route('GET admin/StoreDetails', {}, (buyer) => {
  const vendor = atVendor(buyer);
  openOnce(vendor);
  const [PaymentMethod] = paymentMethods.list(vendor);
  return {
    Customer:
      findContact(vendor, buyer.companyId) ??
      saveContact(vendor, { ContactId: buyer.companyId, DisplayName: companyOf(buyer).Name }),
    Taxes: [],
    Categories: categories.list(vendor),
    CurrencyCode: CURRENCY,
    PaymentMethod,
    RegisterId: PaymentMethod['EcommerceRegisterId'],
    Items: packagesOf(vendor),
    DefaultedToUS: false,
  };
});
