/*
 * Keeps pictures as base64 text in records, and offers the routes that list, create, change and
 * delete them.
 */
import { z } from 'zod';
import { route } from '../frame/route';
import { deleteRoute, updateRoute } from '../settings/record-routes';
import { isUsedByAnItem } from '../settings/usage';
import { Collection } from '../storage/records';

export const images = new Collection<{ ImageId: string; ImageData: string }>({
  controller: 'Images',
  key: 'ImageId',
  owner: 'shareable',
});

/**
 * Further fields are kept with the record, but a body whose ImageData is not base64 is refused.
 */
const image = z.looseObject({ Name: z.string(), ImageData: z.base64() });

/**
 * On creation the null ImageId follows the body, and so replaces an id that was sent.
 */
export const imageRoutes = [
  route('GET Images', {}, (context) => images.list(context)),

  // A picture in a template belongs to no store, which keeps it out of the image libraries.
  route(
    'POST Images',
    { params: { noStoreId: z.stringbool().default(false) }, body: image },
    (context, { noStoreId, body }) =>
      images.create({ ...context, storeId: noStoreId ? undefined : context.storeId }, { ...body, ImageId: null }),
  ),

  updateRoute(images, { body: image }),

  deleteRoute(images, { isInUse: isUsedByAnItem }),
];
