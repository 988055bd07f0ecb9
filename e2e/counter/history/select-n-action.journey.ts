/*
 * Runs the counter panel that applies a set of chosen actions to each order whose number is
 * scanned. The tests seed orders through the backend, sign in, choose the actions, scan, and then
 * compare what the screen says with what is stored. The first journey builds up state as it goes:
 * later counts of requests, sounds and rows include what earlier scans left behind, so its steps
 * cannot be reordered on their own. The other two cover a voided order and a card payment whose
 * first save gets no usable answer.
 */
import { TemplateType } from '@core/configuration/template-type';
import type { Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { SelectNActionPage } from '../../pages/select-n-action';
import { addOrders, offerRail, sendOn, storedOrders } from '../transaction-list/orders';

const TRANSACTION_DONE = 6;
const AT = 'transactionhistory/selectnaction';

/** Collects the names of the sound files that the page plays. */
async function listen(page: Page): Promise<string[]> {
  // The caller gets this same array at once, and it goes on filling while the page plays, so
  // checks on it have to poll.
  const played: string[] = [];
  // Only what follows the last slash is kept, so a source ending in "/sounds/Loaded.wav" is
  // recorded as "Loaded.wav". The function has to be exposed before the page can call it.
  await page.exposeFunction('heard', (source: string) => played.push(source.replace(/.*\//, '')));
  // An init script runs ahead of the page's own scripts on each load, so this must be set up
  // before signing in. The exposed function returns a promise, as the real play does, so code that
  // waits for play still works.
  await page.addInitScript('HTMLMediaElement.prototype.play = function () { return heard(this.src); }');
  return played;
}

test('scanned sales are paid and collected once, and the choices come back as a preset @main', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const panel = new SelectNActionPage(page);
  const sounds = await listen(page);
  // The scans below use the numbers 1 to 4 in this order. The second is already paid and so has
  // nothing owing, and the fourth stays unscanned until the refused save near the end.
  await addOrders(backend, ['unpaid', 'paid', 'unpaid', 'unpaid']);
  await signIn({ at: AT });

  await panel.press('Mark selected transactions paid');
  await panel.press('Mark selected transactions collected');
  await panel.step('Mark paid');
  await page.getByRole('combobox', { name: 'Select payment method' }).click();
  await page.getByRole('option', { name: 'Cash' }).click();
  await panel.step('Start action');

  for (const number of ['1', '2']) {
    await panel.scan(number);
    await expect(shell.toast(`Transaction ${number} actioned.`)).toBeVisible();
  }
  await expect.poll(() => sounds).toEqual(['Loaded.wav', 'Actioned.wav', 'Loaded.wav', 'Actioned.wav']);

  // Twice before the first reply, then with leading zeros.
  await backend.hold({ path: 'Transactions/GetByTransactionNumber', times: 2 });
  await panel.scan('3');
  await panel.scan('3');
  // Scans 1 and 2 made one request each, so four means that both scans of 3 have gone out while
  // their replies are held. Releasing earlier could let the first finish before the second began,
  // and the overlap would go untested.
  await expect.poll(() => backend.calls('Transactions/GetByTransactionNumber')).toHaveLength(4);
  await backend.release();
  // Three rows for the orders 1, 2 and 3: the double scan of 3 must not add a fourth.
  await expect(panel.rows.getByRole('img', { name: 'Fully paid' })).toHaveCount(3);
  await panel.scan('003');
  await expect(shell.toast('Transaction already actioned.')).toBeVisible();
  // One error sound is for the second of the overlapping scans and one for "003", which has to be
  // recognised as the same order as 3.
  await expect.poll(() => sounds.filter((name) => name === 'Error.wav')).toHaveLength(2);

  await expect(panel.rows.getByRole('img', { name: 'All collected' })).toHaveCount(3);
  await expect(page.getByText('not paid:')).toHaveText(['1 transaction(s) not paid: nothing was owing.']);
  // Order 2 keeps the one payment it was seeded with, 1 and 3 have gained one each, and 4 is
  // untouched. A 2 anywhere here would mean that an order was paid twice.
  expect((await storedOrders(backend)).map(({ Payments }) => Payments.length)).toEqual([1, 1, 1, 0]);

  await panel.press('Save settings as preset');
  await page.getByRole('textbox', { name: 'Preset name' }).fill('Hand back');
  await page.keyboard.press('Enter');
  await expect(shell.toast('Preset saved')).toBeVisible();

  // Signing in again opens the panel afresh, so the card below has to come from the saved preset
  // and not from the choices still on the screen.
  await signIn({ at: AT });
  // A locator is looked up anew at each use, so this one also serves after the new batch is
  // started further down.
  const card = page.getByRole('region', { name: 'Hand back' });
  await expect(card).toContainText(/- Mark transactions paid\s*- Mark transactions collected/);
  await card.getByRole('button', { name: 'Select' }).click();
  await expect(page.getByRole('dialog', { name: 'Confirm default settings' })).toContainText('Cash');
  await shell.answer('Proceed');

  // A save that is refused is no success.
  await backend.fail({ path: 'Transactions', method: 'PUT', status: 200, body: { Error: 'Try later' }, times: 1 });
  // The reply to this save has status 200 and carries its error in the body, so the status alone
  // must not count as success. It is given once, and the next scan of 4 goes through.
  await panel.scan('4');
  await expect(shell.toast('Could not action 4.')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(panel.rows).toContainText(['Not saved']);
  await panel.scan('4');
  await expect(shell.toast('Transaction 4 actioned.')).toBeVisible();
  // The repeated scan takes the place of the row that was not saved. A number counts as actioned
  // only after its save succeeds, so 4 is accepted again where 3 was turned away.
  await expect(panel.rows).toHaveCount(1);

  await panel.press('Start a new batch');
  await card.getByRole('button', { name: 'Delete' }).click();
  await shell.answer('Yes');
  await expect(shell.toast('Preset deleted')).toBeVisible();
  await expect(card).toBeHidden();
});

test('a voided order is neither worked on nor handed over when it is scanned', async ({
  page,
  backend,
  signIn,
  shell,
}) => {
  const panel = new SelectNActionPage(page);
  await addOrders(backend, ['voided']);
  await signIn();
  await panel.begin(/transactions done/, /transactions collected/);
  await panel.scan('1');
  await expect(shell.toast('1 was voided or returned.')).toBeVisible();
  const [{ TransactionDetails }] = await storedOrders(backend);
  // Matching against an array also checks its length, so the order has exactly one line, with
  // nothing done and nothing collected.
  expect(TransactionDetails).toMatchObject([{ Processes: [], Collections: [] }]);
});

test.describe('with card methods', () => {
  test.use({ company: { cardMethods: true } });

  test('method and field are asked for each sale, the charge is kept, and the actions run', async ({
    page,
    backend,
    signIn,
    shell,
  }) => {
    const panel = new SelectNActionPage(page);
    await addOrders(backend, ['unpaid']);
    await offerRail(backend);
    await sendOn(backend, TRANSACTION_DONE, 'text', {
      Type: TemplateType.Transaction,
      Template: 'Ready {TransactionId}',
    });
    await signIn({ at: AT });
    for (const name of [/transactions paid/, /transactions done/, /Set extra field for/]) await panel.press(name);
    await panel.step('Options');
    await panel.press('Execute automated actions');
    await expect(page.getByRole('switch', { name: 'Send the notice' })).toBeChecked();
    await panel.step('Start action');

    // The first save is answered with an empty body, after the sale has been charged. The cashier
    // then has to save again, and that must reuse the charge already made.
    await backend.fail({ path: 'Transactions', method: 'PUT', status: 200, body: null, times: 1 });
    await panel.scan('1');
    await shell.answer('Countertop terminal');
    await page.getByRole('dialog').getByRole('textbox').fill('B7');
    await page.keyboard.press('Enter');
    await shell.answer('Save again');

    await expect(panel.rows).toContainText(['Rail: B7']);
    await expect.poll(async () => (await backend.outbox()).texts).toMatchObject([{ Copy: 'Ready 1' }]);
    // Whatever is left after the first charge must be an empty list, which proves that saving
    // twice charged once. The stored payment must also carry the reference of that same charge.
    const [{ processorRef }, ...more] = await backend.charges();
    expect(more).toEqual([]);
    expect(await storedOrders(backend)).toMatchObject([
      { Payments: [{ Amount: 13, ProcessorRef: processorRef }], ExtraData: '[{"Key":"Rail","Value":"B7"}]' },
    ]);
  });
});
