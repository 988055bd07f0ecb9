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

/**
 * Taxes and categories that another store has for itself are replaced by their namesakes in this one. A store that `adopts`
 * the values is given those that it lacks.
 */
export function inTermsOf<Values extends Fields>(
  context: CompanyContext & { storeId: string },
  values: Values,
  { adopts = false } = {},
): Values {
  const ownIds = (collection: Collection, ids: unknown[]) => {
    let own: Fields[] | undefined;
    return ids.map((id) => {
      const record = collection.find(context, id);
      if (!record || record['CompanyId'] || record['StoreId'] === context.storeId) return id;
      const known = (own ??= collection.list(context));
      const alikeIn = (...fields: string[]) =>
        known.find((each) => fields.every((name) => each[name] === record[name]));
      const namesake = alikeIn('Name', 'Rate', 'IsInclusive') ?? alikeIn('Name');
      if (!namesake && !adopts) return id;
      return (namesake ?? collection.create(context, { ...record, [collection.key]: null }))[collection.key];
    });
  };
  const { CategoryId, Taxes } = values;
  return {
    ...values,
    ...(CategoryId ? { CategoryId: ownIds(categories, [CategoryId])[0] } : {}),
    ...(Taxes ? { Taxes: JSON.stringify(ownIds(taxes, parseList(Taxes, z.string()))) } : {}),
  };
}
