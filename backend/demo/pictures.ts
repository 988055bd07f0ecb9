import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { StoreContext } from '../frame/context';
import { images } from '../media/images-controller';

/** The drawing named for an item, if there is one. */
export function pictureOf(itemName: string): { Name: string; ImageData: string } | undefined {
  const Name = `${itemName.toLowerCase().replaceAll(' ', '-')}.png`;
  const file = join(import.meta.dirname, 'pictures', Name);
  return existsSync(file) ? { Name, ImageData: readFileSync(file, 'base64') } : undefined;
}

/** Adds an item's drawing to the company's library, and gives its id. */
export function addPicture(context: StoreContext, itemName: string): string | undefined {
  const picture = pictureOf(itemName);
  if (!picture) return undefined;
  const known = images.list(context).find((image) => image['Name'] === picture.Name);
  return (known ?? images.create(context, { ...picture, CompanyId: context.companyId })).ImageId;
}
