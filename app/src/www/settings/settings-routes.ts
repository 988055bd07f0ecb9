import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { SettingsMenu } from './settings-menu/settings-menu';
import { SettingsPage } from './settings-page';

const SettingsRoutes: Routes = [
  {
    path: '',
    component: SettingsPage,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'menu' },
      { path: 'menu', component: SettingsMenu },
      {
        path: 'itemsettings',
        loadChildren: async () => (await import('@www/catalogue/items-settings-routes')).ITEMS_SETTINGS_ROUTES,
      },
      { path: 'notes', loadComponent: async () => (await import('./notes/notes-settings')).NotesSettings },
    ],
  },
];

// The pages' services are provided in the root, so that each is loaded only with its page.
export const SETTINGS_ROUTES: Routes = [{ path: '', providers: SHARED_PROVIDERS, children: SettingsRoutes }];
