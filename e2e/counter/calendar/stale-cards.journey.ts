import { STATUS } from '../saved-transaction/fixtures';
import { addBooking, at, expect, test } from './fixtures';

const EDIT_COMPLETED = 301;

test('an order that another till has voided or deleted is neither moved nor converted from its card', async ({
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  const orders = [];
  for (const hour of [9, 11, 13, 15]) orders.push(await addBooking(backend, hour));
  const [moved, converted, due, deleted] = orders;
  for (const { TransactionId } of [due, deleted])
    await backend.patch('Transactions', TransactionId, { DueDateTime: at(10) });
  const voidElsewhere = ({ TransactionId }: typeof due) =>
    backend.patch('Transactions', TransactionId, { TransactionStatuses: [{ Status: STATUS.VOIDED }] });
  await signIn();

  await calendar.open('Transactions due');
  await expect(calendar.cards).toHaveCount(2);
  await voidElsewhere(due);
  await backend.call('POST', 'Transactions/DeleteTransaction', { TransactionId: deleted.TransactionId });
  for (const remaining of [1, 0]) {
    await calendar.cards.first().click();
    await expect(calendar.cards).toHaveCount(remaining);
  }
  await calendar.close();

  await calendar.open('Bookings');
  await expect(calendar.cards).toHaveCount(2);
  for (const order of [moved, converted]) await voidElsewhere(order);
  await calendar.cards.filter({ hasText: '09:00 AM' }).click();
  await shell.answer('Update booking');
  await expect(calendar.cards).toHaveCount(1);
  await calendar.cards.click();
  await shell.answer('Convert to invoice');
  await expect(shell.toast('a completed or voided transaction')).toBeVisible();
  await expect(till.cart.lines).toHaveCount(0);
});

test('converting a completed booking from its card takes the right that the menu asks for', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
}) => {
  await backend.setPermissions('Cashier', { [EDIT_COMPLETED]: false });
  const { TransactionId } = await addBooking(backend, 9);
  await backend.patch('Transactions', TransactionId, { TransactionStatuses: [{ Status: STATUS.COMPLETED }] });
  await signIn({ as: 'cashier' });
  await calendar.open('Bookings');
  await calendar.cards.click();
  await shell.answer('Convert to invoice');
  await expect(shell.toast('a completed or voided transaction')).toBeVisible();
  await expect(page.locator('booking-detail')).toBeVisible();
});
