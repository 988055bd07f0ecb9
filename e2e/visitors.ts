/*
 * Opens the pages of one kind of visitor in turn and hands each address to the caller's `look`
 * once the page is there. `walkAs` first has `addressesFor` create an invoice and text messages
 * through the back-end and put their ids into the route patterns. It then logs the visitor in
 * through the interface, and only after that goes from page to page.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { CompanyOptions } from '@backend/testing/controls-types';
import { expect, type Page } from '@playwright/test';
import { customerLogIn } from './customer/customer-app/fixtures';
import { CustomerApp } from './pages/customer-app';
import { ResellerPortal } from './pages/reseller-portal';
import { StartPage } from './pages/start-page';
import { type Visitor, VISITOR_ROUTES } from './visitor-routes';

/** A company with something behind every visitor's page. */
export const VISITED_COMPANY: CompanyOptions = { cardMethods: true, customerApp: true, reseller: true, author: true };

export interface VisitorsOrder {
  TransactionId: string;
  CustomerId: string;
}

/** With real ids for the order, its bulk invoice, a text message about it, and the customer's answer to another. */
async function addressesFor(
  visitor: Visitor,
  backend: TestCompany,
  { TransactionId, CustomerId: ContactId }: VisitorsOrder,
): Promise<string[]> {
  const { InvoiceId } = await backend.call<{ InvoiceId: string }>('POST', 'Invoices', {
    ContactId,
    TransactionIds: JSON.stringify([TransactionId]),
  });
  const text = { TransactionId, Recipient: '+61-491570006', Copy: '{ReplyLink}' };
  // Reads the newest text at the moment of the call and keeps what follows the last slash of the
  // link in it, so "…/r/abc" gives "abc". Each call must therefore come before the next text is
  // sent.
  const tokenOf = async (field: string) =>
    String((await backend.outbox()).texts.at(-1)?.[field])
      .split('/')
      .pop();
  await backend.call('POST', 'queuedtextmessages', text);
  await backend.call('POST', `TextReplies/reply/${await tokenOf('Copy')}`, { Message: 'On my way' });

  const values: Partial<Record<string, string>> = {
    storeId: backend.storeId,
    customerId: ContactId,
    transactionId: TransactionId,
    invoiceId: InvoiceId,
    email: 'ann@example.com',
    permalink: 'faq',
    feedbacktype: 'Like',
    '/sr/:token': await tokenOf('StoreReplyLink'),
  };
  // Word for word the same, it would be taken for a repeat.
  await backend.call('POST', 'queuedtextmessages', { ...text, Copy: 'Your order is ready: {ReplyLink}' });
  values['/r/:token'] = await tokenOf('Copy');
  // The whole route is looked up before the parameter's name, because `/r/:token` and `/sr/:token`
  // share a name but need different tokens.
  return VISITOR_ROUTES[visitor].map((route) =>
    route.replaceAll(/:(\w+)/g, (_, name: string) => values[route] ?? values[name] ?? 'unknown'),
  );
}

const LOG_INS: Record<Visitor, (page: Page, backend: TestCompany) => Promise<unknown>> = {
  anybody: () => Promise.resolve(),
  customer: async (page, backend) => {
    await page.goto(`/customerapp/login/${backend.storeId}`);
    await new CustomerApp(page).logIn(customerLogIn(backend), backend.password);
    // Without this wait, the first `goto` of the walk could cut the log-in short.
    await page.locator('customercustomer').waitFor();
  },
  reseller: (page, backend) => new ResellerPortal(page).logIn(backend.reseller?.userName ?? '', backend.password),
  author: async (page, backend) => {
    await page.goto('/app/start');
    await new StartPage(page).logIn(backend);
    await page.locator('pin-entry').waitFor();
  },
};

/** Opens the visitor's pages one after the other, with those of Alice Morgan's order among them. */
export async function walkAs(
  visitor: Visitor,
  { page, backend, order }: { page: Page; backend: TestCompany; order: VisitorsOrder },
  look: (address: string) => Promise<unknown>,
): Promise<void> {
  const addresses = await addressesFor(visitor, backend, order);
  await LOG_INS[visitor](page, backend);
  for (const address of addresses) {
    await page.goto(address);
    // Angular places a routed component right after its `router-outlet`. The first check waits for
    // one such component, and the next wants no outlet left without one, nested outlets included.
    await expect(page.locator('router-outlet + *').first(), address).toBeAttached();
    await expect(page.locator('router-outlet:not(:has(+ *))'), `${address} lacks a part`).toHaveCount(0);
    await look(address);
  }
}
