import { ianaZoneOf, listedZoneFor, TIME_ZONES } from '@core/utilities/time-zones';
import { describe, expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';

const backend = useBackend();

describe('time zones', () => {
  it('maps each of the 98 names to a zone of its own that exists', () => {
    const zones = TIME_ZONES.map(({ id }) => ianaZoneOf(ianaZoneOf(id)));
    expect(new Set(zones.filter(Boolean)).size).toBe(98);
  });

  it.each([
    ['Australia/Sydney', 'AUS Eastern Standard Time'],
    ['America/Toronto', 'Eastern Standard Time'],
    ['UTC', 'UTC'],
    ['Mars/Olympus', undefined],
  ])('lists %s as %s', (zone, name) => expect(listedZoneFor(zone)).toBe(name));

  it('derives the standard offset of a saved zone, and refuses one that does not exist', async () => {
    const { company, client } = await backend.open();
    const save = (TimeZoneId: unknown) => client.put('Stores/1', { StoreId: company.storeId, TimeZoneId });

    expect(await save('Newfoundland Standard Time')).toMatchObject({ STDMinutes: -210 });
    expect(await save('AUS Eastern Standard Time')).toMatchObject({ STDMinutes: 600 });
    for (const zone of ['Mars/Olympus', '', null, 5]) expect(await save(zone)).toHaveProperty('Error');
    expect(await client.post('Stores', { Name: 'Mars', TimeZoneId: 'Mars/Olympus' })).toHaveProperty('Error');
    expect(await client.get('Stores')).toMatchObject({ Store: { TimeZoneId: 'AUS Eastern Standard Time' } });
  });
});
