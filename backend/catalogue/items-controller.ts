/*
 * Answers the store's item list from the JSON texts that itemTexts yields page by page, adding the
 * images only when loadImages is set.
 */
import { z } from 'zod';
import { JsonRows } from '../frame/json-rows';
import { route } from '../frame/route';
import { images } from '../media/images-controller';
import { itemTexts } from './items';

export const itemRoutes = [
  route('GET Items', { params: { loadImages: z.stringbool().default(false) } }, (context, { loadImages }) => {
    const others = { Images: loadImages ? images.list(context) : [] };
    return new JsonRows(itemTexts(context), { field: 'Items', others });
  }),
];
