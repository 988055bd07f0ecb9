/*
 * Defines the addresses of the settings area. SettingsPage is the frame around all of them and the
 * menu is its starting page. Both are imported directly, while the pages written out here with
 * loadComponent or loadChildren are fetched when they are first visited. The exported routes wrap
 * the tree in one more level that carries the shared providers.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { MESSAGE_TEMPLATE_ROUTES } from '@www/office/templates/messages/message-template-routes';
import { PRINT_TEMPLATES_ROUTE } from '@www/office/templates/print/print-templates-route';
import { SettingsMenu } from './settings-menu/settings-menu';
import { SettingsPage } from './settings-page';

/**
 * The router takes the first route that matches, so order counts where paths overlap. The empty
 * path needs the full match, as an empty prefix would fit every address and send it to the menu.
 * An address such as 'paymentmethod/7' is redirected to the list of payment methods, and its id is
 * dropped.
 */
const SettingsRoutes: Routes = [
  {
    path: '',
    component: SettingsPage,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'menu' },
      { path: 'menu', component: SettingsMenu },
      {
        path: 'itemsettings',
        // loadChildren is used where the area has routes of its own below this path; single pages
        // use loadComponent. Both expect the export itself, so it is picked from the loaded
        // module.
        loadChildren: async () => (await import('@www/office/catalogue/items-settings-routes')).ITEMS_SETTINGS_ROUTES,
      },
      {
        path: 'actions',
        loadComponent: async () => (await import('@www/office/templates/actions/actions-settings')).ActionsSettings,
      },
      ...MESSAGE_TEMPLATE_ROUTES,
      PRINT_TEMPLATES_ROUTE,
      {
        path: 'paymentmethods',
        loadComponent: async () =>
          (await import('@www/office/registers/payment-methods/payment-methods-settings')).PaymentMethodsSettings,
      },
      { path: 'paymentmethod/:id', redirectTo: 'paymentmethods' },
      {
        path: 'processlabels',
        loadComponent: async () =>
          (await import('@www/office/registers/process-labels/process-labels-settings')).ProcessLabelsSettings,
      },
      {
        path: 'surchargediscounts',
        loadComponent: async () =>
          (await import('@www/office/registers/discount-labels/discount-surcharge-labels-settings'))
            .DiscountSurchargeLabelsSettings,
      },
      {
        path: 'registers',
        loadComponent: async () =>
          (await import('@www/office/registers/register-settings/registers-settings')).RegistersSettings,
      },
      {
        path: 'imports',
        // The pages below 'imports' are declared in their own route list, so a new one needs no
        // entry here.
        loadChildren: async () => (await import('@www/office/imports/imports-routes')).IMPORTS_ROUTES,
      },
      {
        path: 'merge',
        loadChildren: async () => (await import('@www/office/imports/merge/merge-routes')).MERGE_ROUTES,
      },
      { path: 'notes', loadComponent: async () => (await import('./notes/notes-settings')).NotesSettings },
    ],
  },
];

// The pages' services are provided in the root, so that each is loaded only with its page.
export const SETTINGS_ROUTES: Routes = [{ path: '', providers: SHARED_PROVIDERS, children: SettingsRoutes }];
