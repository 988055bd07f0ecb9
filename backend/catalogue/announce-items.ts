import type { CompanyContext } from '../frame/context';
import { publish } from '../realtime/publish';
import type { Fields } from '../storage/fields';

/**
 * Tells the company's devices. `StoreId` names the store whose prices, taxes and category these are, so that the others
 * keep their own. Stock stays out: an editor takes a count that differs from the device's for one typed by the user.
 */
export function announceItems(context: CompanyContext & { storeId: string }, changed: Fields[]): void {
  const records = changed.map((item) => ({ ...item, StoreId: context.storeId, Stock: undefined }));
  publish(context, 'updateItems', records);
}
