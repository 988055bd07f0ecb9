/*
 * Sets up a weekly pickup and delivery order in the cart, moves the backend forward and compares
 * the orders it made with the times the pay page had shown. Those times are read from the screen
 * before the schedule exists. Comparison is by text, so both sides need the same date format.
 */
import dayjs from 'dayjs';
import { expect, test } from '../../fixtures';
import { pickTime } from '../../pages/staff';
import { ringUp } from '../checkout/sales';

/**
 * Has to match the pay page's own format, or equal times would differ as text.
 */
const SHOWN = 'DD/MM/YYYY hh:mm A';

interface Order {
  PickupDateTime: string;
  DeliveryDateTime: string;
}

test('the orders of a schedule that starts later come when the pay page said, and at that hour of each week @abroad', async ({
  page,
  backend,
  signIn,
  shell,
  till,
}) => {
  await signIn();
  await till.cart.saleMenu('Transaction type', 'Pickup & Delivery');
  await ringUp(till, 'Alterations', ['Hem trousers'], 'Alice Morgan');
  const promised = async (trip: string) => {
    const button = page
      .getByRole('region', { name: `${trip} details:` })
      .getByRole('button', { name: /\d:\d\d [AP]M/ });
    // The button's text may begin with the word event, which is cut off to leave the date and
    // time.
    return (await button.innerText()).replace(/^event\s*/, '');
  };
  const [pickup, delivery] = [await promised('Pickup'), await promised('Delivery')];
  await till.cart.saleMenu('Create recurring transaction');
  await page.getByRole('textbox', { name: / name/ }).fill('Weekly trousers');
  await page.getByLabel('Interval days').fill('7');
  await page.getByText('Start date:').locator('..').getByRole('button').click();
  const marked = page.locator('.mat-calendar-body-active');
  // Moves the calendar's active day on to tomorrow.
  await marked.press('ArrowRight');
  // It may be in the next month, which is drawn first.
  await marked.getByText(String(dayjs().add(1, 'day').date()), { exact: true }).click();
  await pickTime(page, '07:05');
  await shell.answer('Done');
  await expect(shell.toast('Recurring transaction created successfully')).toBeVisible();

  // The first order is due after a day and the next ones every 7 days, so days 1, 8 and 15 fall
  // within 16.
  await backend.advance(16);
  const orders = await backend.sales<Order>();
  // The index from map is the week number. Taking that many weeks off brings the second and third
  // order back to the first one's date, so all three must read the same. Calendar weeks keep the
  // local hour, even across a clock change.
  const shown = ({ PickupDateTime, DeliveryDateTime }: Order, week: number) =>
    [PickupDateTime, DeliveryDateTime].map((date) => dayjs(date).subtract(week, 'weeks').format(SHOWN));
  expect(orders.map(shown)).toEqual(Array(3).fill([pickup, delivery]));
});
