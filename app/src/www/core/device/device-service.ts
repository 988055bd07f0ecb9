/*
 * Answers from `mobileHost`, read anew at each call, whether a host bridge or a device plugin is
 * there and which platform it reports.
 */
import { inject, Injectable } from '@angular/core';
import { LogProvider } from '../log/log-provider';
import { mobileHost } from './mobile-host';

/** Whether the page runs inside the mobile host, and on which platform. */
@Injectable({ providedIn: 'root' })
export class DeviceService {
  readonly #logProvider = inject(LogProvider);

  get hasHostBridge(): boolean {
    return mobileHost.cordova !== undefined;
  }

  get hasDevice(): boolean {
    return mobileHost.device !== undefined;
  }

  /**
   * A device that names no platform counts as not iOS. Each read with a device present writes a
   * log line.
   */
  get isiOS(): boolean {
    if (!mobileHost.device) return false;
    const { platform = '' } = mobileHost.device;
    this.#logProvider.log(`Device plugin installed. Device platform: ${platform}`);
    return platform === 'iOS';
  }

  get isAndroid(): boolean {
    return mobileHost.device?.platform === 'Android';
  }
}
