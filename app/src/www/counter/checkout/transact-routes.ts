import { type EnvironmentProviders, provideEnvironmentInitializer, type Provider } from '@angular/core';
import type { Routes } from '@angular/router';
import { TransactionStepOne } from '@www/counter/sale/cart/transaction-step-one';
import { TransactComponent } from '@www/counter/sale/frame/transact-component';
import { TransactService } from '@www/counter/sale/transact-service';
import { fetchCheckoutAhead, loadPayPage, loadSummaryPage } from './fetch-checkout-ahead';

/** One instance serves the cart, pay and summary pages, and outlives a visit. */
const TRANSACT_PROVIDERS: (Provider | EnvironmentProviders)[] = [
  TransactService,
  provideEnvironmentInitializer(fetchCheckoutAhead),
];

/** The shell's guards judge every move between these pages. */
const TransactRoutes: Routes = [
  {
    path: '',
    component: TransactComponent,
    children: [
      { path: '', redirectTo: 'cart', pathMatch: 'prefix' },
      { path: 'cart', component: TransactionStepOne },
      { path: 'pay', loadComponent: loadPayPage },
      { path: 'summary', loadComponent: loadSummaryPage },
    ],
  },
];

export const TRANSACT_ROUTES: Routes = [{ path: '', providers: TRANSACT_PROVIDERS, children: TransactRoutes }];
