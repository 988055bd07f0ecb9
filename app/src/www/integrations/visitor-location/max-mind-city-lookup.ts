/*
 * Looks up the visitor's city through the GeoIP2 script, which is loaded on demand and leaves its
 * client in a global variable.
 */
import { Injectable } from '@angular/core';
import { settings } from '@www/environments/settings';
import { loadScript } from '../load-script';
import type { CityAnswer, CityLookup } from './city-lookup';

interface GeoIp2Client {
  city(onSuccess: (answer: CityAnswer) => void, onError: (failure: { error?: string }) => void): void;
}

@Injectable()
export class MaxMindCityLookup implements CityLookup {
  async city(): Promise<CityAnswer | undefined> {
    const { maxMindScriptUrl } = settings.visitorLocation;
    // Offline starts and script blockers are everyday things, not errors to report.
    if (maxMindScriptUrl) await loadScript(maxMindScriptUrl).catch(() => undefined);

    // The global alone decides, whether the script has just loaded, failed or was never
    // configured. Without it the answer is undefined, not an error.
    const { geoip2 } = globalThis as { geoip2?: GeoIp2Client };
    if (!geoip2) return undefined;
    return new Promise((resolve, reject) => {
      // Turns the client's two callbacks into one promise; a failure without a text gets a general
      // one.
      geoip2.city(resolve, ({ error }) => reject(new Error(error ?? 'The location lookup failed')));
    });
  }
}
