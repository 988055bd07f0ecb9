/*
 * Takes payment on an order that has been changed in the back-end since the page loaded it. Each
 * test starts on the open settlement of one $12.00 order, alters the stored order through
 * changeElsewhere without the page knowing, and pays or saves before or after that. The checks are
 * that the card is charged once, that the other till's change survives, and that the cashier is
 * told when the order has changed under a charge.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { expectCharged } from '../../payments/card-sale';
import { addOrder, ALICE, expect, STATUS, statuses, type StoredSale, test } from '../saved-transaction/fixtures';
import { books } from './sales';

test.use({ company: { cardMethods: true } });

const TROUSERS = { lines: [{ item: 'Trousers' }] };

/**
 * Plays the other till: reads the stored order, lays the change over it and puts the whole back.
 * The spread is shallow, so a list such as Payments replaces the stored one entirely. It works on
 * the first sale, so an order must be stored before the call.
 */
async function changeElsewhere(backend: TestCompany, change: (stored: StoredSale) => object): Promise<void> {
  const [{ TransactionId }] = await backend.sales<StoredSale>();
  const stored = await backend.record<StoredSale>('Transactions', TransactionId);
  await backend.call('PUT', 'Transactions/1', { ...stored, ...change(stored) });
}

test.beforeEach(async ({ backend, signIn, dialog, till }) => {
  await addOrder(backend, TROUSERS);
  await signIn();
  await dialog.open(ALICE);
  await dialog.choose('Pay');
  // Waits until the page has loaded the order, so that a later change is sure to leave it with the
  // older version.
  await expect(till.settlement.due).toHaveText('$12.00');
});

test('a card is charged while another till adds to the order: the rest is asked for', async ({
  page,
  backend,
  shell,
  till: { settlement },
}) => {
  // Two at $12.00 come to $24.00. The card is charged the $12.00 that the page knew of, which
  // leaves $12.00 owing.
  await changeElsewhere(backend, ({ TransactionDetails: [line] }) => ({
    TransactionDetails: [{ ...line, Quantity: 2 }],
  }));
  await settlement.by('Pay terminal');
  await expect(page.getByRole('dialog', { name: 'Transaction changed' })).toContainText('$12.00 is still owing.');
  await shell.answer('OK');

  // Another change falls between the two payments, and saving the cash must not lose the note.
  await changeElsewhere(backend, () => ({ Notes: 'No starch' }));
  await settlement.cash(12);
  await expect(settlement.button('Finish')).toBeEnabled();
  await expect(settlement.windowPayments).toHaveCount(2);
  await expectCharged(backend, [12]);
  expect(await books(backend)).toMatchObject([{ paid: [12, 12], statuses: expect.arrayContaining(['PAID']) }]);
  expect(await backend.sales()).toMatchObject([{ Notes: 'No starch' }]);
});

test('a card is charged while another till takes cash: both are kept, and the cashier is told', async ({
  page,
  backend,
  shell,
  till: { settlement },
}) => {
  const { PaymentMethodId } = await backend.record('PaymentMethods', 'Cash');
  // 5 in cash and 12 on the card make 17 against 12 due, hence $5.00 too much.
  await changeElsewhere(backend, () => ({ Payments: [{ PaymentMethodId, Amount: 5 }] }));
  await settlement.by('Pay terminal');
  await expect(page.getByRole('dialog', { name: 'Transaction changed' })).toContainText('overpaid by $5.00');
  await shell.answer('OK');
  await settlement.finish();
  expect(await books(backend)).toMatchObject([{ paid: [5, 12] }]);
});

test('a card is charged while another till voids the order: it is recorded, and the order stays void', async ({
  page,
  backend,
  shell,
  till: { settlement },
}) => {
  await changeElsewhere(backend, () => ({ TransactionStatuses: [{ Status: STATUS.VOIDED }] }));
  await settlement.by('Pay terminal');
  await expect(page.getByRole('dialog', { name: 'Transaction changed' })).toContainText('It has been voided.');
  await shell.answer('OK');
  await settlement.finish();
  await expectCharged(backend, [12]);
  // VOIDED must stand alone: the payment may not add a status such as PAID.
  expect(await statuses(backend)).toEqual([[STATUS.VOIDED]]);
});

test('a save whose reply was lost is not stored twice after another till has worked on the order', async ({
  page,
  backend,
  till: { settlement },
}) => {
  await page.route('**/*', async (route) => {
    const request = route.request();
    // A PUT may go out as such or be wrapped in the body of another request, so both forms are
    // caught and the rest passes.
    if (request.method() !== 'PUT' && !request.postData()?.includes('"method":"PUT"')) return route.fallback();
    // The call does reach the back-end and only its reply is replaced, so the order is stored
    // while the page still offers "Save".
    await route.fulfill({ response: await route.fetch(), body: 'null' });
  });
  await settlement.by('Pay terminal');
  await expect(settlement.button('Save')).toBeEnabled();
  await page.unrouteAll();

  // By the time the page tries again, its lost save is no longer the latest change to the order.
  await changeElsewhere(backend, () => ({ Notes: 'No starch' }));
  await settlement.button('Save').click();
  await settlement.finish();
  await expectCharged(backend, [12]);
  // A second PAID would mean that the repeated save was stored as well.
  expect((await books(backend))[0].statuses.filter((status) => status === 'PAID')).toHaveLength(1);
});

test('the pay page keeps a charged card too, and shows the newer version before saving', async ({
  page,
  backend,
  shell,
  till,
}) => {
  await till.settlement.button('More options').click();
  await till.cart.pay();
  await changeElsewhere(backend, () => ({ Notes: 'No starch' }));
  // The first press ends in the dialog, the second goes on to the summary. Both together may
  // charge the card only once.
  await till.pay.by('Pay terminal');
  await expect(page.getByRole('dialog', { name: 'Transaction changed' })).toBeVisible();
  await shell.answer('OK');

  await till.pay.by('Pay terminal');
  await expect(page).toHaveURL(/transact\/summary/);
  await expectCharged(backend, [12]);
  expect(await backend.sales()).toMatchObject([{ Notes: 'No starch' }]);
});
