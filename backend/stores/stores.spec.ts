/*
 * Checks how listed zone names and IANA zones translate into each other, and what the store
 * endpoints make of a zone. The tables call the two functions directly, while the last test saves
 * through the backend, where the final read depends on the saves before it.
 */
import { ianaZoneOf, listedZoneFor, TIME_ZONES } from '@core/utilities/time-zones';
import { describe, expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const backend = useBackend();

describe('time zones', () => {
  it('maps each of the 98 names to a zone of its own that exists', () => {
    const towns = TIME_ZONES.map(({ id }) => ianaZoneOf({ TimeZoneId: id }));
    // The second pass feeds each town back in as a `TimeZoneId`. A name without a real zone drops
    // out at the filter, and two names with one zone fall together in the set, so neither can
    // count towards the 98.
    const zones = towns.map((town) => ianaZoneOf({ TimeZoneId: town }));
    expect(new Set(zones.filter(Boolean)).size).toBe(98);
  });

  // Culture or currency alone is enough to move a store to Canada. The device only picks among
  // towns that fit the name and the region: Whitehorse is taken for a Canadian store, Los Angeles
  // is not.
  it.each([
    // Of these, only Los Angeles still changes its clocks.
    ['Pacific Standard Time', 'en-US USD', undefined, 'America/Los_Angeles'],
    ['Pacific Standard Time', 'en-CA CAD', 'America/Los_Angeles', 'America/Vancouver'],
    ['Pacific Standard Time', 'en-US CAD', undefined, 'America/Vancouver'],
    ['Pacific Standard Time', 'en-CA USD', undefined, 'America/Vancouver'],
    ['Pacific Standard Time', 'fr-CA CAD', 'America/Whitehorse', 'America/Whitehorse'],
    ['Mountain Standard Time', 'en-CA CAD', undefined, 'America/Edmonton'],
    ['Central Standard Time', 'en-CA CAD', undefined, 'America/Winnipeg'],
    ['Central Standard Time', 'es-MX MXN', undefined, 'America/Mexico_City'],
    ['Central Asia Standard Time', 'kk-KZ KZT', undefined, 'Asia/Almaty'],
    ['E. Africa Standard Time', 'en-GB SDG', undefined, 'Africa/Khartoum'],
    // Neither says where the store is.
    ['Pacific Standard Time', 'en-GB EUR', 'America/Vancouver', 'America/Vancouver'],
    ['Pacific Standard Time', 'en-GB EUR', 'Europe/London', 'America/Los_Angeles'],
  ])('takes %s in %s, on a device in %s, for %s', (TimeZoneId, region, deviceZone, town) => {
    const [Culture, CurrencyCode] = region.split(' ');
    expect(ianaZoneOf({ TimeZoneId, Culture, CurrencyCode }, deviceZone)).toBe(town);
  });

  it.each([
    ['Australia/Sydney', 'AUS Eastern Standard Time'],
    ['America/Toronto', 'Eastern Standard Time'],
    ['Africa/Algiers', 'W. Central Africa Standard Time'],
    ['UTC', 'UTC'],
    ['Mars/Olympus', undefined],
  ])('lists %s as %s', (zone, name) => expect(listedZoneFor(zone)).toBe(name));

  it('derives the standard offset of a saved zone, and refuses one that does not exist', async () => {
    const { company, client } = await backend.open();
    const save = (TimeZoneId: unknown) => client.put('Stores/1', { StoreId: company.storeId, TimeZoneId });

    // Minutes from UTC without summer time: 3.5 hours behind gives -210, and Sydney's 10 hours
    // ahead give 600 in any season.
    expect(await save('Newfoundland Standard Time')).toMatchObject({ STDMinutes: -210 });
    expect(await save('AUS Eastern Standard Time')).toMatchObject({ STDMinutes: 600 });
    for (const zone of ['Mars/Olympus', '', null, 5]) expect(await save(zone)).toHaveProperty('Error');
    expect(await client.post('Stores', { Name: 'Mars', TimeZoneId: 'Mars/Olympus' })).toHaveProperty('Error');
    // The refused saves have left the last accepted zone in place.
    expect(await client.get('Stores')).toMatchObject({ Store: { TimeZoneId: 'AUS Eastern Standard Time' } });
  });
});
