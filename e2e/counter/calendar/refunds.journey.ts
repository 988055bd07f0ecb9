/*
 * Checks what a refund leaves behind: which work still counts, what the customer owes, which
 * messages go out and which cards stay on the calendar. Message actions are set up before the
 * orders are added, and the backend's outbox is read for the texts afterwards. A refund starts as
 * a cart with the lines of the order, so deleting a line there means that the customer keeps it.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import { TemplateType } from '@core/configuration/template-type';
import { TriggerAction } from '@model/templates/trigger-action';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { sendOn } from '../transaction-list/orders';
import { addOrder, at, expect, test } from './fixtures';

const READY = { Type: TemplateType.Transaction, Template: 'Ready. Your account: {OutstandingBalance}' };

const texts = async (backend: TestCompany) => (await backend.outbox()).texts.map(({ Copy }) => Copy);

test('a ruined garment is refunded, and the rest of the order is ready, delivered and owed for', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  await sendOn(backend, TriggerAction.TRANSACTION_DONE, 'text', READY);
  // This unpaid order is where the $168.00 comes from: 14 pieces at $12.00. The order below is
  // paid and adds nothing to the debt.
  await addOrder(backend, { lines: [{ item: 'Trousers', quantity: 14 }], at: at(7, -1) });
  const address = '5 Wattle Glebe';
  await addOrder(backend, {
    lines: [{ item: 'Shirt', quantity: 2 }, { item: 'Suit 2 piece Dry clean' }],
    state: 'paid',
    at: at(7),
    pickup: { at: at(7), address },
    delivery: { at: at(15), by: backend.users.cashier.userId, address },
  });
  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice');
  await dialog.process('Shirt', 1, 2);
  await shell.answer('Mark done');
  await expect(dialog.line('Shirt')).toContainText('100% processed');

  await dialog.choose('Refund / Return');
  // Taking the shirts out of the refund leaves the suit to be paid back. The shirts are done
  // already, so nothing in the order is left to do and the message goes out.
  await page.getByRole('button', { name: 'Delete Shirt' }).click();
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.title.waitFor();
  await expect.poll(() => texts(backend)).toEqual(['Ready. Your account: $168.00']);

  await calendar.open('Pickups & Delivery');
  await calendar.choose('Delivery');
  await expect(calendar.cardsOf('Chloe')).toHaveText(/Delivery - .*: 03:00 PM/);
});

test('whoever owes is told how much when all is done', async ({ page, backend, signIn, shell, calendar }) => {
  await sendOn(backend, TriggerAction.TRANSACTION_DONE, 'text', READY);
  await addOrder(backend, { lines: [{ item: 'Trousers', quantity: 14 }], at: at(7) });
  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice');
  await dialog.choose('Mark all done!');
  await shell.answer('Mark done');
  await expect.poll(() => texts(backend)).toEqual(['Ready. Your account: $168.00']);
  await expect(calendar.root).toBeHidden();
});

test('of two appointments the refunded one leaves the calendar, and nobody is reminded of it', async ({
  page,
  backend,
  signIn,
  till,
  calendar,
}) => {
  await sendOn(backend, TriggerAction.ADD_NEW_TRANSACTION, 'text', {
    Type: TemplateType.Transaction,
    Template: 'See you at {BookingStartTime}',
  });
  // The id of the action is read back from the register, which keeps its actions as JSON text.
  const { Actions } = await backend.record('Registers', 'Front counter');
  const [actionId] = JSON.parse(String(Actions)) as [string];
  const ExtraData = JSON.stringify({ TransactionType: 2, ActionEvent: 1, Delay: { Days: 60 } });
  await backend.patch('Actions', actionId, { ExtraData });
  const bookedWith = backend.users.manager.userId;
  await addOrder(backend, {
    type: 2,
    state: 'paid',
    at: at(7),
    lines: [
      { item: 'Shorten sleeves', bookedAt: at(10), bookedWith },
      { item: 'Hem trousers', bookedAt: at(11), bookedWith },
    ],
  });
  await signIn();
  const dialog = new TransactionDialog(page);
  await dialog.open('Alice');
  await dialog.choose('Refund / Return');
  // The 11:00 booking is kept, so the one at 10:00 is refunded and its card has to go.
  await page.getByRole('button', { name: 'Delete Hem trousers' }).click();
  await till.cart.pay();
  await till.pay.cash();
  await till.summary.finish();

  await calendar.open('Bookings');
  await expect(calendar.cardsOf('Marco')).toHaveText(/11:00 AM/);
  // With a delay set, neither the sale nor the refund may send a text at once.
  expect(await texts(backend)).toEqual([]);
});
