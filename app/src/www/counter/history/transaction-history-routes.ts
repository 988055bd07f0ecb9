/*
 * Lays out the transaction history as one frame with its tabs as child routes. The bare address
 * has no page of its own: a guard sends the user on to the first tab that they may open. Two of
 * the tabs are imported when they are first visited.
 */
import { inject } from '@angular/core';
import { type CanMatchFn, Router, type Routes } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { TransactionHistoryPage } from './pages/transaction-history-page';
import { TransactionsByDate } from './pages/transactions-by-date';
import { TransactionsByDueDate } from './pages/transactions-by-due-date';
import { TransactionsOverdue } from './pages/transactions-overdue';

/**
 * The order counts: the first one allowed is where the bare address leads. Someone who may open
 * only byduedate and selectnaction lands on byduedate.
 */
const TABS = ['bydate', 'byduedate', 'outsourced-transactions', 'selectnaction'];

/** Each tab is a right of its own. Without any, the frame still finds an order by its number. */
const toFirstTab: CanMatchFn = () => {
  // Answering true lets the empty child route match, which leaves the frame without a tab. That
  // happens when no tab is allowed, and also when there is no current user.
  const { appRoot, currentStoreUser } = inject(StateProvider);
  const pages = TABS.map((tab) => `transactionhistory/${tab}`);
  const open = pages.find((page) => currentStoreUser?.checkAccess(page, false));
  return !open || inject(Router).parseUrl(joinRoute(appRoot, open));
};

/** The shell's guards judge every move between these pages. */
const TransactionHistoryRoutes: Routes = [
  {
    path: '',
    component: TransactionHistoryPage,
    children: [
      { path: '', pathMatch: 'full', canMatch: [toFirstTab], children: [] },
      { path: 'bydate', component: TransactionsByDate },
      { path: 'byduedate', component: TransactionsByDueDate },
      {
        path: 'selectnaction',
        loadComponent: async () => (await import('./select-n-action/select-n-action')).SelectNAction,
      },
      { path: 'search/:transactionId', component: TransactionsOverdue },
      {
        path: 'outsourced-transactions',
        loadChildren: async () =>
          (await import('./outsourced/outsourced-transactions-routes')).OUTSOURCED_TRANSACTIONS_ROUTES,
      },
    ],
  },
];

/**
 * The wrapper adds no path segment. It gives the frame and all its tabs one common set of the
 * shared providers.
 */
export const TRANSACTION_HISTORY_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS], children: TransactionHistoryRoutes },
];
