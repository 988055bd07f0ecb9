/*
 * Ties the app's abstract integrations to the classes that do their work. Each entry names a token
 * and the class whose instance Angular's injector hands out for it. Code that injects `Realtime`
 * or `VideoSite` thus never names the vendor behind it, and a vendor is exchanged by changing one
 * entry here.
 */
import type { Provider } from '@angular/core';
import { Analytics } from './analytics/analytics';
import { GoogleAnalytics } from './analytics/google-analytics';
import { AdyenCheckoutKit } from './card-kits/adyen-checkout-kit';
import { CheckoutKit } from './card-kits/checkout-kit';
import { StripeJsKit } from './card-kits/stripe-js-kit';
import { StripeKit } from './card-kits/stripe-kit';
import { ConversionTracker } from './conversions/conversion-tracker';
import { ScriptConversionTracker } from './conversions/script-conversion-tracker';
import { GoogleMaps } from './maps/google-maps';
import { Maps } from './maps/maps';
import { ChatPages } from './chat/chat-pages';
import { HostedChatPages } from './chat/hosted-chat-pages';
import { FirebaseRealtime } from './realtime/firebase-realtime';
import { Realtime } from './realtime/realtime';
import { HostedVideoSite } from './videos/hosted-video-site';
import { VideoSite } from './videos/video-site';
import { CityLookup } from './visitor-location/city-lookup';
import { MaxMindCityLookup } from './visitor-location/max-mind-city-lookup';

/**
 * Tokens such as `CityLookup` are abstract and have no provider of their own, so without an entry
 * their injection fails at run time. `Provider` does not check that a class fits its token either.
 */
export const INTEGRATION_PROVIDERS: Provider[] = [
  { provide: Analytics, useClass: GoogleAnalytics },
  { provide: ConversionTracker, useClass: ScriptConversionTracker },
  { provide: Maps, useClass: GoogleMaps },
  { provide: Realtime, useClass: FirebaseRealtime },
  { provide: ChatPages, useClass: HostedChatPages },
  { provide: CheckoutKit, useClass: AdyenCheckoutKit },
  { provide: StripeKit, useClass: StripeJsKit },
  { provide: VideoSite, useClass: HostedVideoSite },
  { provide: CityLookup, useClass: MaxMindCityLookup },
];
