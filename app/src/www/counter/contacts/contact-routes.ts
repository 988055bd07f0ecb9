/*
 * Defines the routes of the contact area: ContactPage on the empty path, with child paths that
 * each name a component. An outer route wraps them to supply the shared providers.
 */
import type { Routes } from '@angular/router';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { ContactPage } from './page/contact-page';
import { ContactSubscriptions } from './subscribers/contact-subscriptions';
import { ContactGroupTransactions, ContactReferredTransactions } from './transactions/related-transactions';
import { ContactTransactions } from './transactions/contact-transactions';

// The page has no outlet: a child path opens it on its first tab.
const ContactRoutes: Routes = [
  {
    path: '',
    component: ContactPage,
    children: [
      { path: 'transactions', component: ContactTransactions },
      { path: 'subscriptions', component: ContactSubscriptions },
      { path: 'referredtransactions', component: ContactReferredTransactions },
      { path: 'grouptransactions', component: ContactGroupTransactions },
    ],
  },
];

/**
 * This wrapper has an empty path and no component, so it adds nothing to the address. Its
 * providers give the route an injector of its own, which the page and the child routes then use.
 */
export const CONTACT_ROUTES: Routes = [{ path: '', providers: SHARED_PROVIDERS, children: ContactRoutes }];
