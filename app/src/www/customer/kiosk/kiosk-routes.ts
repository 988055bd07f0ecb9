/*
 * Maps the kiosk's addresses to its screens, which all appear inside the one Kiosk frame. A second
 * set shows that frame for whatever the address is.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { AddCustomerInfo } from './check-in/add-customer-info';
import { CustomerSearch } from './check-in/customer-search';
import { KioskTransaction } from './collection/kiosk-transaction';
import { TransactionSearch } from './collection/transaction-search';
import { Kiosk } from './frame/kiosk';
import { CustomPage } from './pages/custom-page';
import { KioskMenu } from './pages/kiosk-menu';

/**
 * KioskService navigates by these paths: the menu asks for "customersearch" or
 * "transactionsearch", and a "goto" action for "menu" or "page/" with an id. A path renamed here
 * must be renamed there too.
 */
export const KIOSK_ROUTES: Routes = [
  {
    path: '',
    component: Kiosk,
    providers: SHARED_PROVIDERS,
    children: [
      { path: 'menu', component: KioskMenu },
      { path: 'transactionsearch', component: TransactionSearch },
      { path: 'customersearch', component: CustomerSearch },
      { path: 'transaction', component: KioskTransaction },
      { path: 'customerinfo', component: AddCustomerInfo },
      { path: 'page/:id', component: CustomPage },
    ],
  },
];

/** Its frame alone, in the place of every log-in page. */
export const CLOSED_KIOSK_ROUTES: Routes = [{ path: '**', component: Kiosk, providers: SHARED_PROVIDERS }];
