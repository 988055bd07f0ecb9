import { z } from 'zod';
import type { CompanyContext } from '../frame/context';
import { images } from '../media/images-controller';
import { attributes } from '../settings/settings-records';
import { type Fields, parseList } from '../storage/fields';
import type { Collection } from '../storage/records';

/** Lets every store of the company use a record of a shareable kind. */
export function share(context: CompanyContext, collection: Collection, key: unknown): void {
  const record = collection.find(context, key);
  if (record && !record['CompanyId']) collection.update(context, record, { CompanyId: context.companyId });
}

export function attributeValuesOf(item: Fields) {
  return parseList(item['Attributes'], z.object({ AttributeId: z.string(), Value: z.string().nullish() }));
}

/** A further store can sell an item only with its picture and attributes. */
export function shareBelongings(context: CompanyContext, item: Fields): void {
  share(context, images, item['ImageId']);
  for (const { AttributeId } of attributeValuesOf(item)) share(context, attributes, AttributeId);
}
