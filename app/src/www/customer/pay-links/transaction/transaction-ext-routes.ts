/*
 * Binds the linked document to a transaction for the whole area, so that its pages share one
 * document and one listener. `receipt` has to stand before `:transactionId`: routes match in
 * order, and it would be taken for an id.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { LinkedDocument } from '../linked-document';
import { TransactionExt, TransactionPayment, TransactionPublicPage, TransactionReceipt } from './transaction-pages';
import { TransactionExtService, LinkedTransaction } from './linked-transaction';

export const TRANSACTION_EXT_ROUTES: Routes = [
  {
    path: '',
    component: TransactionExt,
    providers: [SHARED_PROVIDERS, TransactionExtService, { provide: LinkedDocument, useClass: LinkedTransaction }],
    children: [
      { path: 'receipt', component: TransactionReceipt },
      { path: ':transactionId', component: TransactionPublicPage },
      { path: 'pay/:transactionId', component: TransactionPayment },
    ],
  },
];
