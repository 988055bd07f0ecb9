/*
 * Works out the platform and browser that a message is sent from. A mobile app asks the device
 * service and a desktop app its bridge, both without naming a browser; otherwise the user agent is
 * read.
 */
import { inject } from '@angular/core';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import { DeviceService } from '@core/device/device-service';
import { environment } from '@www/environments/environment';

interface SenderPlatform {
  Platform?: string;
  Browser?: string;
}

/** In this order, because most browsers also carry the names of older ones. */
const BROWSERS = Object.entries({
  Edge: /\bEdg(e|A|iOS)?\//,
  Firefox: /\b(Firefox|FxiOS)\//,
  Safari: /^(?!.*Chrom(e|ium)\/).*\bSafari\//,
  Chrome: /Chrom(e|ium)\//,
  IE: /\bTrident\//,
});
const SYSTEMS = Object.entries({ Android: /\bAndroid\b/, iOS: /\b(iPhone|iPad|iPod)\b/ });

export function platformOfBrowser(userAgent: string): SenderPlatform {
  // The first matching entry gives the name. A text with Chrome/140.0, Safari/537.36 and Edg/140.0
  // yields Edge, because that mark is tried before Chrome's.
  const nameAmong = (names: [string, RegExp][]) => names.find(([, mark]) => mark.test(userAgent))?.[0];
  const Browser = nameAmong(BROWSERS);
  return { Browser, Platform: nameAmong(SYSTEMS) ?? (Browser && 'Web') };
}

/**
 * Uses inject, so it has to be called in an injection context, such as a field initializer.
 */
export function injectSenderPlatform(): SenderPlatform {
  if (environment.isMobileApp) return { Platform: inject(DeviceService).isiOS ? 'iOS' : 'Android' };
  if (!environment.isDesktopApp) return platformOfBrowser(navigator.userAgent);
  const { isLinux, isMacOS } = inject(DesktopBridge);
  return { Platform: isLinux ? 'Linux' : isMacOS ? 'Mac' : 'Windows' };
}
