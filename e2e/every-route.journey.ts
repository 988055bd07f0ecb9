import { ringUp } from './counter/checkout/sales';
import { expect, test } from './fixtures';
import { expectPresentable } from './screen-checks';
import { INNER_ROUTES, LISTED_PAGES } from './staff-routes';

const PUBLIC_ROUTES = [
  '/app/start',
  '/app/start/customer',
  '/app/start/storeowner/ann@example.com',
  '/app/login',
  '/transaction/unknown',
  '/invoice/pay/unknown',
  '/customerapp/signup/unknown',
  '/r/unknown',
  '/sr/unknown',
  '/url/unknown',
  '/signup',
  '/lostpassword',
  '/lostpassword/resetpassword/unknown/unknown',
  '/resellerapp/create',
  '/help/faq',
  '/help/training-videos',
  '/help/create-support-ticket',
  '/help/send-feedback/Like',
  '/lazy',
  '/homÍe',
  '/nowhere',
];
const STAFF_ROUTES = [...LISTED_PAGES.map(({ route }) => route), ...INNER_ROUTES];

function areaOf(route: string): string {
  if (route.startsWith('settings/itemsettings')) return 'catalogue';
  if (route.startsWith('account')) return 'account';
  if (route.includes('templates')) return 'templates';
  return route.startsWith('settings') ? 'settings' : 'counter';
}

test.use({ company: { stores: 2, orders: 40, cardMethods: true } });
test.describe.configure({ timeout: 600_000 });

for (const area of new Set(STAFF_ROUTES.map(areaOf))) {
  test(`every route of the ${area} is presentable`, async ({ page, backend, signIn, shell }) => {
    await backend.addOrder({ customer: 'Alice Morgan', lines: [{ item: 'Shirt' }], state: 'ready' });
    await signIn();
    for (const route of STAFF_ROUTES.filter((route) => areaOf(route) === area)) {
      await shell.visit(route);
      await expect.soft(page.locator('not-found'), route).toBeHidden();
      await expectPresentable(page, route);
    }
  });
}

test('so are the public pages, the way in and the pages of a sale', async ({ page, backend, signIn, pinPad, till }) => {
  for (const route of PUBLIC_ROUTES) {
    await page.goto(route);
    await page.getByRole('heading').or(page.getByRole('status')).or(page.getByRole('alert')).first().waitFor();
    await expectPresentable(page, route);
  }

  await signIn({ at: 'pin' });
  await expect(pinPad.root).toBeVisible();
  await expectPresentable(page, 'pin');
  await pinPad.enter(backend.users.owner.pin);

  await ringUp(till, 'Shop', ['Lint roller'], 'Ben Carter');
  await expectPresentable(page, 'transact/pay');
  await till.pay.cash();
  await expect(till.summary.title).toBeVisible();
  await expectPresentable(page, 'transact/summary');
});
