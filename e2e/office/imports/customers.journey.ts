/*
 * Imports customers from a file and from a previous service, and checks what happens when that
 * goes wrong halfway. Customers go out in batches of up to 250, and the tests hold, fail, cut or
 * drop calls to see that progress is reported correctly and that a second try does not store
 * people again. Results are read from page messages, recorded calls and contact records.
 */
import { PREVIOUS_SERVICE } from '@backend/demo/previous-customers';
import { ringUp } from '../../counter/checkout/sales';
import { expect } from '../../fixtures';
import { buttonIn, test } from './fixtures';

const PAGE = 'settings/imports/customers';
const HEADER = 'First name,Last name,Email,Mobile,Starch,Points,Store credit,Customer since';
/**
 * The amount is quoted because it has a comma of its own, and 25 cannot be a month, so the order
 * of the date is certain.
 */
const ROWS = Array.from(
  { length: 600 },
  (_, n) => `Guest,No${n},g${n}@mail.example,0400${100_000 + n},Light,12.5,"$1,020.50",25/03/2021`,
);
/**
 * The last two rows must not be imported. G1 repeats g1 from row 2 in another case, and 31/31/2021
 * is no date, which leaves 600 of 602.
 */
const FILE = [HEADER, ...ROWS, 'Echo,Twin,G1@mail.example,,,,,', 'Late,Comer,,,,,,31/31/2021'].join('\n');

test('600 customers go in three batches, and one pays with her credit offline', async ({
  page,
  backend,
  signIn,
  shell,
  wizard,
  till,
}) => {
  test.slow();
  await signIn({ at: PAGE });
  await wizard.upload('customers.csv', FILE);
  await expect(page.getByRole('combobox', { name: "What's the date format" })).toHaveText('DD/MM/YYYY');
  await expect(page.getByText('all 300 dates in the file match.')).toBeVisible();
  await wizard.button('Continue').click();
  await wizard.button('Last page').click();
  await expect(wizard.remark('Repeated in this import file (same email as row 2).')).toBeVisible();
  await expect(wizard.rows.first().getByRole('checkbox')).not.toBeChecked();
  await expect(wizard.remark("Customer since '31/31/2021' is not a DD/MM/YYYY date")).toBeVisible();
  await expect(wizard.rows.last().getByRole('checkbox')).toBeDisabled();

  await backend.dropReply({ path: 'Contacts/Import', times: 1 });
  await wizard.button('Import 600').click();
  await expect(page.getByText('600 customers imported successfully.')).toBeVisible({ timeout: 60_000 });
  // Calls that did not end in an answer are left out, so a batch that had to be repeated is
  // counted once: 250 + 250 + 100 = 600.
  const answered = (await backend.calls('Contacts/Import')).filter(({ outcome }) => outcome === 200);
  expect(answered.map(({ body }) => (body as unknown[]).length)).toEqual([250, 250, 100]);
  // Points are rounded from 12.5 to 13, and Starch, a column without a field of its own, goes to
  // ExtraData. The date may read as the 24th, since midnight on the 25th in a zone ahead of UTC is
  // still the 24th in UTC.
  expect(await backend.record('Contacts', 'Guest No7')).toMatchObject({
    TotalPoints: 13,
    InStoreCredits: 1020.5,
    ExtraData: '[{"Key":"Starch","Value":"Light"}]',
    InsertDateTime: expect.stringMatching(/^2021-03-2[45]/),
  });

  await shell.goTo('transact/cart');
  // The till has to be loaded before the connection goes, as the customer is then looked up while
  // the back-end is down.
  await till.grid.tile('Shirt').waitFor();
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await till.cart.chooseCustomer('Guest No599');
  await backend.comeBack();
  await expect(shell.offlineBanner).toBeHidden();
  await ringUp(till, 'Shop', ['Lint roller']);
  await till.pay.by('Store credit');
  await expect(till.summary.title).toBeVisible();
  expect(await backend.record('Contacts', 'Guest No599')).toMatchObject({ InStoreCredits: 1015 });
});

test('a refused batch stops the import, and says how far it came', async ({ page, backend, signIn, shell, wizard }) => {
  await signIn({ at: PAGE });
  await wizard.upload('customers.csv', FILE);
  await wizard.button('Continue').click();
  await backend.hold({ path: 'Contacts/Import', times: 1 });
  await wizard.button('Import 600').click();
  // The failure is set up only once batch 1 is held, so it strikes batch 2. After release() batch
  // 1 goes through, hence 250 in the message and two calls in total.
  await expect.poll(() => backend.calls('Contacts/Import')).toMatchObject([{ outcome: 'held' }]);
  await backend.fail({ path: 'Contacts/Import', status: 200, body: { Error: 'No' } });
  await backend.release();
  await expect(
    shell.toast('Import stopped: batch 2 failed. 250 of 600 imported - import the rest again.'),
  ).toBeVisible();
  await expect(page.getByText('Error importing the file.')).toBeVisible();
  expect(await backend.calls('Contacts/Import')).toHaveLength(2);
});

test('an import that the line cuts off does not blame the file', async ({ page, backend, signIn, wizard }) => {
  await signIn({ at: PAGE });
  await wizard.upload('customers.csv', [HEADER, ...ROWS.slice(0, 2)].join('\n'));
  await wizard.button('Continue').click();
  await backend.cut({ path: 'Contacts/Import' });
  await wizard.button('Import 2').click();
  await expect(page.getByText('Nothing is wrong with your file')).toBeVisible({ timeout: 30_000 });
});

test('the previous service wants the right pin, and a failed upload goes on where it stopped', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  test.slow();
  const Customers = [
    { Name: null },
    ...Array.from({ length: 260 }, (_, n) => ({ Name: `Old No${n}`, StoreCredit: 5 })),
  ];
  await backend.patch('Stores', backend.storeId, { DebugMode: true });
  await signIn({ at: 'settings/imports/customersfromvendaro' });
  const submit = async (pin: string) => {
    await page.getByLabel('API key').fill(PREVIOUS_SERVICE.apiKey);
    await page.getByLabel('Pin', { exact: true }).fill(pin);
    await buttonIn(page, 'Import from Vendaro').click();
  };
  // The first submit has to use up the cuts, because the second one, with the same pin, is
  // expected to get a real answer from the service.
  await backend.cut({ path: 'Vendaro', times: 11 });
  await submit('0000');
  await expect(shell.toast('The service could not be reached.')).toBeVisible({ timeout: 15_000 });
  await submit('0000');
  await expect(shell.toast('The API key or the pin is not correct.')).toBeVisible();
  await submit(PREVIOUS_SERVICE.pin);
  await expect(shell.toast('All customers imported')).toBeVisible();
  expect(await backend.record('Contacts', 'Edith Crane')).toMatchObject({ InStoreCredits: 12.5 });

  // The record without a name is an error, which mails the log.
  await backend.patch('PreviousAccounts', 'Previous service', { Customers });
  await backend.hold({ path: 'Contacts/Import', times: 1 });
  await submit(PREVIOUS_SERVICE.pin);
  await expect.poll(async () => (await backend.calls('Contacts/Import')).at(-1)?.outcome).toBe('held');
  await backend.fail({ path: 'Contacts/Import', times: 1 });
  await backend.release();
  await expect(shell.toast('batch 2 failed. 250 of 260 customers were imported')).toBeVisible();
  await signIn({ at: 'settings/imports/customersfromvendaro' });
  await submit(PREVIOUS_SERVICE.pin);
  await expect(shell.toast('260 customers imported. 1 could not be read and was left out.')).toBeVisible();
  // The 250 customers stored by the failed run must be recognised; stored again, they would make
  // it 510.
  expect((await backend.records('Contacts')).filter(({ FirstName }) => FirstName === 'Old')).toHaveLength(260);

  const log = JSON.stringify((await backend.outbox()).emails.map(({ Copy }) => Copy));
  // Proves that the mailed log contains the import calls, so the search for the key and the pin
  // has something to look through.
  expect(log).toContain('Contacts/Import');
  // The pin counts when it stands by itself. Digits that belong to a longer number, a time or an
  // id are passed over, so they do not fail the test by chance.
  expect(log).not.toMatch(
    new RegExp(`${PREVIOUS_SERVICE.apiKey}|apiKey|(?<![\\w.:-])${PREVIOUS_SERVICE.pin}(?![\\w-])`),
  );
});

test.describe('where no customers are kept on the device', () => {
  test.use({ company: { cacheContacts: false } });

  test('a file that stopped halfway and comes again stores nobody, and no credit, twice', async ({
    page,
    backend,
    signIn,
    shell,
    wizard,
  }) => {
    // The rows are identical and have no email or phone to tell them apart, yet they count as 251
    // customers. One more than 250 makes a second batch.
    const file = ['First name,Credits', ...Array<string>(251).fill('Zed,5')].join('\n');
    const preview = async () => {
      await wizard.upload('customers.csv', file);
      await wizard.button('Continue').click();
    };
    let batches = 0;
    await signIn({ at: PAGE });
    // The counter goes up on import calls alone and is not reset. So the second batch is refused
    // before it reaches the back-end, while the calls of the repeated import, from the third on,
    // go through.
    await page.route('**/proxy/route', (route) =>
      route.request().postData()?.includes('Contacts/Import') && ++batches === 2
        ? route.fulfill({ json: { Error: 'No' } })
        : route.continue(),
    );
    await preview();
    await wizard.button('Import 251').click();
    await expect(shell.toast('250 of 251 imported')).toBeVisible();

    await signIn({ at: PAGE });
    await preview();
    await wizard.button('Import 251').click();
    await expect(shell.toast('251 customers imported')).toBeVisible();
    expect((await backend.records('Contacts')).filter(({ FirstName }) => FirstName === 'Zed')).toHaveLength(251);

    await signIn({ at: PAGE });
    await preview();
    await expect(wizard.remark('Imported with your last file.').first()).toBeVisible();
    await expect(wizard.button('Import 0')).toBeDisabled();
  });
});
