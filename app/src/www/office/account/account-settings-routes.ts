/*
 * Maps the addresses of the account settings to their pages and imports a page's code when its
 * route is opened. The list of stores also serves the address of a single store, while a user's
 * address leads back to the list of users. The parent's empty path adds nothing to the address and
 * hands the shared providers to its children.
 */
import { inject } from '@angular/core';
import type { RedirectFunction, Routes } from '@angular/router';
import { LogProvider } from '@core/log/log-provider';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';

const storesList = async () => (await import('./stores/stores-list')).StoresList;

/** A user is edited on the users page. */
const toUsersPage: RedirectFunction = ({ params }) => {
  // The router runs a redirect function in an injection context, so inject works here. The id goes
  // to the log and not into the new address.
  inject(LogProvider).log(`Navigating to user: ${String(params['id'])}`);
  return 'users';
};

// The pages' services are provided in the root, so that each is loaded only with its page.
export const ACCOUNT_SETTINGS_ROUTES: Routes = [
  {
    path: '',
    providers: SHARED_PROVIDERS,
    children: [
      { path: 'company', loadComponent: async () => (await import('./company/company-settings')).CompanySettings },
      { path: 'stores', loadComponent: storesList },
      { path: 'store/:id', loadComponent: storesList },
      { path: 'users', loadComponent: async () => (await import('./users/users-list')).UsersList },
      { path: 'user/:id', redirectTo: toUsersPage },
      { path: 'roles', loadComponent: async () => (await import('./roles/roles-list')).RolesList },
      { path: 'role/:id', loadComponent: async () => (await import('./roles/role-page')).RolePage },
      {
        path: 'extrafields',
        loadComponent: async () => (await import('./extra-fields/extra-fields-page')).ExtraFieldsPage,
      },
    ],
  },
];
