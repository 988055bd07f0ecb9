/*
 * Takes pickups and deliveries through the calendar: placed from the pay page, converted, marked
 * done and collected, or dragged to another person and time. The page does the work, and the
 * stored sales tell at the end whether its times and people arrived. In the calendar the cashier's
 * trips stand under Chloe and the manager's under Marco. Orders, permissions and register settings
 * that a test needs are put in the backend before it signs in.
 */
import { pickTime } from '../../pages/staff';
import { expectInView, PHONE } from '../phone/thumb';
import { addOrder, at, expect, type Sale, test } from './fixtures';

const [EDIT_TRANSACTION, VIEW_DETAIL, SEE_TOTALS] = [300, 344, 354];
/**
 * Counted from Sunday as 0, as JavaScript's getDay does.
 */
const THURSDAY = 4;

test('a pickup & delivery is placed from the pay page, then converted, done and collected from its card @abroad @main', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  await signIn();
  await till.cart.saleMenu('Transaction type', 'Pickup & Delivery');
  await till.cart.chooseCustomer('Alice Morgan');
  await till.grid.showLayout('Alterations');
  await till.grid.pick('Hem trousers');
  await till.cart.pay();
  // The same steps for both sides, each with its own region on the pay page. The sale is paid only
  // after both times are chosen.
  for (const [side, time] of [
    ['Pickup', '10:00 AM'],
    ['Delivery', '03:00 PM'],
  ]) {
    const details = page.getByRole('region', { name: `${side} details:` });
    await details.getByRole('button', { name: 'Update in calendar' }).click();
    if (side === 'Delivery') await expect(calendar.cards).toHaveCount(1);
    await calendar.choose('Day');
    await calendar.button('Today').click();
    await calendar.slot('Chloe', time).click();
    // An array with one pattern also demands that the column has exactly one card. In the second
    // round that is "New delivery : 03:00 PM".
    await expect(calendar.cardsOf('Chloe')).toHaveText([new RegExp(`New ${side.toLowerCase()} ?: ${time}`)]);
    await calendar.close();
    await expect(details).toContainText(time);
  }
  await till.pay.cash();
  await till.summary.finish();

  await calendar.open('Pickups & Delivery');
  // Chloe has both trips, so the text has to tell the pickup from the delivery.
  await calendar
    .cardsOf('Chloe')
    .filter({ hasText: /Pickup - .* : 10:00 AM/ })
    .click();
  await shell.answer('Convert to invoice');
  await expect(till.cart.lines).toHaveCount(1);
  await till.cart.pay();
  const due = page.getByRole('region', { name: 'Due date time' });
  // The due time stands at the delivery's 03:00 PM. Moving it to 16:00 takes the delivery along,
  // which the details show as 04:00 PM.
  await due.getByRole('button', { name: '03:00 PM' }).click();
  await pickTime(page, '16:00');
  await expect(page.getByRole('region', { name: 'Delivery details:' })).toContainText('04:00 PM');
  await expect(page.getByRole('button', { name: 'Update in calendar' })).toBeHidden();
  // The calendar has a row for each week that is left of the month.
  await page.setViewportSize({ ...PHONE.viewport, height: 800 });
  await expectInView(till.pay.button('Save'));
  // The phone's width serves only the check above; the rest runs at desktop size again.
  await page.setViewportSize({ width: 1280, height: 800 });
  await till.pay.save();
  await till.summary.finish();

  await calendar.open('Pickups & Delivery');
  await calendar.choose('Delivery');
  await calendar.toggleFilter('Done only');
  await calendar.cards.click();
  await shell.answer('Mark all done');
  await shell.answer('Mark done');
  await expect(page.locator('pickup-delivery-detail')).toBeHidden();
  await calendar.choose('Pickup & Delivery');
  await calendar
    .cardsOf('Chloe')
    .filter({ hasText: /Delivery - .*: 04:00 PM/ })
    .click();
  await shell.answer('Mark all delivered / collected by customer');
  await till.settlement.root.getByRole('button', { name: /^Mark collected/ }).click();
  await expect(calendar.cards).toHaveCount(0);
  // Both times are the 16:00 chosen at conversion, not the 15:00 of the slot that was clicked
  // first.
  expect(await backend.sales()).toMatchObject([
    { TransactionType: 0, Calc_TotalItemCollected: 1, DueDateTime: at(16), DeliveryDateTime: at(16) },
  ]);
});

test('goods that nobody tracks stay on the calendar until they are delivered, for which there must be some', async ({
  page,
  backend,
  signIn,
  shell,
  till,
  calendar,
}) => {
  // One object for three trips: the delivery of both orders and the pickup of the second.
  const delivery = { at: at(15), by: backend.users.cashier.userId, address: '5 Wattle Glebe' };
  await addOrder(backend, { lines: [{ item: 'Cedar hanger' }], state: 'paid', delivery });
  // Without lines there is nothing to hand over, which is the case that the end of the test looks
  // at.
  await addOrder(backend, { type: 3, lines: [], pickup: delivery, delivery });
  await signIn();
  await calendar.open('Pickups & Delivery');
  await calendar.choose('Delivery');
  await calendar.cardsOf('Chloe').click();
  await shell.answer('Mark all delivered / collected by customer');
  await till.settlement.root.getByRole('button', { name: 'Mark collected' }).click();
  await expect(calendar.cards).toHaveCount(0);

  // Before the switch no card is left, and after it the order without lines shows, so the filter
  // had held it back.
  await calendar.toggleFilter('Done only');
  await calendar.cards.click();
  // Proves that the detail is open. The check for a hidden button below would also pass on a page
  // that has not drawn it yet.
  await expect(page.getByRole('button', { name: 'Update delivery' })).toBeVisible();
  await expect(page.getByRole('button', { name: /^Mark all/ })).toBeHidden();
});

test('the back arrow saves a moved pickup, whose delivery waits for the van, but not for a role that may not edit', async ({
  page,
  backend,
  signIn,
  shell,
  pinPad,
  calendar,
}) => {
  await backend.setPermissions('Cashier', { [EDIT_TRANSACTION]: false, [VIEW_DETAIL]: false, [SEE_TOTALS]: false });
  // The register keeps this setting as JSON text, hence the stringify inside the patch.
  await backend.patch('Registers', 'Front counter', {
    DeliveryDateTimeDelay: JSON.stringify({ SkipDays: [THURSDAY] }),
  });
  // The delivery copies this and differs only in its hour, 11:00 against 10:00.
  const pickup = { at: at(10), by: backend.users.cashier.userId, address: '5 Wattle Glebe' };
  await addOrder(backend, { type: 3, pickup, delivery: { ...pickup, at: at(11) } });
  await signIn({ as: 'cashier' });
  await calendar.open('Pickups & Delivery');
  await expect(calendar.footer('Chloe')).toHaveText(/Quantity: 1\s*$/);
  // The drag opens the detail with the new place filled in. Saving is left to the button or the
  // back arrow.
  await calendar.drag(calendar.cards, calendar.slot('Marco', '12:00 PM'));
  await expect(page.getByRole('button', { name: 'Update pickup' })).toBeDisabled();
  await expect(page.getByRole('button', { name: 'View transaction' })).toBeHidden();
  await shell.answer('Back');
  await expect(calendar.cardsOf('Chloe')).toHaveText([/10:00 AM/]);
  // Asked once the card is back at 10:00 under Chloe, so the arrow has done its work and a PUT
  // would be in the list.
  expect((await backend.calls()).filter(({ method }) => method === 'PUT')).toEqual([]);

  await calendar.close();
  await shell.switchUser();
  // The same drag once more, now by the owner, for whom the back arrow does save.
  await pinPad.enter(backend.users.owner.pin);
  await calendar.open('Pickups & Delivery');
  await calendar.drag(calendar.cards, calendar.slot('Marco', '12:00 PM'));
  await shell.answer('Back');
  await expect(shell.toast(/Delivery of A1 is now on Fri .* 11:00 AM/)).toBeVisible();
  await expect(calendar.cardsOf('Marco')).toHaveText([/12:00 PM/]);
  // A pickup at 12:00 overtakes the delivery at 11:00 the same day. The next 11:00 falls on
  // Thursday, which the register skips, so it becomes Friday, two days on: at(11, 2).
  expect(await backend.sales<Sale>()).toMatchObject([
    { PickupDateTime: at(12), PickupBy: backend.users.manager.userId, DeliveryDateTime: at(11, 2) },
  ]);
});
