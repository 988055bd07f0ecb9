/*
 * Gathers the routes of the imports, single ones and lists alike, into one flat array.
 */
import { contactImportRoute } from './contact-import';
import { itemImportRoutes } from './item-import';
import { previousServiceRoute } from './previous-service';
import { storeImportRoutes } from './store-import-controller';

export const importRoutes = [contactImportRoute, ...itemImportRoutes, previousServiceRoute, ...storeImportRoutes];
