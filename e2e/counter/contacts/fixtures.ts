/*
 * Adds a contact page and a contact editor, both bound to the test's own page, to the shared
 * fixtures, and offers a short way to seed shirt orders in the backend.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { test as base } from '../../fixtures';
import { ContactEditor } from '../../pages/contact-editor';
import { ContactPage } from '../../pages/contact-page';

export const test = base.extend<{ contact: ContactPage; editor: ContactEditor }>({
  contact: ({ page }, use) => use(new ContactPage(page)),
  editor: ({ page }, use) => use(new ContactEditor(page)),
});

/** Unpaid, at $6.50 a shirt. */
export function orderShirts(backend: TestCompany, customer: string, quantity = 1) {
  return backend.addOrder({ customer, lines: [{ item: 'Shirt', quantity }] });
}
