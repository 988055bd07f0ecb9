import type { Provider } from '@angular/core';
import { Analytics } from './analytics/analytics';
import { GoogleAnalytics } from './analytics/google-analytics';
import { GoogleMaps } from './maps/google-maps';
import { Maps } from './maps/maps';
import { CityLookup } from './visitor-location/city-lookup';
import { MaxMindCityLookup } from './visitor-location/max-mind-city-lookup';

export const INTEGRATION_PROVIDERS: Provider[] = [
  { provide: Analytics, useClass: GoogleAnalytics },
  { provide: Maps, useClass: GoogleMaps },
  { provide: CityLookup, useClass: MaxMindCityLookup },
];
