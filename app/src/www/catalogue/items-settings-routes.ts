/*
 * Gives each page of the item settings its address and shows it inside one common parent
 * component. Two addresses, the plain list and a single item's, lead to the same list page.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { AttributesSettings } from './attributes/attributes-settings';
import { CategoriesSettings } from './categories/categories-settings';
import { ImageLibrary } from './images/image-library';
import { ItemsList } from './items-list/items-list';
import { ItemsComponent } from './tabs/items-component';

/** The shell's guards judge every move between these pages. */
const ItemsRoutes: Routes = [
  {
    path: '',
    component: ItemsComponent,
    children: [
      { path: 'items', component: ItemsList },
      { path: 'item/:id', component: ItemsList },
      { path: 'images', component: ImageLibrary },
      { path: 'categories', component: CategoriesSettings },
      { path: 'attributes', component: AttributesSettings },
    ],
  },
];

/**
 * The empty path adds nothing to the address; the route is there so that the pages below share one
 * set of providers.
 */
export const ITEMS_SETTINGS_ROUTES: Routes = [{ path: '', providers: SHARED_PROVIDERS, children: ItemsRoutes }];
