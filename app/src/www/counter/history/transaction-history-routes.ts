import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { TransactionHistoryPage } from './pages/transaction-history-page';
import { TransactionsByDate } from './pages/transactions-by-date';
import { TransactionsByDueDate } from './pages/transactions-by-due-date';
import { TransactionsOverdue } from './pages/transactions-overdue';

/** The shell's guards judge every move between these pages. */
const TransactionHistoryRoutes: Routes = [
  {
    path: '',
    component: TransactionHistoryPage,
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'bydate' },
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

export const TRANSACTION_HISTORY_ROUTES: Routes = [
  { path: '', providers: [SHARED_PROVIDERS], children: TransactionHistoryRoutes },
];
