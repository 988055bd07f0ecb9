/*
 * Maps the empty path to the Stripe connection page.
 */
import type { Routes } from '@angular/router';
import { StripeConnection } from './stripe-connection';

export const STRIPE_CONNECTION_ROUTES: Routes = [{ path: '', component: StripeConnection }];
