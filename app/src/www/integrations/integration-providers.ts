import type { Provider } from '@angular/core';
import { Analytics } from './analytics/analytics';
import { LocalCityLookup } from './local/local-city-lookup';
import { LoggedAnalytics } from './local/logged-analytics';
import { LocalMaps } from './local/local-maps';
import { Maps } from './maps/maps';
import { ChatPages } from './chat/chat-pages';
import { LocalChatPages } from './local/local-chat-pages';
import { LocalRealtime } from './local/local-realtime';
import { Realtime } from './realtime/realtime';
import { CityLookup } from './visitor-location/city-lookup';

/** The stand-ins. The release builds swap this file for `release-providers.ts`. */
export const INTEGRATION_PROVIDERS: Provider[] = [
  { provide: Analytics, useClass: LoggedAnalytics },
  { provide: Maps, useClass: LocalMaps },
  { provide: Realtime, useClass: LocalRealtime },
  { provide: ChatPages, useClass: LocalChatPages },
  { provide: CityLookup, useClass: LocalCityLookup },
];
