import { inject } from '@angular/core';
import type { LoadChildren, Route, Routes } from '@angular/router';
import { PageAccess } from '@core/access/page-access';
import { KioskWindow } from '@core/session/kiosk-window';
import { StateProvider } from '@core/state/state-provider';
import { ShellComponent } from './frame/shell';
import { AuthGuard } from './guards/auth-guard';
import { stayKiosk } from './guards/kiosk-guard';
import { PinGuard } from './guards/pin-guard';

/** The pad is the start of whoever has no page, too. */
const toFirstPage = () => {
  const user = inject(StateProvider).currentStoreUser;
  // Not as a whole address, which would lose the size that an embedding page has asked for.
  return (user && inject(PageAccess).firstPage(user)) ?? 'pin';
};

/** An area for store users. Its guards also judge every move within it, so its own routes need none. */
function staffArea(path: string, loadChildren: LoadChildren): Route {
  return { path, loadChildren, canActivate: [PinGuard, AuthGuard], runGuardsAndResolvers: 'always' };
}

const ShellRoutes: Routes = [
  {
    path: '',
    component: ShellComponent,
    canActivate: [AuthGuard],
    children: [
      // An area is fetched before its guards run, and the PIN pad must not wait for the sale screen.
      { path: '', pathMatch: 'full', redirectTo: toFirstPage },
      staffArea('transact', async () => (await import('@www/counter/checkout/transact-routes')).TRANSACT_ROUTES),
      staffArea(
        'transactionhistory',
        async () => (await import('@www/counter/history/transaction-history-routes')).TRANSACTION_HISTORY_ROUTES,
      ),
      staffArea(
        'servicequeue',
        async () => (await import('@www/counter/service-queue/service-queue-routes')).SERVICE_QUEUE_ROUTES,
      ),
      staffArea('contact', async () => (await import('@www/counter/contacts/contact-routes')).CONTACT_ROUTES),
      staffArea('settings', async () => (await import('@www/office/settings/settings-routes')).SETTINGS_ROUTES),
      staffArea(
        'account',
        async () => (await import('@www/office/account/account-settings-routes')).ACCOUNT_SETTINGS_ROUTES,
      ),
      staffArea(
        'customeraccess',
        async () => (await import('@www/office/customer-access/customer-access-routes')).CUSTOMER_ACCESS_ROUTES,
      ),
      staffArea(
        'wizard',
        async () => (await import('@www/office/setup-wizard/setup-wizard-routes')).SETUP_WIZARD_ROUTES,
      ),
      staffArea('reports', async () => (await import('@www/office/reports/reports-routes')).REPORTS_ROUTES),
      staffArea('tools', async () => (await import('./tools/tools-routes')).TOOLS_ROUTES),
      staffArea(
        'sync',
        async () => (await import('@www/platform/diagnostics/local-databases/sync-routes')).SYNC_ROUTES,
      ),
      {
        path: 'dashboard',
        loadChildren: async () =>
          (await import('@www/platform/diagnostics/dashboard/dashboard-routes')).DASHBOARD_ROUTES,
        canActivate: [AuthGuard],
      },
      {
        path: 'pin',
        loadChildren: async () => (await import('./pin/pin-entry-routes')).PIN_ENTRY_ROUTES,
        canActivate: [AuthGuard],
        runGuardsAndResolvers: 'always',
      },
      {
        path: '**',
        loadComponent: async () => (await import('@www/platform/entry-pages/not-found/not-found')).NotFound,
        canActivate: [PinGuard],
      },
    ],
  },
];

const SignInRoutes: Routes = [
  // Beside the shell, which would go to the PIN pad before the page has read its address.
  {
    path: 'stripeconnection',
    loadChildren: async () =>
      (await import('@www/payments/stripe/connection/stripe-connection-routes')).STRIPE_CONNECTION_ROUTES,
  },
  { path: 'login', loadChildren: async () => (await import('@shared/sign-in/login-routes')).LOGIN_ROUTES },
  {
    // A log-in that has ended closes the kiosk, and leaves it one.
    path: 'start',
    canMatch: [() => inject(KioskWindow).isWithCustomers()],
    loadChildren: async () => (await import('@www/customer/kiosk/kiosk-routes')).CLOSED_KIOSK_ROUTES,
  },
  { path: 'start', loadChildren: async () => (await import('./sign-in/sign-in-routes')).START_ROUTES },
];

export const SHELL_ROUTES: Routes = [
  {
    path: '',
    canActivate: [stayKiosk],
    runGuardsAndResolvers: 'always',
    children: [...SignInRoutes, ...ShellRoutes],
  },
];
