/*
 * Adds a leather jacket with a suede variant to a store and puts it on the first layout. Attribute
 * and picture are created first, because both items carry their ids.
 */
import { z } from 'zod';
import { itemsOfStore, saveItem } from '../catalogue/items';
import type { StoreContext } from '../frame/context';
import { images } from '../media/images-controller';
import { attributes, layouts } from '../settings/settings-records';
import { parseList } from '../storage/fields';
import { pictureOf } from './pictures';

const NAME = 'Leather jacket';

/** An item that each store made for itself, with its own attribute and picture: something for the merge tool to find. */
export function addTwins(context: StoreContext, price: number): void {
  const { AttributeId } = attributes.create(context, { Name: 'Leather', DefaultValue: 'Smooth' });
  const { ImageId } = images.create(context, { ...pictureOf(NAME) });
  const shirt = itemsOfStore(context).find(({ Name }) => Name === 'Shirt');
  // The shirt lends its remaining fields. The null `ItemId` keeps the copy from passing for the
  // shirt itself.
  const jacket = (Value: string, RetailPrice: number) => ({
    ...shirt,
    ItemId: null,
    Name: NAME,
    ImageId,
    RetailPrice,
    Attributes: JSON.stringify([{ AttributeId, Value }]),
  });
  const head = saveItem(context, jacket('Smooth', price));
  // Head and variant name each other, and the variant's id is known only after this save, so the
  // head is saved twice. A price of 200 makes the variant 215.
  const variant = saveItem(context, { ...jacket('Suede', price + 15), ParentItemId: head.ItemId });
  saveItem(context, { ...head, Variants: JSON.stringify([variant.ItemId]) });

  const [layout] = layouts.list(context);
  const tiles = [...parseList(layout['Items'], z.unknown()), { ItemId: head.ItemId, GroupName: '' }];
  layouts.update(context, layout, { Items: JSON.stringify(tiles) });
}
