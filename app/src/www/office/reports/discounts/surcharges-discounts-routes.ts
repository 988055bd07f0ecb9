/*
 * Maps the report's own root path to the SurchargesDiscounts page.
 */
import type { Routes } from '@angular/router';
import { SurchargesDiscounts } from './surcharges-discounts';

export const SURCHARGES_DISCOUNTS_REPORT_ROUTES: Routes = [{ path: '', component: SurchargesDiscounts }];
