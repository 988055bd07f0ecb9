/*
 * Runs the map, the credit card and the booking dialog in a real browser page, with LocalMaps
 * standing in for the Maps service. A test signs in first, since that sets up the injector from
 * which the helpers take their services. It may then keep a route through MapProvider before it
 * renders, and the rendered map finds that route in the shared state. Drawn areas are collected
 * from the component's output, so their corner counts tell what was reported and in which order.
 */
import { TestBed } from '@angular/core/testing';
import { TransactionType } from '@core/state/transaction-type';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { line } from '@model/transaction/testing/shop';
import { LocalMaps } from '@www/integrations/local/local-maps';
import { metresBetween } from '@www/integrations/maps/geometry';
import { Maps, type Position } from '@www/integrations/maps/maps';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { StateProvider } from '@core/state/state-provider';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { MapProvider } from '../route/map-provider';
import { RouteCredit } from '../route/route-credit';
import { stopsOf, visitOf } from '../route/stops';
import { CardDialogs } from '../screen/card-dialogs';
import { RouteMap } from './route-map';

const GLEBE = { lat: -33.8796, lng: 151.1847 };
const canvas = page.getByRole('application', { name: 'Map' });
const area = page.getByRole('button', { name: 'Coverage area' });
/**
 * Positions count in pixels from the canvas's top left corner, so distances between clicks can be
 * compared with the drawing code's pixel limit.
 */
const clickAt = (x: number, y: number) => canvas.click({ position: { x, y } });

async function signIn() {
  const { backend } = await signInTestSession({}, [WIDGET_PROVIDERS, { provide: Maps, useClass: LocalMaps }]);
  const sale = (fields: object) => filled(TestBed.inject(ModelFactory).createTransaction(), { Id: 1, ...fields });
  return { backend, state: TestBed.inject(StateProvider), sale };
}

/**
 * The returned array goes on filling after the return, as areas are drawn or deleted. Waiting for
 * the suburb's name matters because the map is created asynchronously after the first render, and
 * earlier clicks would find nothing to draw on.
 */
async function showMap(inputs: Partial<Record<keyof RouteMap, unknown>>) {
  const fixture = await render(RouteMap, inputs);
  // The component takes its height from its surroundings and its canvas is positioned absolutely,
  // so without a fixed height there would be no area to click.
  (fixture.nativeElement as HTMLElement).style.height = '400px';
  const drawn: Position[][] = [];
  fixture.componentInstance.onPolygonReady.subscribe((points) => drawn.push(points));
  await expect.element(page.getByText('Surry Hills')).toBeInTheDocument();
  return drawn;
}

/**
 * Both ends must be set before the call, because calculate returns without a route when either is
 * missing.
 */
async function keepRoute(): Promise<void> {
  await Object.assign(TestBed.inject(MapProvider), { origin: GLEBE, destination: GLEBE }).calculate([GLEBE], true);
}

describe('the map', () => {
  it('lets an area be drawn, deleted and drawn again, true to scale, also while a route is kept', async () => {
    await signIn();
    await keepRoute();
    const drawn = await showMap({ polygonLatLngs: [], zoom: 11 });

    // The fourth click lies 8 pixels right of and 8 below the first, about 11.3 pixels away. That
    // is within the limit of 15, so it closes the area instead of adding a corner.
    for (const [x, y] of [
      [100, 50],
      [200, 50],
      [200, 150],
      [108, 58],
    ])
      await clickAt(x, y);
    expect(drawn.map(({ length }) => length)).toEqual([3]);
    // The first two corners are 100 pixels apart, so this is metres per pixel. Web Mercator at
    // zoom 11 gives 156543 × cos(33.9°) / 2048, or about 63.5.
    expect(metresBetween(drawn[0][0], drawn[0][1]) / 100).toBeCloseTo(63.5, 0);

    await area.click({ position: { x: 90, y: 20 } });
    await page.getByRole('button', { name: 'Yes, delete' }).click();
    await expect.element(area).not.toBeInTheDocument();
    await clickAt(100, 50);
    // This double click leaves two corners, too few to close, so drawing goes on. The next one
    // adds the third corner, drops its own duplicate and finishes.
    await canvas.dblClick({ position: { x: 200, y: 50 } });
    await canvas.dblClick({ position: { x: 150, y: 200 } });
    expect(drawn.map(({ length }) => length)).toEqual([3, 0, 3]);
  });

  it('opens an unfinished delivery at its delivery address', async () => {
    const { sale } = await signIn();
    // One coordinate is text and the other a number, so both forms have to be accepted. The second
    // visit has no coordinates and gets no marker, which leaves a single Delivery button to find.
    const DeliveryAddress = JSON.stringify({ CitySuburb: 'Glebe', Latitude: String(GLEBE.lat), Longitude: GLEBE.lng });
    const visits = [{ DeliveryAddress }, { DeliveryAddress: '{"CitySuburb":"Nowhere"}' }].map((fields) =>
      visitOf(sale({ PickupAddress: '{"CitySuburb":"Mosman"}', ...fields }), 'delivery'),
    );
    await showMap({ waypts: stopsOf(visits) });

    await page.getByRole('button', { name: /^Delivery/ }).click();
    await expect.element(page.getByRole('dialog').getByRole('link')).toHaveTextContent('Glebe');
  });

  it('forgets the kept route with the store’s session', async () => {
    const { state } = await signIn();
    await keepRoute();
    // Lets the provider's effect run while the store is unchanged: the route must survive that,
    // and go at the second tick.
    TestBed.tick();
    expect(state.waypts).toHaveLength(1);
    state.Store = undefined;
    TestBed.tick();
    expect([state.googleMapLastRoute, state.waypts]).toEqual([undefined, []]);
  });
});

it('shows the back-end’s route credit in place of the one that the session began with', async () => {
  const { backend } = await signIn();
  await backend.patch('Companies', backend.companyId, { PrePaidRouteCalculationBalance: 1200 });
  await render(RouteCredit);
  await expect.element(page.getByText('Route calculation credit balance: 1,200')).toBeVisible();
});

it.each([
  [TransactionType.PickupDelivery, TransactionType.PickupDelivery],
  [TransactionType.Quote, TransactionType.Booking],
])('"Update booking" takes type %i to %i', async (from, transactionType) => {
  const order = (await signIn()).sale({ TransactionType: from, TransactionDetails: [line(5)] });
  // Not awaited yet, because the promise settles after the button below has been pressed.
  const result = TestBed.inject(CardDialogs).viewBookingDetails(order, order.TransactionDetails[0]);
  await page.getByRole('button', { name: 'Update booking' }).click();
  expect(await result).toMatchObject({ transactionType });
});
