import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { categories, taxes } from '../settings/settings-records';
import { amount, type Fields, optionalText, parseList } from '../storage/fields';
import type { Collection } from '../storage/records';
import { stores } from '../stores/store-records';

/** What a body may say about an item in one store. */
export const storeValuesBody = z.looseObject({
  RetailPrice: amount.optional(),
  SupplyPrice: amount.optional(),
  CalculatecPricePercentage: amount.optional(),
  Stock: amount.optional(),
  CategoryId: optionalText,
  Taxes: optionalText,
});

/** The same caller, at work in another of the company's stores. */
export function inStore(context: CompanyContext, storeId: string) {
  if (!stores.find(context, storeId)) throw new Refusal('There is no such store.');
  return { ...context, storeId };
}

/** Taxes and categories that another store has for itself are replaced by their namesakes in this one. */
export function inTermsOf<Values extends Fields>(
  context: CompanyContext & { storeId: string },
  values: Values,
): Values {
  const namesake = (collection: Collection, id: unknown) => {
    const record = collection.find(context, id);
    if (!record || record['CompanyId'] || record['StoreId'] === context.storeId) return id;
    return collection.list(context).find((own) => own['Name'] === record['Name'])?.[collection.key] ?? id;
  };
  const taxIds = parseList(values['Taxes'], z.string()).map((id) => namesake(taxes, id));
  return { ...values, CategoryId: namesake(categories, values['CategoryId'] ?? null), Taxes: JSON.stringify(taxIds) };
}
