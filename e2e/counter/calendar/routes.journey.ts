/*
 * Takes a driver's deliveries from a calendar column to a calculated route on the map, and checks
 * what that costs in prepaid credits. The tests add finished orders through the backend, start the
 * calculation from Chloe's column, and read the outcome from the map, the messages or the
 * backend's records. Orders are numbered from 1 as their addresses are given, and those numbers
 * name the stops. Some replies are lost or refused on purpose, to show that a credit or a charge
 * is not taken twice.
 */
import type { TestCompany } from '@backend/testing/controls-client';
import type { Page } from '@playwright/test';
import { CardEntry } from '../../pages/card-entry';
import { expectAccessible } from '../../screen-checks';
import { STATUS } from '../saved-transaction/fixtures';
import { addOrder, at, expect, type Sale, test } from './fixtures';

/** From the farthest to the nearest. */
const SUBURBS = ['Mosman', 'Balmain', 'Glebe', 'Pyrmont'];

/** Finished orders that Chloe delivers today. They are numbered as they are given. */
async function addDeliveries(backend: TestCompany, addresses: (string | object)[]): Promise<void> {
  // Added one by one, since parallel requests could be numbered in any order. Delivery times rise
  // by a quarter of an hour, 9:00, 9:15 and so on, while the times of sale fall by a minute, 9:00,
  // 8:59, so number and time of sale run opposite ways.
  for (const [index, address] of addresses.entries()) {
    const delivery = { at: at(9 + index / 4), by: backend.users.cashier.userId, address };
    await addOrder(backend, { lines: [{ item: 'Shirt' }], state: 'ready', at: at(9 - index / 60, -1), delivery });
  }
}

const inSuburbs = SUBURBS.map((suburb) => `5 Wattle ${suburb}`);
const setBalance = (backend: TestCompany, PrePaidRouteCalculationBalance: number) =>
  backend.patch('Companies', backend.companyId, { PrePaidRouteCalculationBalance });
const balance = async (backend: TestCompany) =>
  (await backend.record('Companies', backend.companyId))['PrePaidRouteCalculationBalance'];

/** The orders' numbers, in the order in which the drawn line passes their markers. */
function drivingOrder(page: Page): Promise<(string | undefined)[]> {
  // The function runs in the browser and can use nothing from outside itself. With no line drawn
  // it gives an empty list, and a corner without a marker gives undefined.
  return page.locator('local-map').evaluate((map) => {
    const markers = [...map.querySelectorAll<HTMLElement>('.marker')];
    // The first and last corners are the start and the return, not stops.
    const corners = [...(map.querySelector<SVGPolylineElement>('.route')?.points ?? [])].slice(1, -1);
    // Less than one unit apart counts as the same place, which allows for rounding.
    const isAt = ({ style }: HTMLElement, { x, y }: DOMPoint) =>
      Math.hypot(parseFloat(style.left) - x, parseFloat(style.top) - y) < 1;
    return corners.map((corner) =>
      markers
        .find((marker) => isAt(marker, corner))
        ?.ariaLabel?.split(' ')
        .at(-1),
    );
  });
}

test('each route takes one credit, and the kept one none', async ({ page, backend, signIn, shell, till, calendar }) => {
  await addDeliveries(backend, [...inSuburbs, { StreetName: 'Nowhere Lane' }]);
  await setBalance(backend, 5);
  await signIn();
  await calendar.open('Pickups & Delivery');
  await calendar.menu('Chloe', 'Calculate route');
  await expect(page.getByText('18 Quay Street')).toHaveCount(2);
  await expect(page.getByRole('checkbox', { name: 'Nowhere Lane' })).toBeDisabled();
  await expectAccessible(page, 'calculate-route');
  await shell.answer('Calculate optimized route');
  await expect(shell.toast('Route calculated successfully. Remaining balance: 4')).toBeVisible();
  // Four stops, and one marker for the address that is both start and end.
  await expect(calendar.markers).toHaveCount(5);
  // Nearest first: Pyrmont is order 4 and Mosman order 1.
  expect(await drivingOrder(page)).toEqual(['4', '3', '2', '1']);
  await expectAccessible(page, 'map');

  await calendar.back();
  await calendar.menu('Chloe', 'Calculate route');
  await shell.answer('Cancel last route');
  await page.getByRole('checkbox', { name: 'Re-arrange the destinations' }).check();
  const rows = page.locator('calculate-route').getByRole('listitem');
  await page.getByRole('button', { name: 'Move 1' }).hover();
  await page.mouse.down();
  // Mosman is dropped 50 pixels below the top of the second row. Moving in steps sends the pointer
  // events in between, as a real drag does.
  const second = await rows.nth(1).boundingBox();
  await page.mouse.move(second?.x ?? 0, (second?.y ?? 0) + 50, { steps: 10 });
  await page.mouse.up();
  await expect(rows.nth(1)).toContainText('Mosman');
  // The reply is lost once. The route must still be drawn, and the balance falls from 4 to 3, not
  // to 2.
  await backend.dropReply({ path: 'googlemaps', times: 1 });
  await shell.answer('Calculate route');
  await expect.poll(() => drivingOrder(page)).toEqual(['2', '1', '3', '4']);
  await expect.poll(() => balance(backend)).toBe(3);

  await calendar.button('Delivery - 1').click();
  await expect(page.locator('pickup-delivery-view')).toContainText(/5 Wattle Street, Mosman.*Chloe Nguyen/s);
  await shell.answer('Send email');
  await page.getByRole('menuitem', { name: 'Ready to collect' }).click();
  await expect.poll(async () => (await backend.outbox()).emails).toHaveLength(1);
  await shell.answer('Back');

  // Showing a column leaves the kept route alone, and a collection from a card reaches its stop.
  await calendar.back();
  await calendar.menu('Chloe', 'Show on map');
  await expect(calendar.markers).toHaveCount(4);
  expect(await drivingOrder(page)).toEqual([]);
  await calendar.back();
  await calendar.cards.filter({ hasText: 'Delivery - 1' }).click({ position: { x: 10, y: 4 } });
  await shell.answer('Mark all delivered / collected by customer');
  await till.settlement.root.getByRole('button', { name: /^Mark collected/ }).click();
  await expect(calendar.cards).toHaveCount(4);
  await calendar.close();
  await calendar.open('Pickups & Delivery');
  // Taking up the kept route brings back the same line, and the balance stays at 3.
  await shell.answer('Yes, continue');
  await expect(calendar.button('Delivery - 1').locator('img')).toHaveAttribute('src', /deliverytruckchecked/);
  // The dot matters, because the checked picture's name begins with the same letters.
  await expect(calendar.button('Delivery - 2').locator('img')).toHaveAttribute('src', /deliverytruck\.png/);
  expect(await drivingOrder(page)).toEqual(['2', '1', '3', '4']);
  expect(await balance(backend)).toBe(3);
});

test('a stop shows where its order goes by now, and that it has been voided', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
}) => {
  await addDeliveries(backend, inSuburbs.slice(0, 2));
  await setBalance(backend, 1);
  await signIn();
  await calendar.open('Pickups & Delivery');
  await calendar.menu('Chloe', 'Calculate route');
  await shell.answer('Calculate optimized route');
  await expect(calendar.markers).toHaveCount(3);

  // Sorted by number, so the first is Mosman and the second Balmain.
  const [moved, voided] = (await backend.sales<Sale>()).sort((a, b) => Number(a['Id']) - Number(b['Id']));
  const { DeliveryAddress } = voided;
  // The route is already drawn when order 1 gets Balmain's address and a time of 15:00, so its
  // stop can show them only by reading the order afresh.
  await backend.patch('Transactions', moved.TransactionId, { DeliveryAddress, DeliveryDateTime: at(15) });
  await backend.patch('Transactions', voided.TransactionId, { TransactionStatuses: [{ Status: STATUS.VOIDED }] });
  const stop = page.locator('pickup-delivery-view');
  await calendar.button('Delivery - 1').click();
  await expect(stop).toContainText(/5 Wattle Street, Balmain.*03:00 PM/s);
  await shell.answer('Back');
  await calendar.button('Delivery - 2').click();
  await expect(stop).toContainText('This order has been voided or returned.');
});

test('a route needs a start and at most 25 stops, and a failed one costs nothing', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
  alerts,
}) => {
  // One far address and 25 near ones make 26 stops, one too many.
  const melbourne = { StreetName: 'Far Road', Latitude: -37.8, Longitude: 144.9 };
  await addDeliveries(backend, [melbourne, ...Array.from({ length: 25 }, (_, house) => `${house + 1} Ocean Glebe`)]);
  await setBalance(backend, 1);
  // With the position lookup cut off, both ends have to be entered by hand.
  await page.route('**/api/maps/position', (request) => request.abort());
  await signIn();
  await calendar.open('Pickups & Delivery');
  await calendar.menu('Chloe', 'Calculate route');

  // The button is checked before each address, which shows that one end alone is not enough.
  for (const end of ['Start from', 'Return to']) {
    await expect(page.getByRole('button', { name: 'Calculate optimized route' })).toBeDisabled();
    await shell.answer(`Edit address: ${end}`);
    await page.getByRole('dialog', { name: 'Search address' }).getByRole('combobox').fill('1 Wattle Pyrmont');
    await page.getByRole('option', { name: /Wattle/ }).click();
  }
  await shell.answer('Calculate optimized route');
  await shell.answer('OK, I will unselect');
  // The name matches any part of a label: 25 Ocean fits one house, while 5 Ocean would fit houses
  // 5, 15 and 25. The far address stays ticked, and the directions fail.
  await page.getByRole('checkbox', { name: '25 Ocean' }).uncheck();
  await shell.answer('Calculate optimized route');
  await expect.poll(() => alerts).toEqual(['Directions request failed due to ZERO_RESULTS']);
  // An empty list shows that the failure came before anything was asked of the backend's
  // googlemaps path.
  expect(await backend.calls('googlemaps')).toEqual([]);
});

test('credit is bought once, whatever becomes of the invoice’s reply and of the window', async ({
  page,
  backend,
  signIn,
  shell,
  calendar,
}) => {
  await addDeliveries(backend, inSuburbs.slice(0, 1));
  const refuseInvoice = () =>
    backend.fail({ path: 'Transactions', method: 'POST', status: 200, body: { Error: 'Busy' }, times: 1 });
  // Signing in again begins anew, as after a closed window. No balance has been set, so the
  // calculation leads to the offer to buy.
  const startWithoutCredit = async () => {
    await signIn();
    await calendar.open('Pickups & Delivery');
    await calendar.menu('Chloe', 'Calculate route');
    await shell.answer('Calculate optimized route');
  };
  await startWithoutCredit();
  await shell.answer('Buy');
  await shell.answer('$20.00 - Buy now');

  const card = new CardEntry(page);
  await card.payWith('4000 0000 0000 0002');
  await expect(card.dialog).toContainText('Your card was declined.');
  expect(await backend.purchases()).toEqual({ charged: [], invoiced: [] });

  // The card is charged here but the invoice refused, so the money is taken and the credit not yet
  // given.
  await refuseInvoice();
  await card.payWith();
  await expect(page.getByText('Your card was charged $20.00, but')).toBeVisible();
  await startWithoutCredit();
  // Buying after the restart must take up the paid purchase and send its invoice, without a second
  // charge. The invoice is refused once more, hence the choice to send again or buy another.
  await refuseInvoice();
  await shell.answer('Buy');
  await expect(page.getByRole('button', { name: 'Buy another' })).toBeVisible();
  // This time the reply is lost, and the invoice must still be recorded just once.
  await backend.dropReply({ path: 'Transactions', method: 'POST', times: 1 });
  await shell.answer('Send again');
  await expect(shell.toast('You have now 100 route calculations credits')).toBeVisible();
  expect(await backend.purchases()).toEqual({ charged: [20], invoiced: [20] });

  // The 100 credits bought, less one for this route, leave 99.
  await shell.answer('Calculate optimized route');
  await expect(shell.toast('Remaining balance: 99')).toBeVisible();
});
