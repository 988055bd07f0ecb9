/*
 * Extends the shared test for the reseller journeys with a company of two stores that has a
 * reseller, and hands them the portal's page object and the reseller's account.
 */
import type { ResellerDescription } from '@backend/testing/controls-types';
import { test as base } from '../../fixtures';
import { ResellerPortal } from '../../pages/reseller-portal';

export const [HARBOUR, STITCH] = ['Harbour Cleaners & Tailors', 'Stitch in Time'];

export const test = base.extend<{ portal: ResellerPortal; reseller: ResellerDescription }>({
  company: { stores: 2, reseller: true },
  portal: ({ page }, use) => use(new ResellerPortal(page)),
  // The cast holds only while the company option asks for a reseller.
  reseller: ({ backend }, use) => use(backend.reseller as ResellerDescription),
});
