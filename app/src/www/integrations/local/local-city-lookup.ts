import { Injectable } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';
import type { CityAnswer, CityLookup } from '../visitor-location/city-lookup';

/** Asks the local back-end, which knows the caller's address. */
@Injectable()
export class LocalCityLookup implements CityLookup {
  async city(): Promise<CityAnswer | undefined> {
    const reply = await fetch(`${Utilities.getServerUrl()}visitor/json`).catch(() => undefined);
    if (!reply?.ok) return undefined;
    const { ip, time_zone } = (await reply.json()) as { ip: string; time_zone: string };
    return { traits: { ip_address: ip }, location: { time_zone } };
  }
}
