import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { StoreContext } from '../frame/context';
import { images } from '../media/images-controller';

/** Adds the drawing named for an item to the company's library, and gives its id. */
export function addPicture(context: StoreContext, itemName: string): string | undefined {
  const Name = `${itemName.toLowerCase().replaceAll(' ', '-')}.png`;
  const file = join(import.meta.dirname, 'pictures', Name);
  if (!existsSync(file)) return undefined;
  const known = images.list(context).find((image) => image['Name'] === Name);
  const fields = { Name, CompanyId: context.companyId, ImageData: readFileSync(file, 'base64') };
  return (known ?? images.create(context, fields)).ImageId;
}
