/*
 * Runs the address search, the geocoding service, the map link and the address line in a real
 * browser page. The search tests open the dialog through the service, type into its combobox and
 * look at the options offered. They cover maps that answer, maps that fail once and maps that
 * never load.
 */
import { TestBed } from '@angular/core/testing';
import { GoogleMaps } from '@www/integrations/maps/google-maps';
import { Maps } from '@www/integrations/maps/maps';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { setUpDevice } from '@www/testing/test-session';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AddressDisplay } from './address-display';
import { GoogleMapService } from './google-map-service';
import { NavigationLink } from './navigation-link';

async function search(text: string, choice: string) {
  // Subscribing opens the dialog, so the promise is kept and awaited only after the pick. Awaiting
  // it here would wait for a choice nobody has made.
  const picked = firstValueFrom(TestBed.inject(GoogleMapService).openGetAddress());
  await page.getByRole('combobox').fill(text);
  await page.getByRole('option', { name: choice, exact: false }).click();
  return picked;
}

describe('addresses', () => {
  it('finds an address, its position, and the street at that position', async () => {
    await setUpDevice({}, WIDGET_PROVIDERS);
    const address = await search('4/21 ocean gle', '4/21 Ocean Parade, Glebe');
    expect(address?.getText()).toBe('4/21 Ocean Parade, Glebe, NSW 2037, Australia ');

    const maps = TestBed.inject(GoogleMapService);
    const position = { lat: Number(address?.Latitude), lng: Number(address?.Longitude) };
    expect(await firstValueFrom(maps.getLatLongByAddress({ ...address }))).toEqual(position);
    expect(await firstValueFrom(maps.getAddressByLatLong(position))).toMatchObject({ StreetName: 'Ocean Parade' });
    // A failed lookup has to emit null. A stream that ended without a value would make
    // firstValueFrom reject.
    expect(await firstValueFrom(maps.getLatLongByAddressString('Nowhere'))).toBeNull();
  });

  it('searches again for the same text after a failure, and offers nothing for none', async () => {
    await setUpDevice({}, WIDGET_PROVIDERS);
    const predict = vi.spyOn(TestBed.inject(Maps), 'predict');
    // Only the first call fails; later ones reach the real method behind the spy.
    predict.mockResolvedValueOnce({ status: 'UNKNOWN_ERROR', results: [] });
    void firstValueFrom(TestBed.inject(GoogleMapService).openGetAddress());
    const field = page.getByRole('combobox');
    await field.fill('4/21 ocean gle');
    // The first search has to go out before the field changes, or the pause would swallow it.
    await expect.poll(() => predict).toHaveBeenCalledOnce();
    // The exact name matches the typed text, which is offered because the error status marks the
    // maps as not answering.
    await expect.element(page.getByRole('option', { name: '4/21 ocean gle', exact: true })).toBeVisible();
    // If both fills fall within the pause, the same text reaches the repeat check twice running.
    // It passes because the failed search left the list empty.
    await field.fill('');
    await field.fill('4/21 ocean gle');
    await expect.element(page.getByRole('option', { name: '4/21 Ocean Parade', exact: false })).toBeVisible();
    await field.fill('');
    await expect.element(page.getByRole('option')).not.toBeInTheDocument();
  });

  it('takes the typed text when the maps never load', async () => {
    // The later provider for the same token wins, so this replaces any Maps in the shared list.
    await setUpDevice({}, [...WIDGET_PROVIDERS, { provide: Maps, useClass: GoogleMaps }]);
    expect((await search('7 Mill Lane', '7 Mill Lane'))?.getText()).toBe('7 Mill Lane');
  });

  // A latitude of -33.5 links to the position. A latitude of 0 counts as none, so the second row
  // links to directions, with "#", "&" and spaces encoded to keep them inside the destination.
  it.each([
    [{ Latitude: -33.5, Longitude: 151 }, 'maps?q=-33.5,151'],
    [{ Latitude: 0, StreetNumber: '#2 A&B St' }, 'maps/dir/?api=1&destination=%232%20A%26B%20St'],
  ])('links %j to %s', async (address, link) => {
    await setUpDevice();
    await render(NavigationLink, { address, type: 'link' });
    expect(document.querySelector('a')?.href).toBe(`https://www.google.com/${link}`);
  });
});

it('shows an address as one line that reports a click', async () => {
  const address = { Subpremise: '4', StreetNumber: '21', StreetName: 'Harbour Road', CitySuburb: 'Eastfield' };
  const clicked = vi.fn();
  (await render(AddressDisplay, { address, clickable: true })).componentInstance.onClick.subscribe(clicked);
  await page.getByRole('button', { name: '4/21 Harbour Road, Eastfield' }).click();
  expect(clicked).toHaveBeenCalledOnce();
});
