/*
 * Builds the routes that list the records of several stores side by side and merge a pair of them.
 * Attributes, categories, taxes and images share one pattern, with rules for what must be equal
 * and what to do afterwards. Items have routes of their own, since their merge also joins stock
 * and variants.
 */
import { z } from 'zod';
import { itemsOfStore, storeItems } from '../catalogue/items';
import { share } from '../catalogue/sharing';
import { inStore } from '../catalogue/store-values';
import type { CompanyContext } from '../frame/context';
import { type Route, route } from '../frame/route';
import { images } from '../media/images-controller';
import { attributes, categories, taxes } from '../settings/settings-records';
import { parseList } from '../storage/fields';
import type { Collection } from '../storage/records';
import { stores } from '../stores/store-records';
import { continueSequence } from '../transactions/order-numbers';
import { absorb } from './absorb';
import { mergeItems } from './merge-items';
import { wasMergedInto } from './merged-ids';

const id = z.string();
const storeIds = z.array(id);

interface Rules {
  /** Begins the names of the query's two ids. */
  noun: string;
  /** Where two records differ in one of these, merging them would change amounts or order numbers. */
  alikeIn?: string[];
  /**
   * Runs once the old id has been replaced everywhere, just before the route answers true.
   */
  after?: (context: CompanyContext, keptId: string, goneId: string) => void;
}

/** The store-1 record stays, shared by the company. It keeps its `StoreId`, and so is listed once. */
function mergeRoutesOf(collection: Collection, { noun, alikeIn = [], after }: Rules): Route[] {
  const { controller } = collection;
  // For the noun `tax` the query must hold tax1Id, tax2Id and store2Id.
  const params: Record<string, typeof id> = { [`${noun}1Id`]: id, [`${noun}2Id`]: id, store2Id: id };
  return [
    route(`POST ${controller}/GetByStoreIds`, { body: storeIds }, (context, { body }) =>
      [...new Set(body)].flatMap((storeId) =>
        collection.list(inStore(context, storeId)).filter((record) => record['StoreId'] === storeId),
      ),
    ),

    route(`POST ${controller}/MergeSelected${controller}`, { params }, (context, query) => {
      const [keptId, goneId] = [query[`${noun}1Id`], query[`${noun}2Id`]];
      const { storeId } = inStore(context, query['store2Id']);
      const [kept, gone] = [keptId, goneId].map((key) => collection.find(context, key));
      // A record that is gone may be the result of the same request sent before, which then gets
      // true again.
      if (!kept || !gone || keptId === goneId) return wasMergedInto(context, goneId, keptId);
      // The second record must belong to the store that the query names. A missing field counts as
      // 0, so an absent `IsInclusive` equals false.
      if (gone['StoreId'] !== storeId || alikeIn.some((field) => (kept[field] || 0) !== (gone[field] || 0)))
        return false;
      share(context, collection, keptId);
      absorb(context, collection, keptId, goneId);
      after?.(context, keptId, goneId);
      return true;
    }),
  ];
}

function continueSequences(context: CompanyContext, keptId: string, goneId: string): void {
  // Order numbers are continued for one store at a time, so each store gets a context of its own.
  for (const { StoreId } of stores.list(context)) continueSequence({ ...context, storeId: StoreId }, keptId, goneId);
}

/** An item that carried both taxes must not charge the one twice. */
function listTaxOnce(context: CompanyContext): void {
  // Clearing the storeId keeps the pass from being limited to the store of the request.
  for (const record of storeItems.list({ ...context, storeId: undefined })) {
    const taxIds = parseList(record.Taxes, id);
    const distinct = [...new Set(taxIds)];
    // An item with the taxes [gone, kept] holds [kept, kept] after `absorb`, and [kept] after
    // this.
    if (distinct.length < taxIds.length) storeItems.update(context, record, { Taxes: JSON.stringify(distinct) });
  }
}

export const mergeRoutes = [
  ...mergeRoutesOf(attributes, { noun: 'attribute' }),
  ...mergeRoutesOf(categories, { noun: 'category', alikeIn: ['Prefix', 'SeparateSequence'], after: continueSequences }),
  ...mergeRoutesOf(taxes, { noun: 'tax', alikeIn: ['Rate', 'IsInclusive'], after: listTaxOnce }),
  ...mergeRoutesOf(images, { noun: 'image' }),

  // An item that both stores sell is listed once, under the first.
  route('POST Items/GetByStoreIds', { body: storeIds }, (context, { body }) => {
    // `add` returns the set, which is truthy, so an item passes the filter at its first appearance
    // only. The order of the ids sent decides which store it is listed under.
    const listed = new Set<string>();
    return body.flatMap((StoreId) =>
      itemsOfStore(inStore(context, StoreId))
        .filter(({ ItemId }) => !listed.has(ItemId) && listed.add(ItemId))
        .map((item) => ({ ...item, StoreId })),
    );
  }),

  route('POST Items/MergeSelectedItems', { params: { item1Id: id, item2Id: id } }, (context, { item1Id, item2Id }) =>
    mergeItems(context, item1Id, item2Id),
  ),
];
