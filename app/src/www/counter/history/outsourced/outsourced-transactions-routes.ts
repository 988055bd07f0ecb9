/*
 * Shows the outsourcing page at the path where these routes are mounted.
 */
import type { Routes } from '@angular/router';
import { OutsourcingTransactions } from './outsourcing-transactions';

export const OUTSOURCED_TRANSACTIONS_ROUTES: Routes = [{ path: '', component: OutsourcingTransactions }];
