/*
 * Drives the actions that work on several ticked transactions at once: paying, marking done or
 * collected, and billing on one invoice. Each test seeds numbered orders, ticks their rows and
 * runs a batch, then compares the list with the stored orders or with the calls that the backend
 * received. Lost replies, refusals and changes by another till are set up at the backend between
 * ticking and confirming, so that the page works from outdated knowledge. An order comes to $13
 * unless a test alters it, which is why the expected sums are multiples of 13.
 */
import { TemplateType } from '@core/configuration/template-type';
import dayjs from 'dayjs';
import { expect, test } from '../../fixtures';
import { CloseRegisterPage } from '../../pages/close-register';
import { TransactionsList } from '../../pages/transactions-list';
import { addOrders, sendOn, storedOrders } from './orders';

/**
 * Both numbers are handed to sendOn as the trigger that sets off the message.
 */
const ALL_ITEMS_COLLECTION = 8;
const NEW_BULK_INVOICE = 12;

test('ticked sales are paid with one payment, also when the reply is lost @main', async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  const { list } = history;
  await addOrders(backend, ['unpaid', 'unpaid', 'unpaid']);
  await signIn({ at: 'transactionhistory' });
  await list.tick('1', '2');
  // The request gets through and only its answer is lost, so the page cannot tell whether the
  // payment was stored.
  await backend.dropReply({ path: 'batch/MarkPaid', times: 1 });

  await list.batch('Mark paid');
  await page.getByRole('button', { name: 'Calculate change' }).click();
  const received = page.getByRole('spinbutton', { name: 'Amount received' });
  // Two orders of $13 make $26 due, so 20 is refused, while 30 passes and leaves 4 as change.
  await received.fill('20');
  await shell.answer('Cash');
  await expect(page.getByRole('dialog').last()).toContainText('$20.00 was received, but $26.00 is due.');
  await shell.answer('Back');
  await received.fill('30');
  await shell.answer('Cash');
  const message = page.getByRole('dialog', { name: 'Selected 2 transactions marked paid successfully!' });
  await expect(message).toContainText('Total change due: $4.00');
  await shell.answer('OK');
  await expect(list.row('1')).toContainText('Paid');
  await expect(list.button('All paid')).toBeDisabled();

  // One resend is expected, with the same body as the first call; anything further would land in
  // "more".
  const [lost, resent, ...more] = await backend.calls('batch/MarkPaid');
  expect([resent.body, more]).toEqual([lost.body, []]);
  expect(lost.body).toMatchObject({
    Payments: [{ Amount: 13 }, { Amount: 13 }],
    Statuses: [{ Status: 70 }, { Status: 70 }],
  });
  // Each order is credited with the 13 it owed, not with a share of the 30 received, and the
  // payment is tied to the register that took it.
  const paid = { Amount: 13, RegisterId: (await backend.record('Registers', 'Front counter'))['RegisterId'] };
  expect((await storedOrders(backend)).map(({ Payments }) => Payments)).toMatchObject([[paid], [paid], []]);

  await signIn({ at: 'transactionhistory' });
  await expect(list.row('2')).toContainText('Paid');
  await expect(list.row('3')).toContainText('Due: $13.00');

  await shell.open('Tools');
  await page.getByRole('link', { name: 'Close register' }).click();
  // The drawer counts 26: the 30 received less the 4 given back.
  await expect(new CloseRegisterPage(page).row('Cash')).toContainText(/Cash:\s*\$26.00/);
});

for (const isLineDead of [false, true]) {
  test(`cash for ticked sales is not given back when only the reply is lost${isLineDead ? ', with the line' : ''}`, async ({
    page,
    backend,
    signIn,
    shell,
    history,
  }) => {
    await addOrders(backend, ['unpaid', 'unpaid']);
    await signIn({ at: 'transactionhistory' });
    await history.list.tick('1', '2');
    // Far more replies are dropped than the single resend of the test above could make up for,
    // hence the long timeouts below.
    await backend.dropReply({ path: 'batch/MarkPaid', times: 11 });
    await history.list.batch('Mark paid');
    await shell.answer('Cash');
    if (isLineDead) {
      // The line may go down only after a call has arrived. Otherwise nothing would have been
      // stored, and the payment would not be in doubt.
      await expect.poll(() => backend.calls('batch/MarkPaid')).not.toHaveLength(0);
      await backend.goDown();
      await expect(page.getByRole('dialog', { name: 'Payment may be saved' })).toContainText('$26.00', {
        timeout: 45_000,
      });
      await backend.comeBack();
      // Saving again makes sense only once the page has noticed that the line is back.
      await expect(shell.offlineBanner).toBeHidden({ timeout: 45_000 });
      await shell.answer('Save again');
    }
    await expect(shell.toast('Selected 2 transactions marked paid successfully!')).toBeVisible({ timeout: 45_000 });
    // However often the batch was sent, each order must hold one payment.
    expect((await storedOrders(backend)).map(({ Payments }) => Payments.length)).toEqual([1, 1]);
  });
}

test('debts that cancel each other out are not forgotten when no answer comes', async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  const [, refund] = await addOrders(backend, ['unpaid', 'unpaid']);
  // Turns the second order into a refund: quantity -2 and a total of -13, so that the two ticked
  // orders add up to 0.
  await backend.patch('Transactions', refund.TransactionId, {
    TransactionDetails: refund.TransactionDetails.map((line) => ({ ...line, Quantity: -2 })),
    Calc_TotalDue: -refund.Calc_TotalDue,
  });
  await signIn({ at: 'transactionhistory' });
  await history.list.tick('1', '2');
  await backend.dropReply({ path: 'batch/MarkPaid', times: 11 });
  await history.list.batch('Mark paid');
  await shell.answer('Cash');
  // As above, the batch must have arrived before the line dies. With a sum of 0 there is no cash
  // to speak of, yet the doubt about what was stored must still be shown.
  await expect.poll(() => backend.calls('batch/MarkPaid')).not.toHaveLength(0);
  await backend.goDown();
  await expect(page.getByRole('dialog', { name: 'Payment may be saved' })).toBeVisible({ timeout: 45_000 });
});

test.describe('by card', () => {
  test.use({ company: { cardMethods: true } });

  test('only what is still owing is charged, once, although the first save fails', async ({
    page,
    backend,
    signIn,
    shell,
    history,
  }) => {
    const { list } = history;
    const [, , paidElsewhere] = await addOrders(backend, ['unpaid', 'unpaid', 'unpaid']);
    await signIn({ at: 'transactionhistory' });
    await list.tick('1', '2', '3');
    const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
    // The third order is paid behind the page's back after it was ticked, so 26 has to be charged
    // and not the 39 that the ticked rows suggest.
    await backend.call('PUT', 'Transactions/3', { ...paidElsewhere, Payments: [{ PaymentMethodId, Amount: 13 }] });
    // Only the first save fails. By then the card has been charged, so the second attempt must
    // store the payment without charging again.
    await backend.fail({ path: 'batch/MarkPaid', status: 200, body: { Error: 'Try later' }, times: 1 });

    await list.batch('Mark paid');
    await page.getByRole('button', { name: 'Calculate change' }).click();
    await page.getByRole('spinbutton', { name: 'Amount received' }).fill('30');
    // A card gives no change.
    await shell.answer('Countertop terminal');
    await expect(page.getByRole('dialog', { name: 'Payment not saved' })).toContainText('$26.00 went through');
    await shell.answer('Save again');
    await expect(shell.toast('Selected 2 transactions marked paid successfully!')).toBeVisible();

    const [{ amount, processorRef }, ...more] = await backend.charges();
    // One charge of 26 also shows that the 30 typed as received had no effect on the card.
    expect([amount, more]).toEqual([26, []]);
    // Both orders refer to the same charge, each with its own 13 of it; the third keeps just the
    // payment made elsewhere.
    const share = { Amount: 13, ProcessorRef: processorRef };
    expect((await storedOrders(backend)).map(({ Payments }) => Payments)).toMatchObject([
      [share],
      [share],
      [{ PaymentMethodId }],
    ]);
  });
});

test('a batch leaves out what another till has voided or done since it was ticked', async ({
  backend,
  signIn,
  shell,
  history: { list },
}) => {
  const [voided, done] = await addOrders(backend, ['unpaid', 'unpaid', 'unpaid']);
  await signIn({ at: 'transactionhistory' });
  await list.tick('1', '2', '3');
  // One entry for each of the two shirts, so that the second order is already done in full when
  // the batch runs.
  const Processes = [1, 2].map((Id) => ({ Id, PercentageProcessed: 100 }));
  await backend.call('PUT', 'Transactions/2', {
    ...done,
    TransactionDetails: [{ ...done.TransactionDetails[0], Processes }],
  });
  await list.batch('Mark all done!');
  await shell.answer('Mark done');
  await expect(list.button('All done').first()).toBeDisabled();
  // Two orders with two units each give four entries; the order done elsewhere would have made it
  // six.
  expect(await backend.calls('batch/MarkDone')).toMatchObject([{ body: { Processes: [{}, {}, {}, {}] } }]);

  // Happens after the first batch, while the rows are still ticked, so the payment has to look at
  // the current state and not at the row.
  await backend.patch('Transactions', voided.TransactionId, { TransactionStatuses: [{ Status: 100 }] });
  await list.batch('Mark paid');
  await expect(shell.toast('Skipped 1 - a voided transaction cannot be paid.')).toBeVisible();
  await shell.answer('Cash');
  await expect(shell.toast('Selected 2 transactions marked paid')).toBeVisible();
  // The voided order stays without payment, while the one done elsewhere is still paid.
  expect((await storedOrders(backend)).map(({ Payments }) => Payments.length)).toEqual([0, 1, 1]);
});

test('a batch that was not stored says so, and leaves the rows as they were', async ({
  backend,
  signIn,
  shell,
  history,
}) => {
  const { list } = history;
  await addOrders(backend, ['unpaid']);
  await signIn({ at: 'transactionhistory' });
  await list.tick('1');
  // A reply with status 200 but no body must count as not stored.
  await backend.fail({ path: 'batch/MarkPaid', status: 200, body: null, times: 1 });
  await list.batch('Mark paid');
  await shell.answer('Cash');
  await expect(shell.toast('The transactions could not be saved.')).toBeVisible();

  await list.batch('Mark all done!');
  await shell.answer('Mark done');
  // A batch that succeeds afterwards must not bring the failed payment along: the row is done now,
  // but still due.
  await expect(list.row('1').getByRole('button', { name: 'All done', exact: true })).toBeVisible();
  await expect(list.row('1')).toContainText('Due: $13.00');
  await list.batch('Mark paid');
  await shell.answer('Cash');
  await expect(list.row('1')).toContainText('Paid');
  const [{ Payments, TransactionStatuses }] = await storedOrders(backend);
  expect(Payments).toHaveLength(1);
  // The statuses follow the order in which the batches succeeded: 90 from marking done, then 70
  // from the payment. The failed attempt leaves no trace.
  expect(TransactionStatuses.map(({ Status }) => Status).slice(-2)).toEqual([90, 70]);
});

test('ticked sales are done and collected with one call each, and leave the due list', async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  const { list } = history;
  // Counts from local midnight, so the orders are due today at whatever hour the test runs.
  const minutesIntoToday = (minutes: number) => new Date(new Date().setHours(0, minutes)).toISOString();
  // The fields apply to all orders of a call, so each order gets its own call. Order 1 is due at
  // 00:30, 2 at 00:10 and 3 at 00:20, which sorts them as 2, 3, 1.
  for (const minutes of [30, 10, 20]) await addOrders(backend, ['paid'], { dueAt: minutesIntoToday(minutes) });
  await sendOn(backend, ALL_ITEMS_COLLECTION, 'text', {
    Type: TemplateType.Transaction,
    Template: 'Collected {TransactionId}',
  });
  await signIn({ at: 'transactionhistory' });
  await history.tab('By due date');
  await expect(list.chips).toContainText(['Not done', 'Not voided', 'Not returned']);
  await expect(list.numbers).toHaveText(['2', '3', '1']);

  await list.tick('1', '2');
  await list.batch('Mark all done!');
  await shell.answer('Mark done');
  await expect(list.batchButton('All done')).toBeDisabled();
  await list.batch('Mark all collected!');
  await shell.answer('Mark collected');
  await expect(list.batchButton('All collected')).toBeDisabled();
  // Orders 1 and 2 no longer fit the "Not done" filter, but stay until the list is refreshed, so a
  // further batch can still reach them.
  await expect(list.numbers, 'what is ticked is on show').toHaveText(['2', '3', '1']);

  // The texts go out on their own after the batch, in no promised order, so the test polls and
  // sorts.
  await expect
    .poll(async () => (await backend.outbox()).texts.map((text) => text['Copy']).sort())
    .toEqual(['Collected 1', 'Collected 2']);
  expect((await backend.calls('batch/')).map(({ path }) => path)).toEqual(['batch/MarkDone', 'batch/MarkCollected']);
  const [{ TransactionDetails, TransactionStatuses }] = await storedOrders(backend);
  expect(TransactionDetails).toMatchObject([
    { Processes: [{ Id: 1 }, { Id: 2 }], Collections: [{ Id: 1 }, { Id: 2 }] },
  ]);
  expect(TransactionStatuses.map(({ Status }) => Status).slice(-3)).toEqual([90, 130, 140]);
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(list.numbers).toHaveText(['3']);
});

test('a bulk invoice warns of a voided sale without its counter, and is mailed', async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  // This is the list inside the customer's dialog, not the one on the page behind it.
  const list = new TransactionsList(page.getByRole('dialog'));
  const orders = await addOrders(backend, ['unpaid', 'unpaid', 'unpaid', 'voided', 'quote']);
  await sendOn(backend, NEW_BULK_INVOICE, 'email', {
    Type: TemplateType.CustomerTransactionsList,
    Template: 'Your invoice',
  });
  await signIn({ at: 'transactionhistory' });
  await history.list.row('1').getByRole('button', { name: 'Alice Morgan' }).click();
  await list.tick('1', '2', '3', '5');
  await list.row('4').filter({ hasText: 'Total: $13.00' }).getByRole('checkbox').check();

  await list.batch('Create bulk invoice');
  // Five rows are ticked; the quote drops out here, which leaves the four that the warning counts.
  await expect(shell.toast('Skipped 5 - a quote, an unconfirmed booking or a parked sale is not owed')).toBeVisible();
  await shell.answer('Save');
  await expect(page.getByRole('dialog').last()).toContainText(
    /1 of the 4 transactions on this invoice is voided.*4 \(voided\)/,
  );
  // Goes back to the unsaved invoice, where the voided sale can be taken off; three lines then
  // remain.
  await shell.answer('Cancel');
  const invoiced = page.locator('invoiceNewEdit').getByRole('listitem');
  await invoiced.filter({ hasText: 'Voided' }).getByRole('button', { name: 'Remove from invoice' }).click();
  await shell.answer('Yes');
  await expect(invoiced).toHaveCount(3);
  await shell.answer('Save');
  await expect(shell.toast('Invoice saved successfully')).toBeVisible();
  await expect(list.button('Filters')).toBeVisible();

  const [invoice, ...others] =
    await backend.records<Record<'InvoiceId' | 'TransactionIds' | 'Email', string>>('Invoices');
  expect(others).toEqual([]);
  // The ids are stored as a JSON string. Both sides are sorted, because only the set of orders
  // matters.
  expect((JSON.parse(invoice.TransactionIds) as string[]).sort()).toEqual(
    orders
      .slice(0, 3)
      .map((order) => order.TransactionId)
      .sort(),
  );
  await expect.poll(async () => JSON.stringify((await backend.outbox()).emails)).toContain(invoice.Email);

  // Even with the invoice dated a month back, order 1 must be recognised as billed, and cancelling
  // must not leave a second invoice.
  await backend.patch('Invoices', invoice.InvoiceId, { InvoiceDate: dayjs().subtract(1, 'month') });
  await list.tick('1');
  await list.batch('Create bulk invoice');
  await shell.answer('Save');
  await expect(page.getByRole('dialog', { name: 'Billed already' })).toContainText('1 on invoice 1.');
  await shell.answer('Cancel');
  expect(await backend.records('Invoices')).toHaveLength(1);
});

test('a customer is not billed unasked for what others have ordered', async ({
  page,
  backend,
  signIn,
  shell,
  history,
}) => {
  await addOrders(backend, ['unpaid']);
  // Order 1 is Alice's and order 2 Ben's. The invoice goes to Ben, so the question has to name
  // order 1 as someone else's.
  const [{ TransactionId }] = await addOrders(backend, ['unpaid'], { customer: 'Ben Carter' });
  await signIn({ at: 'transactionhistory' });
  await history.list.tick('1', '2');
  await history.list.batch('Create bulk invoice');
  await shell.answer('Save');
  await expect(page.getByRole('dialog', { name: 'Orders of other customers' })).toContainText(
    /This bills Ben Carter .*1 \(Alice Morgan\)Remove/,
  );
  await shell.answer('Cancel');

  const others = page.locator('invoiceNewEdit').getByRole('listitem').filter({ hasText: 'Alice Morgan' });
  await others.getByRole('button', { name: 'Remove from invoice' }).click();
  await shell.answer('Yes');
  await expect(others).toHaveCount(0);
  await shell.answer('Save');
  await expect(shell.toast('Invoice saved successfully')).toBeVisible();
  expect(await backend.records('Invoices')).toMatchObject([{ TransactionIds: JSON.stringify([TransactionId]) }]);
});
