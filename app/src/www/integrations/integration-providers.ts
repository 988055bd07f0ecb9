import type { Provider } from '@angular/core';
import { Analytics } from './analytics/analytics';
import { CheckoutKit } from './card-kits/checkout-kit';
import { StripeKit } from './card-kits/stripe-kit';
import { ConversionTracker } from './conversions/conversion-tracker';
import { LocalCheckoutKit, LocalStripeKit } from './local/local-card-kits';
import { LocalCityLookup } from './local/local-city-lookup';
import { LoggedAnalytics } from './local/logged-analytics';
import { LoggedConversions } from './local/logged-conversions';
import { LocalMaps } from './local/local-maps';
import { Maps } from './maps/maps';
import { ChatPages } from './chat/chat-pages';
import { LocalChatPages } from './local/local-chat-pages';
import { LocalRealtime } from './local/local-realtime';
import { Realtime } from './realtime/realtime';
import { LocalVideoSite } from './local/local-video-site';
import { VideoSite } from './videos/video-site';
import { CityLookup } from './visitor-location/city-lookup';

/** The stand-ins. The release builds swap this file for `release-providers.ts`. */
export const INTEGRATION_PROVIDERS: Provider[] = [
  { provide: Analytics, useClass: LoggedAnalytics },
  { provide: ConversionTracker, useClass: LoggedConversions },
  { provide: Maps, useClass: LocalMaps },
  { provide: Realtime, useClass: LocalRealtime },
  { provide: ChatPages, useClass: LocalChatPages },
  { provide: CheckoutKit, useClass: LocalCheckoutKit },
  { provide: StripeKit, useClass: LocalStripeKit },
  { provide: VideoSite, useClass: LocalVideoSite },
  { provide: CityLookup, useClass: LocalCityLookup },
];
