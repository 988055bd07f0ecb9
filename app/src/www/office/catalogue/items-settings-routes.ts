/*
 * Maps the addresses of the catalogue settings to their pages, all of them shown inside one tabbed
 * shell. Several pages answer to two addresses, one plain and one with an id, and pick their
 * record from the id themselves. Layouts differ: the plain address shows the settings page, while
 * the one with an id opens the editor alone.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { AttributesSettings } from './attributes/attributes-settings';
import { CategoriesSettings } from './categories/categories-settings';
import { ImageLibrary } from './images/image-library';
import { ItemsList } from './items-list/items-list';
import { LayoutSettingsService } from './layouts/layout-settings-service';
import { LayoutsDetails } from './layouts/layouts-details';
import { LayoutsSettings } from './layouts/layouts-settings';
import { PriceBooksSettings } from './price-books/price-books-settings';
import { ItemsComponent } from './tabs/items-component';
import { TaxesSettings } from './taxes/taxes-settings';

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
      { path: 'taxes', component: TaxesSettings },
      { path: 'tax/:id', component: TaxesSettings },
      { path: 'layouts', component: LayoutsSettings },
      { path: 'layout/:id', component: LayoutsDetails },
      { path: 'pricebooks', component: PriceBooksSettings },
      { path: 'pricebook/:id', component: PriceBooksSettings },
    ],
  },
];

/**
 * The providers sit on a route without a path, above the shell, so that all pages below share one
 * LayoutSettingsService. With an instance for each page, a listener could wait on a Subject that
 * the saving editor does not fire.
 */
export const ITEMS_SETTINGS_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS, LayoutSettingsService], children: ItemsRoutes },
];
