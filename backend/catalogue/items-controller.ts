import { z } from 'zod';
import { route } from '../frame/route';
import { images } from '../media/images-controller';
import { itemsOfStore } from './items';

export const itemRoutes = [
  route('GET Items', { params: { loadImages: z.stringbool().default(false) } }, (context, { loadImages }) => ({
    Items: itemsOfStore(context),
    Images: loadImages ? images.list(context) : [],
  })),
];
