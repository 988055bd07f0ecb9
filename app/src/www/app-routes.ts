/*
 * Maps addresses to the parts of the application, each fetched only when an address first needs
 * it. The router tries the entries from top to bottom: the empty address leads to `app`, `app` has
 * its own routes, and what is left falls to the visitors' group. That group adds nothing to the
 * address but puts one guard before all its pages.
 */
import type { Routes } from '@angular/router';
import { leaveNoKiosk } from './shell/guards/kiosk-guard';

/**
 * The order matters: `**` matches every address, so an entry placed after it would never be
 * reached.
 */
const VisitorRoutes: Routes = [
  {
    path: 'payiframe',
    loadChildren: () => import('./payments/own-pay/pay-iframe/pay-iframe-routes').then((m) => m.PAY_IFRAME_ROUTES),
  },
  {
    path: 'transaction',
    loadChildren: () =>
      import('./customer/pay-links/transaction/transaction-ext-routes').then((m) => m.TRANSACTION_EXT_ROUTES),
  },
  {
    path: 'invoice',
    loadChildren: () => import('./customer/pay-links/invoice/invoice-ext-routes').then((m) => m.INVOICE_EXT_ROUTES),
  },
  {
    path: 'customerapp',
    loadChildren: () => import('./customer/customer-app/customer-app-routes').then((m) => m.CUSTOMER_APP_ROUTES),
  },
  {
    path: 'r/:token',
    // Compares whole segments, so `r/abc` gives the token "abc" while `resellerapp` does not match
    // here.
    loadChildren: () => import('./customer/replies/reply-routes').then((m) => m.TEXT_REPLY_ROUTES),
  },
  {
    path: 'sr/:token',
    // Comes from the same module as `r/:token`, but with its own set of routes.
    loadChildren: () => import('./customer/replies/reply-routes').then((m) => m.STORE_REPLY_ROUTES),
  },
  {
    path: 'url/:id',
    loadChildren: () => import('./platform/entry-pages/short-link/url-routes').then((m) => m.URL_ROUTES),
  },
  { path: 'signup', loadChildren: () => import('./platform/sign-up/signup-routes').then((m) => m.SIGNUP_ROUTES) },
  {
    path: 'lostpassword',
    loadChildren: () =>
      import('./platform/sign-up/lost-password/lost-password-routes').then((m) => m.LOST_PASSWORD_ROUTES),
  },
  {
    path: 'resellerapp',
    loadChildren: () => import('./platform/reseller/reseller-app-routes').then((m) => m.RESELLER_APP_ROUTES),
  },
  { path: 'help', loadChildren: () => import('./platform/help/help-routes').then((m) => m.HELP_PAGE_ROUTES) },
  { path: 'pages', loadChildren: () => import('./platform/help/pages/page-routes').then((m) => m.PAGE_ROUTES) },
  {
    path: 'test',
    loadChildren: () => import('./platform/diagnostics/test-page/test-routes').then((m) => m.TEST_ROUTES),
  },
  {
    path: 'lazy',
    loadChildren: () => import('./platform/diagnostics/placeholders/lazy-routes').then((m) => m.LAZY_ROUTES),
  },
  {
    path: 'homÍe',
    loadChildren: () => import('./platform/diagnostics/placeholders/home-routes').then((m) => m.HOME_ROUTES),
  },
  {
    path: 'api/:api',
    loadComponent: () => import('./platform/entry-pages/recurring/recurring').then((m) => m.Recurring),
  },
  { path: '**', loadComponent: () => import('./platform/entry-pages/not-found/not-found').then((m) => m.NotFound) },
];

/**
 * The redirect needs `full`, since an empty path is otherwise a prefix of every address. For
 * `invoice/7`, the first two entries fail, the third matches without using up a segment, and
 * `invoice` is then found among its children.
 */
export const AppRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'app' },
  { path: 'app', loadChildren: () => import('./shell/shell-routes').then((m) => m.SHELL_ROUTES) },
  { path: '', canActivate: [leaveNoKiosk], children: VisitorRoutes },
];
