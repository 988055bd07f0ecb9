import { Injectable } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';
import type { CityAnswer, CityLookup } from '../visitor-location/city-lookup';

/** Asks the local back-end, which knows the caller's address. */
@Injectable()
export class LocalCityLookup implements CityLookup {
  async city(): Promise<CityAnswer | undefined> {
    const reply = await fetch(`${Utilities.getServerUrl()}ext/visitor`).catch(() => undefined);
    return reply?.ok ? ((await reply.json()) as CityAnswer) : undefined;
  }
}
