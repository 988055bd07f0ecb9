import { addOrder } from '../pay-links/fixtures';
import { expect, test } from './fixtures';

const WAYS = ['0400 777 888', '+61 400 777 888'];

for (const cacheContacts of [true, false]) {
  test.describe(() => {
    test.use({ company: { kiosk: true, cacheContacts } });

    for (const [typed, stored] of [WAYS, WAYS.toReversed()]) {
      test(`who is stored as ${stored} is found by ${typed}, ${cacheContacts ? 'on the device' : 'on the back-end'}`, async ({
        page,
        backend,
        kiosk,
        shell,
        signIn,
        till,
      }) => {
        await backend.patch('Contacts', 'Alice Morgan', {
          Phones: JSON.stringify([{ Name: 'Mobile', Number: stored }]),
        });
        await addOrder(backend, { state: 'ready' });
        await signIn();
        await till.cart.search(typed.slice(0, -3));
        await expect(page.getByRole('option', { name: 'Alice Morgan' })).toBeVisible();
        await till.cart.search(typed);
        await page.getByRole('option', { name: 'Alice Morgan' }).click();
        await expect(till.cart.customer).toContainText('Alice Morgan');

        await shell.visit('tools/kiosk');
        await kiosk.start();
        const keyed = typed.replace(/[+ ]/g, '');
        await kiosk.findCustomer(keyed);
        await expect(kiosk.box('Full name')).toHaveText('Alice Morgan');
        await kiosk.goHome();
        await kiosk.findOrder('1', keyed);
        await expect(page).toHaveURL(/kiosk\/(transaction$|page\/)/);
      });
    }
  });
}
