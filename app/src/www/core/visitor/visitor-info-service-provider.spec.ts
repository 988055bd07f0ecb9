/*
 * Tests the path from a geolocation answer to the emitted visitor, with CityLookup replaced by a
 * stub, and the key tables of mapInfo on their own. lookUp gathers what was emitted and how many
 * errors were logged, so that a test can compare both at once.
 */
import { TestBed } from '@angular/core/testing';
import { CityLookup } from '@www/integrations/visitor-location/city-lookup';
import { firstValueFrom, toArray } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { LogProvider } from '../log/log-provider';
import { GeoIpProvider, mapInfo } from './map-info';
import { VisitorInfoServiceProvider } from './visitor-info-service-provider';

async function lookUp(city: CityLookup['city']) {
  TestBed.configureTestingModule({ providers: [{ provide: CityLookup, useValue: { city } }] });
  // Mocked, so that the real error handling does not run and the calls can be counted.
  const errors = vi.spyOn(TestBed.inject(LogProvider), 'handleError').mockReturnValue();
  const visitors = TestBed.inject(VisitorInfoServiceProvider).getVisitorInfo(GeoIpProvider.MaxMind);
  // toArray turns an empty stream into an empty list, where firstValueFrom alone would reject.
  return { visitors: await firstValueFrom(visitors.pipe(toArray())), errors: errors.mock.calls.length };
}

it('emits what a partial answer has', async () => {
  const answer = { traits: { ip_address: '10.0.0.1' }, country: { iso_code: 'AU', names: { en: 'Australia' } } };
  expect(await lookUp(() => Promise.resolve(answer))).toEqual({
    visitors: [{ IP: '10.0.0.1', CountryCode: 'AU', CountryName: 'Australia' }],
    errors: 0,
  });
});

it('logs a refused lookup once and emits nothing', async () => {
  expect(await lookUp(() => Promise.reject(new Error('Out of queries')))).toEqual({ visitors: [], errors: 1 });
});

it('reads each plain service by its own keys', () => {
  // Holds the keys of both services with different values, so reading the wrong column would show.
  const answer = { ip: 'a', query: 'b', latitude: 1, lat: 2, longitude: 3, lon: 4 };
  expect(mapInfo(answer, GeoIpProvider.FreeGeoIp)).toEqual({ IP: 'a', Latitude: 1, Longitude: 3 });
  expect(mapInfo(answer, GeoIpProvider.IpApi)).toEqual({ IP: 'b', Latitude: 2, Longitude: 4 });
});
