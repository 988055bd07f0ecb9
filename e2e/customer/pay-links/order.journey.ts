/*
 * Runs browser journeys over the pages on which a customer views and pays an order, and checks the
 * result on the page and in the backend. A typical test seeds an order, opens its page through
 * `link`, alters the order or the network behind that page, and then compares what the page shows
 * with the charges and calls the backend has recorded. An order from `addOrder` has $13.00 to pay
 * unless options say otherwise, which is where the 13s below come from. Steps that prepare the
 * page, such as a fake clock, a blocked route or a response listener, come before the page is
 * opened.
 */
import { books, ringUp } from '../../counter/checkout/sales';
import type { StoredOrder } from '../../counter/transaction-list/orders';
import { expect } from '../../fixtures';
import { localRows } from '../../local-rows';
import { CardEntry } from '../../pages/card-entry';
import { CloseRegisterPage } from '../../pages/close-register';
import { PayLink } from '../../pages/pay-link';
import { PinPad } from '../../pages/pin-pad';
import { ReportPage } from '../../pages/reports';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { expectCharged } from '../../payments/card-sale';
import { expectPresentable } from '../../screen-checks';
import { addOrder, AMOUNT_CHANGED, changeAtTill, METHODS, payAtTill, takeOnlinePaymentsBy, test } from './fixtures';

// The till stands idle while the customer pays.
test.use({ company: { cardMethods: true, timeOutSecs: 0 } });

test('an order left on account is viewed and paid from its links, and reaches the books @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  visitor,
}) => {
  test.slow();
  const dialog = new TransactionDialog(page);
  // The fixed price gives the sums below: 25 less 10 in cash leaves 15 on account, which the
  // customer then pays online.
  await backend.patch('Items', 'Shirt', { RetailPrice: 25 });
  await signIn();
  await ringUp(till, 'Dry cleaning', ['Shirt'], 'Alice Morgan');
  await till.pay.cash(10);
  await till.pay.onAccount();
  await till.summary.finish();
  await dialog.open('Alice Morgan');
  const addressOf = async (name: string) => (await dialog.root.getByRole('link', { name }).getAttribute('href')) ?? '';
  // Both addresses are read while the dialog is open, because its links are gone once it closes. A
  // link without an address gives an empty string, which the pattern below refuses.
  const [view, pay] = [await addressOf('View online'), await addressOf('Pay online')];
  await dialog.close();

  const link = await visitor();
  const [{ TransactionId, TransactionDateTime }] = await backend.sales<Record<string, string>>();
  expect(view).toMatch(/^\/transaction\/[\w-]{22}$/);
  // The order opens by the 22-character code of its link and also by its transaction id, here in
  // capitals to show that case does not matter.
  for (const address of [view, `/transaction/${TransactionId.toUpperCase()}`]) {
    await link.page.goto(address);
    await expect(link.sheet).toContainText(/Order 1, to pay \$15\.00.*Shirt\s*\$25\.00/s);
    await expect(link.sheet).toContainText(new Date(TransactionDateTime).toLocaleDateString('en-AU'));
  }
  await expectPresentable(link.page, 'order page');

  await link.page.goto(pay);
  await link.card.payWith('4000 0000 0000 0002');
  await expect(link.error).toHaveText('Error: Your card was declined.');
  // The declined card must leave no charge behind, so that the 15 expected further down can only
  // come from the second try.
  await expectCharged(backend, []);
  await expectPresentable(link.page, 'payment page');
  await link.card.fill('4242 4242 4242 4242');
  await link.cardNumber.press('Enter');
  await expect(link.page).toHaveURL('/transaction/receipt');
  await expect(link.sheet).toContainText(/Order 1 is paid.*Still to pay\s*\$0\.00/s);
  await expectCharged(backend, [15]);
  // One sale holds both payments, cash first. The online payment is added to the order and does
  // not book a second sale.
  expect(await books(backend)).toEqual([{ paid: [10, 15], statuses: ['COLLECTEDBYSTORE', 'ONACCOUNT', 'PAID'] }]);

  await page.locator('refresh-button').getByRole('button').click();
  await expect(page.locator('transaction-row')).not.toContainText('$15.00');
  await dialog.open('Alice Morgan');
  await expect(dialog.totals).toContainText('Paid to: Vendaro - Online');
  await dialog.close();
  await shell.open('Reports');
  await page.getByRole('link', { name: 'Payments report' }).click();
  // 10 in cash and 15 online. The register row below holds the online 15 alone.
  await expect(new ReportPage(page).footer('total')).toHaveText('$25.00');
  await shell.open('Tools');
  await page.getByRole('link', { name: 'Close register' }).click();
  await expect(new CloseRegisterPage(page).row('Pay online')).toContainText('$15.00');
});

test('Stripe books once: signed out, in the cashier’s browser, and at the counter', async ({
  page,
  context,
  backend,
  signIn,
  till,
  visitor,
}) => {
  test.slow();
  await takeOnlinePaymentsBy(backend, 'Stripe');
  await signIn();
  await ringUp(till, 'Shop', ['Cedar hanger']);
  // Read before the other windows pay, since the amount is needed at the end and the field belongs
  // to a sale that is still open.
  const atCounter = Number(await till.pay.amount.inputValue());

  // The second window is opened in the till's own browser context, so it shares the cookies and
  // storage of the signed-in till.
  const windows = [await visitor(), new PayLink(await context.newPage())];
  for (const link of windows) {
    await link.openToPay('transaction', (await addOrder(backend)).TransactionId);
    await link.card.payWith();
    await expect(link.sheet).toContainText(/is paid.*Still to pay\s*\$0\.00/s);
  }

  // The window opened last lies in front, so the till is fetched back before its sale is paid.
  await page.bringToFront();
  await till.pay.by('Stripe');
  await new CardEntry(page).payWith();
  await expect(till.summary.title).toBeVisible();
  // Two orders of 13 from the links and the counter sale, each charged once and in this order.
  await expectCharged(backend, [13, 13, atCounter]);
});

test('an expired token changes nothing, and the device keeps its session and its unsaved sale', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  link,
}) => {
  await takeOnlinePaymentsBy(backend, 'Stripe');
  await signIn();
  await till.cart.scan('9300000000019');
  // Gives the sales kept in the browser's local storage for this store. It is a function because
  // it is read twice: before the payment and after the PIN.
  const unsavedSales = () => localRows(page, backend.storeId, 'Transactions');
  // The scanned item is stored a moment after the scan. Leaving the page earlier could lose the
  // very sale this test looks for.
  await expect.poll(unsavedSales).toHaveLength(1);
  await link.openToPay('transaction', (await addOrder(backend)).TransactionId);
  // The tokens expire between loading the page and paying, so the payment itself meets the expired
  // token.
  await backend.expireTokens();
  await link.card.payWith();
  await expect(link.sheet).toContainText('is paid');
  // The public page pays without renewing the token of the till that shares its browser.
  expect(await backend.calls('JWT/refresh')).toEqual([]);

  await page.goto('/app/pin');
  await new PinPad(page).enter(backend.users.owner.pin);
  await shell.waitUntilOpen();
  // The sale is still there with its one item and no payment: the customer's payment has not
  // leaked into it.
  expect(await unsavedSales()).toMatchObject([
    { TransactionDetails: [{ Item: { Name: 'Lint roller' } }], Payments: [] },
  ]);
});

for (const method of METHODS) {
  test(`${method} charges no card on a page that is out of date`, async ({ backend, link, visitor }) => {
    test.slow();
    await takeOnlinePaymentsBy(backend, method);
    const other = await visitor();
    // Three ways for an open page to become outdated: another visitor pays everything, the till
    // takes 3 of the 13, or the till sets status 100, which a later test sees shown as cancelled.
    const changes = [
      async (order: StoredOrder) => {
        await other.openToPay('transaction', order.TransactionId);
        await other.card.payWith();
        await expect(other.sheet).toContainText('is paid');
      },
      (order: StoredOrder) => payAtTill(backend, order, 3),
      (order: StoredOrder) => changeAtTill(backend, order, { TransactionStatuses: [{ Status: 100 }] }),
    ];
    for (const change of changes) {
      const order = await addOrder(backend);
      // The page has to be open before the change is made, so that it still offers the old amount
      // when the card is sent.
      await link.openToPay('transaction', order.TransactionId);
      await change(order);
      await link.card.payWith();
      await expect(link.error).toContainText(AMOUNT_CHANGED);
    }
    // The single charge is the other visitor's. The 3 taken at the till is no card charge, and the
    // three outdated pages add nothing.
    await expectCharged(backend, [13]);
  });
}

test('a page that is returned to follows the till, but keeps what was typed', async ({ page, backend, link }) => {
  const order = await addOrder(backend);
  // Counts the page's requests for the order, which tells a reload of the data from a page that
  // merely still looks right.
  const loads = async () => (await backend.calls('ext/')).length;
  // Installed before the page opens, so that the page measures its absences by the clock the test
  // moves.
  await page.clock.install();
  await link.openToPay('transaction', order.TransactionId);
  await link.cardNumber.fill('4242');

  await changeAtTill(backend, order, { Notes: 'No starch' });
  await link.returnAfter(70);
  await link.returnAfter(60);
  await expect(link.sheet).toContainText('No starch');
  await expect(link.cardNumber).toHaveValue('4242');
  // The first load and one more: the two returns together cause a single reload, and the
  // half-typed card number survives it.
  expect(await loads()).toBe(2);

  await payAtTill(backend, order, 3);
  await link.returnAfter(120);
  // 13 less the 3 paid at the till.
  await expect(page.getByRole('button', { name: 'Pay $10.00' })).toBeVisible();

  await payAtTill(backend, order, 13);
  await link.returnAfter(120);
  await expect(link.sheet).toContainText('Order 1 is paid');

  // The payment address of an order that is already paid leads to the receipt, also when it is
  // opened afresh.
  await page.goto(`/transaction/pay/${order.TransactionId}`);
  await expect(link.sheet).toContainText('Order 1 is paid');
  await expect(page).toHaveURL('/transaction/receipt');
});

test('coming back from the bank’s app reloads nothing under the card', async ({ page, backend, link }) => {
  await takeOnlinePaymentsBy(backend, 'Stripe');
  const order = await addOrder(backend);
  const { SubscriberId } = await backend.add('Subscribers', { AutoPayment: true });
  // The order now belongs to a subscriber who pays automatically, so the page ticks "Save card"
  // and does not let the customer untick it.
  await changeAtTill(backend, order, { SubscriberId });
  await page.clock.install();
  await link.openToPay('transaction', order.TransactionId);
  const saveCard = page.getByRole('checkbox', { name: 'Save card' });
  await expect(saveCard).toBeChecked();
  await expect(saveCard).toBeDisabled();

  // Holding the simulator's answer keeps the payment under way while the customer is in another
  // app.
  await backend.hold({ path: 'CardSimulator' });
  await link.card.payWith();
  // The return must fall after the charge and before its answer, so the test waits until the
  // charge is recorded.
  await expect.poll(() => backend.charges()).toHaveLength(1);
  await link.returnAfter(180);
  await backend.release();
  await expect(link.sheet).toContainText('is paid');
  // Only the first load. An absence of 120 reloads an idle page in the test above, yet 180 does
  // not reload one whose payment is running.
  expect(await backend.calls('ext/')).toHaveLength(1);
  expect(await backend.records('StoredCards')).toHaveLength(1);
});

test('a charged card leads to the receipt when its notice is missed', async ({ page, backend, link }) => {
  // Cuts the realtime stream, so the page has to learn in another way that the card was charged.
  await page.route('**/realtime/**', (stream) => stream.abort());
  await link.openToPay('transaction', (await addOrder(backend)).TransactionId);
  await link.card.payWith();
  await expect(link.sheet).toContainText(/Order 1 is paid.*Still to pay\s*\$0\.00/s);
  await expectCharged(backend, [13]);
});

test('a cut line hides no order, drops no card and loses no receipt', async ({ page, backend, link }) => {
  const order = await addOrder(backend);
  /** The first try and its ten repeats. */
  const givenUp = (times: number) =>
    expect
      .poll(async () => (await backend.calls('ext/')).filter(({ outcome }) => outcome === 'cut'), { timeout: 30_000 })
      .toHaveLength(11 * times);
  await page.clock.install();
  await backend.cut({ path: 'ext/' });
  await page.goto(`/transaction/pay/${order.TransactionId}`);
  // The page must use up its repeats before the line comes back. Otherwise a later repeat would
  // succeed and no "Try again" button would appear.
  await givenUp(1);
  await backend.comeBack();
  await page.getByRole('button', { name: 'Try again' }).click();
  await link.card.fill('4242 4242 4242 4242');

  await backend.cut({ path: 'ext/' });
  await link.returnAfter(120);
  // The count runs from the start of the test, so this waits for 22 cut requests: 11 of the first
  // load and 11 of the reload on return.
  await givenUp(2);
  await backend.comeBack();
  // The card was filled in before the second cut and is not typed again, so this press proves that
  // the failed reload kept it.
  await link.card.payButton.click();
  await expect(link.sheet).toContainText('Order 1 is paid');
  await page.reload();
  await expect(link.sheet).toContainText('Order 1 is paid');
  await expectCharged(backend, [13]);
});

test('bad ids, bad templates and hostile names', async ({ page, backend, link }) => {
  // A message is always a string, so the first message box the page opens fails the test.
  page.on('dialog', (dialog) => expect(dialog.message(), 'a message box').toBeUndefined());
  const [order, deleted] = [await addOrder(backend), await addOrder(backend)];
  await changeAtTill(backend, deleted, { TransactionStatuses: [{ Status: 110 }] });
  // A deleted order, an id that is too short, one that decodes to `?/%`, and one with the 22
  // characters of a real code but none of its letters. Each is tried under three paths, which
  // makes 12 pages.
  for (const id of [deleted.TransactionId, '1', '%3F%2F%25', '!'.repeat(22)]) {
    for (const [path, name] of [
      ['transaction', 'Transaction'],
      ['transaction/pay', 'Transaction'],
      ['invoice', 'Invoice'],
    ]) {
      await page.goto(`/${path}/${id}`);
      await expect(link.sheet.getByRole('heading')).toHaveText(`${name} not found`);
    }
  }

  // Holds both markup and a name in braces like a template tag. Neither may be interpreted when
  // the value is put into the page.
  const hostile = '<b>Al</b> {StripeCardInfo}';
  await backend.patch('Contacts', 'Alice Morgan', { DisplayName: hostile });
  await changeAtTill(backend, order, { Notes: hostile });
  await backend.patch('PageTemplates', 'Order payment page', {
    Template: '{DisplayName}{PaymentProcessorComponent}{Notes}',
  });
  await link.openToPay('transaction', order.TransactionId);
  // The name and the notes, on either side of the payment component, appear letter for letter.
  await expect(page.locator('page-text')).toHaveText([hostile, hostile]);

  await backend.patch('PageTemplates', 'Order payment page', { Template: '<p>{DisplayName}</p>' });
  await page.reload();
  await expect(link.sheet).toHaveText('Payment info not found. Add {PaymentProcessorComponent} tag to page template.');
});

test('the page follows its address, in the store’s culture and currency, without the till', async ({
  page,
  backend,
  link,
}) => {
  await backend.patch('Stores', 'Quay Street', { Culture: 'de-DE', CurrencyCode: 'EUR' });
  const at = '2025-03-04T12:00:00';
  const [first, second] = [await addOrder(backend, { at }), await addOrder(backend, { state: 'partPaid' })];
  const scripts: Promise<string>[] = [];
  // Listens before the page opens, as scripts loaded earlier would be missed. The bodies are
  // collected as promises and awaited together below.
  page.on('response', (response) => void (response.url().endsWith('.js') && scripts.push(response.text())));

  await link.openToPay('transaction', first.TransactionId);
  await expect(link.sheet).toContainText(/€13\.00.*Dienstag 04\.03\.2025/s);
  // `item-grid` stands for the till's code here: none of the scripts a customer downloads may
  // contain it.
  expect((await Promise.all(scripts)).join()).not.toContain('item-grid');
  expect((await backend.calls()).map(({ path }) => path.split('/')[0])).toEqual(['ext', 'PaymentProcessors']);

  // Changes the address without loading the page anew. `pushState` fires no `popstate` by itself,
  // so the event is sent by hand to make the page follow.
  await page.evaluate((address) => {
    history.pushState(null, '', address);
    dispatchEvent(new PopStateEvent('popstate'));
  }, `/transaction/pay/${second.TransactionId}`);
  await expect(page.getByRole('button', { name: 'Pay €6.50' })).toBeVisible();
});

test('a page offers to pay only what can be paid, and says why there is no card', async ({ page, backend, link }) => {
  const [open, voided, paid] = [await addOrder(backend), await addOrder(backend), await addOrder(backend)];
  // Two shirts at 6.50 handed back, so the order stands at -13.00.
  const returned = await addOrder(backend, { lines: [{ item: 'Shirt', quantity: -2 }] });
  await changeAtTill(backend, voided, { TransactionStatuses: [{ Status: 100 }] });
  await payAtTill(backend, paid, 13);
  const offer = page.getByRole('link', { name: 'Pay online' });
  // The optional minus lets this row match a negative debt too, so the returned order cannot pass
  // merely because its amount reads differently.
  const debt = page.getByRole('row', { name: /Still to pay -?\$13/ });
  const request = page.getByText(', to pay');
  await page.goto(`/transaction/${open.TransactionId}`);
  // Seen once on an open order first. `toBeHidden` also passes for something that does not exist,
  // so a mistyped locator would otherwise go unnoticed.
  for (const asked of [offer, debt, request]) await expect(asked).toBeVisible();
  for (const [order, text] of [
    [voided, 'This order has been cancelled.'],
    [paid, 'Order 3 is paid'],
    // Of which ", to pay" is hidden.
    [returned, 'Order 4, to pay -$13.00'],
  ] as const) {
    await page.goto(`/transaction/${order.TransactionId}`);
    // Waits for the order's own text before looking for what is absent, since a page still loading
    // shows none of the three either.
    await expect(page.getByText(text)).toBeVisible();
    for (const asked of [offer, debt, request]) await expect(asked).toBeHidden();
  }
  await page.goto(`/transaction/pay/${voided.TransactionId}`);
  await expect(page.getByText('This order has been cancelled.')).toBeVisible();

  // Without a register for online payments the open order can still be reached, but the page sends
  // the customer to the store.
  await backend.patch('PaymentMethods', 'Pay online', { EcommerceRegisterId: null });
  await page.goto(`/transaction/pay/${open.TransactionId}`);
  await expect(link.sheet).toContainText('does not take payments online yet. Please pay at the store.');
});
