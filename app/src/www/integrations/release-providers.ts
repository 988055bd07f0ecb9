import type { Provider } from '@angular/core';
import { Analytics } from './analytics/analytics';
import { GoogleAnalytics } from './analytics/google-analytics';
import { CityLookup } from './visitor-location/city-lookup';
import { MaxMindCityLookup } from './visitor-location/max-mind-city-lookup';

export const INTEGRATION_PROVIDERS: Provider[] = [
  { provide: Analytics, useClass: GoogleAnalytics },
  { provide: CityLookup, useClass: MaxMindCityLookup },
];
