/*
 * Hands finished orders over at the kiosk, and checks which orders it shows, to whom and when.
 * Orders are added directly to the backend and then found by number, with a phone number or an
 * emailed code as proof. Showing a ready and paid order also marks it as collected, so the tests
 * read the collection notes or the status afterwards. They also cover payment by QR code, orders
 * that belong to the staff, and an answer that comes after the customer has left.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { readFileSync } from 'node:fs';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import { PayLink } from '../../pages/pay-link';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { expectAccessible } from '../../screen-checks';
import { addOrder, takeOnlinePaymentsBy } from '../pay-links/fixtures';
import { ALICE_PHONE, changeSettings, expect, sentCode, templateId, test } from './fixtures';

/** With the decoder's own file, which it would otherwise fetch from the internet. */
async function decode(picture: Buffer): Promise<string> {
  const wasm = readFileSync(new URL(import.meta.resolve('zxing-wasm/reader/zxing_reader.wasm')));
  // Has to run before the first decoding, which is when the module gets loaded.
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } });
  // A picture without a readable code gives an empty text, so that the caller's poll tries again.
  return (await readBarcodes(picture)).at(0)?.text ?? '';
}

/**
 * Gathers the notes of all lines of the first sale, one for each collection: two collected
 * garments give two notes, and an order still in the shop gives an empty list. At least one sale
 * must exist.
 */
async function collectionNotes(backend: TestCompany): Promise<string[]> {
  const [sale] = await backend.sales<{ TransactionDetails: { Collections: { Notes: string }[] }[] }>();
  return sale.TransactionDetails.flatMap(({ Collections }) => Collections.map(({ Notes }) => Notes));
}

test('a finished order is paid through its QR code, and then collected @main', async ({
  page,
  browser,
  baseURL,
  backend,
  kiosk,
  startKiosk,
}) => {
  await takeOnlinePaymentsBy(backend, 'Pay online');
  const { TransactionId } = await addOrder(backend, { state: 'ready', payOnCollection: true });
  await page.setViewportSize({ width: 375, height: 740 });
  await startKiosk();

  // The last digit is wrong. The backspace and 6 typed below turn 0491570007 into 0491570006.
  await kiosk.findOrder('1', '0491570007');
  await expect(kiosk.messages).toHaveText('Phone does not match the our records');
  // Until the phone number fits, neither the name nor the amount may appear.
  await expect(page.locator('kiosk')).not.toContainText(/Alice|13\.00/);
  await kiosk.type('Phone', '\b6');
  await kiosk.press('Search');
  await expect(kiosk.heading('Great news! Your order is ready for collection!')).toBeVisible();
  await expect(page.getByText('pay the balance of $13.00')).toBeVisible();
  await expectAccessible(page);
  const address = `${baseURL}/transaction/pay/${TransactionId}`;
  // The picture is read as a phone would read it, and again until the code is drawn.
  await expect.poll(async () => decode(await page.getByRole('img', { name: 'QR code' }).screenshot())).toBe(address);

  // Pressed before anything is paid: the kiosk must ask the backend and not take the customer's
  // word.
  await kiosk.press('Payment completed');
  // On this small screen the whole message has to be in view without scrolling.
  await expect(page.getByText('We have not received your payment yet.')).toBeInViewport({ ratio: 1 });
  expect(await collectionNotes(backend)).toEqual([]);

  // A page from the browser itself has its own context, so the phone shares no session with the
  // kiosk.
  const phone = new PayLink(await browser.newPage());
  await phone.page.goto(address);
  await phone.card.payWith('4242 4242 4242 4242');
  // The kiosk is asked again only once the payment has reached the sale.
  await expect.poll(() => backend.sales()).toMatchObject([{ Calc_TotalDue: 0 }]);
  await phone.page.close();

  await kiosk.press('Payment completed');
  await expect.poll(() => collectionNotes(backend)).toEqual(Array(2).fill('Collected on Self Serve Kiosk'));
  await kiosk.press('Done');
  await kiosk.findOrder('1', ALICE_PHONE);
  await expect(kiosk.heading('Order collected')).toBeVisible();
  await expect(page.getByText('This order has been marked collected on')).toBeVisible();
});

test('an order is shown only after its verification, and never without a customer or a price, once voided or at another store', async ({
  page,
  backend,
  kiosk,
  shell,
  startKiosk,
}) => {
  // The loop below finds the orders by number, so the sequence matters: 1 in progress, 2 without a
  // customer, 3 voided, 4 at another store, 5 without a price.
  await addOrder(backend, { state: 'inProgress' });
  await addOrder(backend, { customer: undefined });
  await addOrder(backend, { state: 'voided' });
  const { TransactionId } = await addOrder(backend, { state: 'ready' });
  await backend.patch('Transactions', TransactionId, { OutsourcedStoreId: crypto.randomUUID() });
  // Changed only now, so that just the fifth order is added at a price of zero.
  await backend.patch('Items', 'Shirt', { RetailPrice: 0 });
  await addOrder(backend, { state: 'ready' });
  const emailVerificationTemplateId = await templateId(backend, 'Email', 'Verification code');
  // Without the match by phone, the order number alone leads on to the emailed code.
  await changeSettings(backend, { collectionSettings: { matchByPhone: false, emailVerificationTemplateId } });
  await startKiosk();
  const search = async (keys: string) => {
    await kiosk.type('Enter order number', keys);
    await kiosk.press('Search');
  };
  // Goes straight to the order's page. With no order in hand the kiosk must return to the menu.
  const expectNothingInHand = async () => {
    await shell.goTo('tools/kiosk/transaction');
    await expect(page).toHaveURL('/app/tools/kiosk/menu');
  };

  await kiosk.press('Collection');
  // Each backspace removes the digit before, so the field goes 2, 9, 3, 9 and so on. The unknown
  // order 9 in between changes the message; otherwise the same text would still stand from the
  // last search and prove nothing about the next.
  for (const [keys, message] of [
    ['', 'Please enter the order number'],
    ['2', 'Please see our staff about this order.'],
    ['\b9', 'Order number not found. Please try again.'],
    ['\b3', 'Please see our staff about this order.'],
    ['\b9', 'Order number not found. Please try again.'],
    ['\b4', 'Please see our staff about this order.'],
    ['\b9', 'Order number not found. Please try again.'],
    ['\b5', 'Please see our staff about this order.'],
  ]) {
    await search(keys);
    await expect(kiosk.messages).toHaveText(message);
  }
  await search('\b1');
  await kiosk.type('Code', await sentCode(backend, 'emails'));
  await kiosk.press('Verify');
  await expect(kiosk.heading('Your order is not yet ready. Please check later.')).toBeVisible();
  await kiosk.goHome();
  await expectNothingInHand();

  await kiosk.press('Collection');
  // The order is found again but the code is still open, so it must not count as in hand yet.
  await search('1');
  await expect(kiosk.heading('Verify your email')).toBeVisible();
  await expectNothingInHand();
});

test('what is left of an order after an exchange is collected at the kiosk', async ({
  page,
  backend,
  kiosk,
  signIn,
  shell,
  till,
}) => {
  // One of the two garments goes back in the exchange, so a single collection note is expected at
  // the end.
  await addOrder(backend, { state: 'ready', lines: [{ item: 'Trousers' }, { item: 'Shirt' }] });
  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice Morgan');
  await dialog.choose('Refund / Return');
  await page.getByRole('button', { name: 'Delete Shirt' }).click();
  await till.grid.showLayout('Shop');
  await till.grid.pick('Garment bag');
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();
  // The staff member is already signed in, so the kiosk is opened from within the app.
  await shell.goTo('tools/kiosk');
  await kiosk.start();
  await kiosk.findOrder('1', ALICE_PHONE);
  await expect(kiosk.heading('All done')).toBeVisible();
  await expect.poll(() => collectionNotes(backend)).toEqual(['Collected on Self Serve Kiosk']);
});

test('an order whose hand-over is not tracked is handed over, once', async ({ backend, kiosk, startKiosk }) => {
  // Without tracking, the hand-over is looked for in the sale's statuses and not in the collection
  // notes.
  await backend.patch('Items', 'Tie', { CollectionTracking: false });
  await addOrder(backend, { state: 'ready', lines: [{ item: 'Tie' }] });
  await startKiosk();
  await kiosk.findOrder('1', ALICE_PHONE);
  await expect(kiosk.heading('All done')).toBeVisible();
  const collected = { Status: TransactionStatusCode.COLLECTEDBYCUSTOMER };
  await expect
    .poll(() => backend.sales())
    .toMatchObject([{ TransactionStatuses: expect.arrayContaining([expect.objectContaining(collected)]) }]);
  await kiosk.press('Done');
  // A second search finds the order already collected and does not offer it again.
  await kiosk.findOrder('1', ALICE_PHONE);
  await expect(kiosk.heading('Order collected')).toBeVisible();
});

test('an order that is found after its customer has left is not shown to the next', async ({
  page,
  backend,
  kiosk,
  startKiosk,
}) => {
  await addOrder(backend, { state: 'ready' });
  await startKiosk();
  // Held before the search, so that the answer is still out when the customer goes home.
  await backend.hold({ path: 'Transactions/GetByTransactionNumber' });
  await kiosk.findOrder('1', ALICE_PHONE);
  await kiosk.goHome();
  // Listens before the release, or the answer could slip by unseen.
  const answered = page.waitForResponse((reply) => !!reply.request().postData()?.includes('GetByTransactionNumber'));
  await backend.release();
  await answered;
  // The next customer uses the kiosk after the late answer has come. The phone field must be
  // there, and the order must not have been marked as collected.
  await kiosk.press('Check-In');
  await kiosk.type('Phone', '1');
  expect(await collectionNotes(backend)).toEqual([]);
});
