/*
 * Runs one shared check of presentation over the staff routes, the visitors' pages and the steps
 * from PIN to paid sale. Staff routes are grouped by path into areas, and each area becomes a test
 * that signs in once and walks its routes in turn.
 */
import { ringUp } from './counter/checkout/sales';
import { expect, test } from './fixtures';
import { expectPresentable } from './screen-checks';
import { INNER_ROUTES, LISTED_PAGES } from './staff-routes';
import { type Visitor, VISITOR_ROUTES } from './visitor-routes';
import { VISITED_COMPANY, type VisitorsOrder, walkAs } from './visitors';

const STAFF_ROUTES = [...LISTED_PAGES.map(({ route }) => route), ...INNER_ROUTES];

/**
 * The order decides: "settings/itemsettings/taxes" is catalogue and "settings/printtemplates" is
 * templates, though both start with "settings". What fits no test, such as "contact", is counter.
 */
function areaOf(route: string): string {
  if (route.startsWith('settings/itemsettings')) return 'catalogue';
  if (route.startsWith('account')) return 'account';
  if (route.includes('templates')) return 'templates';
  return route.startsWith('settings') ? 'settings' : 'counter';
}

test.use({ company: { stores: 2, orders: 40, cardMethods: true, kiosk: true } });
test.describe.configure({ timeout: 600_000 });

for (const area of new Set(STAFF_ROUTES.map(areaOf))) {
  test(`every route of the ${area} is presentable`, async ({ page, backend, signIn, shell }) => {
    await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }], state: 'ready' });
    await signIn();
    for (const route of STAFF_ROUTES.filter((route) => areaOf(route) === area)) {
      await shell.visit(route);
      // A soft failure is noted under the route's name and the walk goes on, so one run reports
      // more than the first bad route.
      await expect.soft(page.locator('not-found'), route).toBeHidden();
      await expectPresentable(page, route);
    }
  });
}

test.describe('for visitors', () => {
  test.use({ company: VISITED_COMPANY });

  for (const visitor of Object.keys(VISITOR_ROUTES) as Visitor[]) {
    test(`every page for ${visitor} is presentable`, async ({ page, backend }) => {
      const order = await backend.addOrder<VisitorsOrder>({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }] });
      await walkAs(visitor, { page, backend, order }, (address) => expectPresentable(page, address));
    });
  }
});

test('so are the way in and the pages of a sale', async ({ page, backend, signIn, pinPad, till }) => {
  // Sign-in stops at the PIN pad, which must be checked before the PIN is entered.
  await signIn({ at: 'pin' });
  await expect(pinPad.root).toBeVisible();
  await expectPresentable(page, 'pin');
  await pinPad.enter(backend.users.owner.pin);

  await ringUp(till, 'Shop', ['Lint roller'], 'Ben Carter');
  // Has to come before the payment, which leads on to the summary.
  await expectPresentable(page, 'transact/pay');
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  await expectPresentable(page, 'transact/summary');
});
