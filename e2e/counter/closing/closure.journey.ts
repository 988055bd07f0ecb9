/*
 * Journeys through closing a register: counting the drawer, sending the closure, and reading,
 * printing, mailing or deleting its report. Counts live in the browser session until a closing
 * succeeds, and a row's difference is the count less float and takings. Other journeys put
 * something in the way, such as an unsent sale, a half-paid cart, a refused request, a closure
 * from another device or a wrong clock, and check that nothing is closed unasked. The stored
 * closures, read from the report endpoint, tell whether a closing took place.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { LocalKey } from '@core/databases/local-key';
import { SyncStatus } from '@core/storage/sync-status';
import { expect, test } from '../../desktop/fixtures';
import { localRows } from '../../local-rows';
import { CloseRegisterPage } from '../../pages/close-register';
import { ClosureReportPage, PaymentsListDialog } from '../../pages/reports';
import { SettingsList } from '../../pages/settings-list';
import { expectAccessible } from '../../screen-checks';
import { sessionValue } from '../../session';
import { GOODS, ringUp } from '../checkout/sales';

/**
 * An order that is already paid, for tests that need takings without going through the till.
 * Unless paidBy says otherwise its $12.00 shows up as cash.
 */
const TROUSERS = { lines: [{ item: 'Trousers' }], state: 'paid' as const };
const REPORT = 'RegisterClosures/GetReport';

/** Another device closes the "Front counter". */
async function closeElsewhere(backend: TestCompany, { inHours = 0, Payments = [] as unknown }): Promise<void> {
  const { RegisterId } = await backend.record('Registers', 'Front counter');
  // inHours shifts the closing from now: -23 puts it on the day before or early today, 24 puts it
  // in the future. Opening and closing get the same moment, so the period has no length.
  const ClosureDate = new Date(Date.now() + inHours * 3_600_000).toISOString();
  // Payments travel as JSON text inside the request, so the list is turned into a string before it
  // is sent.
  const counted = { PaymentGroups: '[]', Payments: JSON.stringify(Payments) };
  await backend.call('POST', 'RegisterClosures', { RegisterId, OpeningDate: ClosureDate, ClosureDate, ...counted });
}

test.beforeEach(async ({ backend, printer }) => {
  // Points the closure report at the test printer, whose jobs the tests read back. This has to be
  // in place before a test signs in.
  await backend.patch('PrintTemplates', 'Closure report', { PrinterInterface: 2, PrinterName: printer.address });
});

test('the till is counted and closed, and the next period opens where it ended @abroad @main', async ({
  page,
  backend,
  printer,
  signIn,
  shell,
  till,
}) => {
  const print = await backend.record('Actions', 'Print closure report');
  const { EmailTemplateId } = await backend.record('EmailTemplates', 'Closure report');
  // The mail action is a copy of the print action; the fields after the spread replace its own.
  // Both ids then go to the register, so one closing sets off a print and an email.
  const mail = await backend.add('Actions', {
    ...print,
    ActionId: '',
    Name: 'Mail',
    Type: 2,
    RecipientId: EmailTemplateId,
  });
  await backend.patch('Registers', 'Front counter', { Actions: JSON.stringify([print['ActionId'], mail['ActionId']]) });
  await backend.addOrder({ ...TROUSERS, paidBy: 'Card' });
  await signIn();
  await ringUp(till, 'Shop', GOODS);
  await till.pay.cash();
  await till.summary.finish();

  const closing = new CloseRegisterPage(page);
  await shell.open('Tools');
  await page.getByRole('link', { name: 'Close register' }).click();
  // Nothing is counted yet, so the difference is the whole expected drawer: a float of 200 plus 42
  // in cash sales. The 12 paid by card stays out of this row.
  await expect(closing.row('Cash')).toContainText(/Cash:\s*\$42.00\s*Diff: -\$242.00/);
  // 4 x 50, 2 x 20 and 2 x 0.50 make 241, one dollar less than the 242 expected. While the
  // breakups supply the sum, the field can't be typed into.
  await closing.countBreakups('Cash', { 50: 4, 20: 2, 0.5: 2 });
  await expect(closing.actual('Cash')).toBeDisabled();
  await closing.actual('Card').fill('12');
  await expectAccessible(page, 'close-register');

  await closing.button('Back').click();
  // Leaving the page must not lose the count, so it is looked up in the session before the page is
  // opened again.
  expect(await sessionValue(page, LocalKey.UnsavedRegister)).toContainEqual(
    expect.objectContaining({ actual: '241.00' }),
  );
  await page.getByRole('link', { name: 'Close register' }).click();
  await expect(closing.row('Cash')).toContainText('Diff: -$1.00');
  await expect(closing.actual('Card')).toHaveValue('12.00');

  await closing.notes.fill('A dollar short');
  await page.goBack();
  await shell.answer('Keep editing');
  // The closure is stored but its reply is lost. The check further down that there are two
  // closures in total, the second coming from a later press, shows that trying again doesn't store
  // the same closing twice.
  await backend.dropReply({ path: 'RegisterClosures', method: 'POST', times: 1 });
  const pressedAt = new Date().toISOString();
  await closing.closeButton.click();
  // The success message and the one about the mail may follow each other quickly, so either will
  // do.
  await expect(shell.toast(/Register closed successfully.|mail/i)).toBeVisible();
  // A new period has begun: takings are back at zero, and an empty count is short by the float of
  // 200.
  await expect(closing.row('Cash')).toContainText(/Cash:\s*\$0.00\s*Diff: -\$200.00/);
  await expect(closing.notes).toHaveValue('');
  expect(await sessionValue(page, LocalKey.UnsavedRegister)).toBeUndefined();
  // Comparing the whole list also proves that the report was printed once and not again for the
  // repeated request.
  await expect.poll(() => printer.jobs.map(String)).toEqual([expect.stringContaining('Difference -$1.00')]);
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);

  await backend.addOrder(TROUSERS);
  await closing.button('Refresh').click();
  await expect(closing.row('Cash')).toContainText('$12.00');
  await closing.closeButton.click();
  await expect(closing.row('Cash')).toContainText(/Cash:\s*\$0.00/);

  // Newest first, hence the order of the names. Whatever lands in others would be a closure nobody
  // asked for.
  const [second, first, ...others] = await backend.call<Record<string, string>[]>('GET', REPORT);
  expect(others).toEqual([]);
  expect(first).toMatchObject({ ClosureNotes: 'A dollar short', ClosedByUserId: backend.users.owner.userId });
  // The period ends before the button was pressed. The two are compared as text, which follows
  // time as long as both are ISO strings in UTC.
  expect(first['ClosureDate'] < pressedAt).toBe(true);
  expect(JSON.parse(first['Payments'])).toMatchObject([
    { Amount: 12, Transaction: { TransactionDetails: [{ Item: null }] } },
    { Amount: 42 },
  ]);
  // The periods must meet exactly: a gap would leave payments out of both, and an overlap could
  // count them twice.
  expect(second['OpeningDate']).toBe(first['ClosureDate']);
});

test('a sale that has yet to be sent is not left out of the figures unasked', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  const closing = new CloseRegisterPage(page);
  await signIn({ at: 'tools/closeregister' });
  await expect(closing.row('Cash')).toBeVisible();
  await shell.goTo('transact/cart');
  await till.grid.pick('Shirt');
  await till.cart.pay();
  await expect(till.pay.amount).toBeVisible();
  // Requests still under way should finish before the line goes down, so that the fault hits the
  // sale and not the loading of the screen.
  await page.waitForLoadState('networkidle');
  await backend.goDown();
  await expect(shell.offlineBanner).toBeVisible();
  await till.pay.cash();
  await till.summary.finish();

  const line = Promise.withResolvers<undefined>();
  // Holds back requests that carry a sale until the promise is resolved, and lets others pass. The
  // app is thus online with a sale still unsent. The route must be set before the line returns, or
  // the sale could slip through.
  await page.route('**/proxy/route', async (route) => {
    if (route.request().postData()?.includes('TransactionDetails')) await line.promise;
    await route.continue();
  });
  await backend.comeBack();
  await expect(shell.offlineBanner).toBeHidden();
  await shell.goTo('tools/closeregister');
  await closing.closeButton.click();
  await shell.answer('Wait');
  expect(await backend.call('GET', REPORT)).toEqual([]);
  line.resolve(undefined);
  // Refreshing too early would miss the sale, so the test waits until no local row is marked as
  // still to be sent.
  await expect
    .poll(() => localRows(page, backend.storeId, 'Transactions'))
    .not.toContainEqual(expect.objectContaining({ SyncStatus: SyncStatus.Sync }));
  await closing.button('Refresh').click();
  await expect(closing.row('Cash')).toContainText('$6.50');
  await closing.closeButton.click();
  await expect(shell.toast('Register closed successfully.')).toBeVisible();
});

test('a register is not closed without a word while a sale in its cart is half paid', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  till,
}) => {
  const closing = new CloseRegisterPage(page);
  await signIn();
  await till.grid.pick('Trousers');
  await till.cart.pay();
  // 5 of 12 is in the drawer for a sale that isn't saved yet. Closing now would leave that cash
  // out of the figures, hence the question.
  await till.pay.cash(5);
  await shell.goTo('tools/closeregister');
  await closing.closeButton.click();
  await expect(page.getByRole('dialog')).toContainText('$5.00 was taken here for a sale that is still in the cart');
  await shell.answer('Wait');
  expect(await backend.call('GET', REPORT)).toEqual([]);

  const { manager, owner } = backend.users;
  // The warning has to survive a reload and a change of user: the manager's own cart is not the
  // one with the money, so the message names the owner.
  await page.reload();
  await pinPad.enter(manager.pin);
  await shell.waitUntilOpen();
  await shell.goTo('tools/closeregister');
  await closing.closeButton.click();
  await expect(page.getByRole('dialog')).toContainText(`still in the cart of ${owner.displayName}`);
  await shell.answer('Wait');
  await shell.switchUser();
  await pinPad.enter(owner.pin);
  await expect(till.cart.line('Trousers')).toBeVisible();

  await shell.goTo('transact/pay');
  await till.pay.cash();
  await till.summary.finish();
  await shell.goTo('tools/closeregister');
  await closing.closeButton.click();
  await expect(shell.toast('Register closed successfully.')).toBeVisible();
});

test('nothing is closed without a period, a refusal keeps the counts, and Reset clears them', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const closing = new CloseRegisterPage(page);
  // A status of 200 with an Error in the body must count as a refusal. It applies to one request,
  // so it is set once for loading the period and again for the closing.
  const refusal = { path: 'RegisterClosures', status: 200, body: { Error: 'No' }, times: 1 };
  await backend.fail(refusal);
  await signIn({ at: 'tools/closeregister' });
  await expect(closing.button('Try again')).toBeVisible();
  await expect(closing.closeButton).toBeDisabled();
  await closing.button('Try again').click();

  await closing.actual('Cash').fill('500');
  await closing.row('Cash').getByLabel('Cash float').fill('150');
  await backend.fail(refusal);
  await closing.closeButton.click();
  await closing.button('Reset').click();
  await shell.answer('Cancel');
  // 500 counted less a float of 150 gives 350. Both entries have survived the refused closing as
  // well as the cancelled reset.
  await expect(closing.row('Cash')).toContainText('Diff: $350.00');
  await closing.button('Reset').click();
  await shell.answer('Yes, start over');
  // Reset drops the float typed here too: the row is back to a count of nothing against the
  // register's 200.
  await expect(closing.row('Cash')).toContainText('Diff: -$200.00');
  expect(await backend.call('GET', REPORT)).toEqual([]);
});

test('a day without a payment is closed unasked, and not a second time without a question', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  await closeElsewhere(backend, { inHours: -23 });
  const closing = new CloseRegisterPage(page);
  await signIn({ at: 'tools/closeregister' });
  // The last closing was 23 hours ago, so an empty day goes through without a question. The next
  // press follows at once, and that is when the app asks.
  await closing.closeButton.click();
  await expect(shell.toast('Register closed successfully.')).toBeVisible();
  await closing.closeButton.click();
  await expect(page.getByRole('dialog', { name: 'Close an empty period?' })).toBeVisible();
  await shell.answer('Wait');
  expect((await backend.calls('RegisterClosures')).filter(({ method }) => method === 'POST')).toHaveLength(1);
});

test.describe('with some days closed', () => {
  test.use({ company: { orders: 60 } });

  test('a closure is reviewed, printed, mailed and deleted', async ({
    page,
    backend,
    printer,
    signIn,
    shell,
    pinPad,
  }) => {
    const [report, payments] = [new ClosureReportPage(page), new PaymentsListDialog(page)];
    const review = page.getByRole('dialog', { name: 'Review closure report' });
    // Takes one right from the manager, whose closure menu is checked later: it must lack the
    // entry for deleting.
    await backend.setPermissions('Manager', { 332: false });
    await signIn({ at: 'reports/registerclosure', register: 'Fitting room' });
    // The user is at the Fitting room, yet the closure listed is that of the Front counter: the
    // report isn't limited to the register in use.
    await expect(report.closures).toHaveCount(1);
    await expectAccessible(page, 'register-closure-report');
    await report.closures.getByText('Closed by').click();
    await expect(review).toContainText('Closing totals for Front counter');

    await review.getByRole('button', { name: 'Breakups' }).click();
    await expect(page.locator('breakups').getByLabel('100', { exact: true })).toBeDisabled();
    await expect(page.locator('breakups')).toContainText(/Total Notes: \$[1-9]/);
    await shell.answer('Back');
    await review
      .getByRole('button', { name: /^\$[1-9]/ })
      .first()
      .click();
    await expect(payments.lines.first()).toContainText('Paid to:');
    // The export starts with a byte order mark and a header of seven columns. Each row has an id,
    // date and time, five filled fields and a closing comma; a blank line ends the text.
    expect(String(await payments.export('CSV'))).toMatch(
      /^\uFEFFTransaction ID,Date,Method,Customer,Paid to,Total tax,Total\n(\w[^,]*,[\d/]+ {2}[\d:]+(,[^,]+){5},\n)+\n$/,
    );
    await payments.choose(payments.button('Payment menu').first(), 'View transaction');
    await expect(page.locator('transaction-head')).toBeVisible();
    // The transaction, the payments list and the review lie on top of each other. One Escape must
    // close the top one and leave the rest, so the count goes 2, 1, 0.
    for (let open = 3; open > 0; open--) {
      await page.keyboard.press('Escape');
      await expect(page.locator('mat-dialog-container')).toHaveCount(open - 1);
    }

    const menu = report.button('Closure menu');
    await report.choose(menu, 'Print using...', 'Closure report');
    await expect.poll(() => printer.jobs.map(String)).toEqual([expect.stringContaining('Recorded')]);
    await report.choose(menu, 'Email using...', 'Closure report');
    await expect(shell.toast('Email sent to')).toBeVisible();
    expect((await backend.outbox()).emails).toHaveLength(1);

    await shell.switchUser();
    await pinPad.enter(backend.users.manager.pin);
    await shell.waitUntilOpen();
    await shell.goTo('reports/registerclosure');
    await menu.click();
    await expect(page.getByRole('menuitem')).toHaveText([/View details/, /Print using/, /Email using/]);
    await page.keyboard.press('Escape');
    await shell.switchUser();
    await pinPad.enter(backend.users.owner.pin);
    await shell.waitUntilOpen();
    await shell.goTo('reports/registerclosure');

    const remove = async () => {
      await report.choose(menu, 'Delete permanently');
      await shell.toast('delete closure report permanently?').getByRole('button', { name: 'Yes' }).click();
    };
    // The request succeeds but answers false, and the closure has to stay in that case. Since this
    // holds for one request, the second attempt deletes it.
    await backend.fail({ path: 'RegisterClosures', method: 'DELETE', status: 200, body: false, times: 1 });
    await remove();
    await expect(shell.toast('could not be deleted')).toBeVisible();
    const before = await backend.call<unknown[]>('GET', REPORT);
    await remove();
    await expect(report.closures).toHaveCount(0);
    // The deleted closure was the newest, at the head of the list. The older ones must remain as
    // they were.
    await expect.poll(() => backend.call('GET', REPORT)).toEqual(before.slice(1));
  });
});

test('a float that was set after the closing page was looked at counts at the next closing', async ({
  page,
  signIn,
  shell,
}) => {
  const closing = new CloseRegisterPage(page);
  const settings = new SettingsList(page);
  await signIn({ at: 'tools/closeregister' });
  await closing.actual('Card').fill('5');
  const setFloat = async (amount: string) => {
    await shell.goTo('settings/registers');
    await settings.select('Front counter');
    await settings.openTab('Feature controls');
    const entries = page.getByRole('list', { name: 'Payment methods of the register' }).getByRole('listitem');
    await entries
      .filter({ has: page.getByText('Cash', { exact: true }) })
      .getByRole('spinbutton')
      .fill(amount);
    await settings.save();
    await shell.goTo('tools/closeregister');
  };
  // The page was already opened with the old float. A count of 100 against the new float of 100
  // gives no difference, while the 5 entered for Card is kept.
  await setFloat('100');
  await closing.actual('Cash').fill('100');
  await expect(closing.row('Cash')).toContainText('Diff: $0.00');
  await expect(closing.actual('Card')).toHaveValue('5.00');

  await closing.row('Cash').getByLabel('Cash float').fill('90');
  await setFloat('200');
  // 100 counted less the 90 typed on this page gives 10. A float entered by hand outranks the 200
  // set afterwards in the settings.
  await expect(closing.row('Cash')).toContainText('Diff: $10.00');
});

test('counts stay with their register, and a period that another device has closed is not closed again', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const closing = new CloseRegisterPage(page);
  await backend.addOrder(TROUSERS);
  await signIn();
  await shell.open('Tools');
  await page.getByRole('link', { name: 'Close register' }).click();
  await closing.actual('Card').fill('77');
  await closing.actual('Card').blur();
  await shell.choose('Switch register', 'Fitting room');
  await expect(closing.row('Cash')).toContainText(/Cash:\s*\$0.00/);
  // The 77 belongs to the Front counter. It must not show at the other register, and must be there
  // again after switching back.
  await expect(closing.actual('Card')).not.toHaveValue(/77/);
  await shell.choose('Switch register', 'Front counter');
  await expect(closing.actual('Card')).toHaveValue(/^77/);

  // The other device's closure carries the payment of this very sale, so nothing is left to close
  // here. The app should notice that, start the new period with empty counts and store no second
  // closure.
  const [{ Payments }] = await backend.sales();
  await closeElsewhere(backend, { Payments });
  await closing.closeButton.click();
  await expect(shell.toast('This register has been closed on another device.')).toBeVisible();
  await expect(closing.row('Cash')).toContainText(/Cash:\s*\$0.00/);
  await expect(closing.actual('Card')).toHaveValue('0.00');
  expect(await backend.call('GET', REPORT)).toHaveLength(1);
});

test('nothing is closed by a clock that is behind the last closure: no report of these days would show it', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  // The last closure lies a day ahead of this device's clock, so a closing now would end before
  // it. The app asks for the clock to be checked and sends nothing; the one stored closure is the
  // one made here.
  await closeElsewhere(backend, { inHours: 24 });
  await backend.addOrder(TROUSERS);
  await signIn({ at: 'tools/closeregister' });
  await new CloseRegisterPage(page).closeButton.click();
  await expect(page.getByRole('dialog', { name: 'Check the clock' })).toContainText('the register was last closed at');
  await shell.answer('OK');
  expect(await backend.call('GET', REPORT)).toHaveLength(1);
});
