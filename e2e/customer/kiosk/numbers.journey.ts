/*
 * Checks that a customer is found by phone number however it was written, at the till's cart
 * search and in the kiosk. The tests are made in loops: with contacts cached on the device or
 * searched on the back-end, and with the stored and the typed form changing places. A further test
 * brings the customer in through the import wizard, from a spreadsheet that has lost the number's
 * first 0.
 */
import writeXlsxFile from 'write-excel-file/node';
import { ImportWizard } from '../../pages/import-wizard';
import { addOrder } from '../pay-links/fixtures';
import { expect, test } from './fixtures';

/**
 * One Australian mobile number in its national and its international form: +61 stands in place of
 * the first 0.
 */
const WAYS = ['0400 777 888', '+61 400 777 888'];

for (const cacheContacts of [true, false]) {
  test.describe(() => {
    test.use({ company: { kiosk: true, cacheContacts } });

    // The pair is read as typed and stored, so the reversed copy tests the other direction. A
    // plain reverse() would turn WAYS itself round and make both entries the same array.
    for (const [typed, stored] of [WAYS, WAYS.toReversed()]) {
      test(`who is stored as ${stored} is found by ${typed}, ${cacheContacts ? 'on the device' : 'on the back-end'}`, async ({
        page,
        backend,
        kiosk,
        shell,
        signIn,
        till,
      }) => {
        // The mobile comes second, so a search that looks at the first number alone would miss it.
        const phones = [
          { Name: 'Home', Number: '(02) 9555 0101' },
          { Name: 'Mobile', Number: stored },
        ];
        await backend.patch('Contacts', 'Alice Morgan', { Phones: JSON.stringify(phones) });
        await addOrder(backend, { state: 'ready' });
        await signIn();
        // Part of a number must be enough: '0400 777 888' is first searched as '0400 777 '.
        await till.cart.search(typed.slice(0, -3));
        await expect(page.getByRole('option', { name: 'Alice Morgan' })).toBeVisible();
        await till.cart.search(typed);
        await page.getByRole('option', { name: 'Alice Morgan' }).click();
        await expect(till.cart.customer).toContainText('Alice Morgan');

        await shell.visit('tools/kiosk');
        await kiosk.start();
        // The kiosk gets bare digits, so '+61 400 777 888' is keyed as 61400777888, without the
        // plus sign.
        const keyed = typed.replace(/[+ ]/g, '');
        await kiosk.findCustomer(keyed);
        await expect(kiosk.box('Full name')).toHaveText('Alice Morgan');
        await kiosk.goHome();
        await kiosk.findOrder('1', keyed);
        await expect(page).toHaveURL(/kiosk\/(transaction$|page\/)/);
      });
    }

    test(`customers from an Excel list are found, ${cacheContacts ? 'on the device' : 'on the back-end'}`, async ({
      page,
      backend,
      kiosk,
      shell,
      signIn,
      till,
    }) => {
      // A spreadsheet takes the number for an amount, and drops its first 0.
      const rows = [
        ['First name', 'Last name', 'Mobile', 'Email'],
        ['Excel', 'Ella', 400777888, 'office@ella.example, ella@home.example'],
      ];
      await signIn({ at: 'settings/imports/customers' });
      const wizard = new ImportWizard(page);
      await wizard.upload('customers.xlsx', await writeXlsxFile(rows).toBuffer());
      await wizard.button('Continue').click();
      await wizard.button('Import 1').click();
      await expect(page.getByText('1 customers imported successfully.')).toBeVisible();
      expect(await backend.record('Contacts', 'Excel Ella')).toMatchObject({
        Phones: expect.stringContaining('"400777888"'),
      });

      await shell.visit('transact/cart');
      // The stored number is 400777888, which neither typed form equals. 'Ella@home' belongs to
      // the second of the two addresses in the Email cell, so that one must be searchable too.
      for (const typed of ['0400 777 888', '+61 400 777 888', 'Ella@home']) {
        await till.cart.search(typed);
        await expect(page.getByRole('option', { name: 'Excel Ella' })).toBeVisible();
      }
      await page.getByRole('option', { name: 'Excel Ella' }).click();
      await expect(till.cart.customer).toContainText('Excel Ella');

      await shell.visit('tools/kiosk');
      await kiosk.start();
      // The same gap at the kiosk: ten digits are keyed, and nine are stored.
      await kiosk.findCustomer('0400777888');
      await expect(kiosk.box('Full name')).toHaveText('Excel Ella');
    });
  });
}
