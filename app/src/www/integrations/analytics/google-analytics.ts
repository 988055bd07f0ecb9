import { Injectable } from '@angular/core';
import { maskLinkIds } from '@core/log/link-ids';
import { settings } from '@www/environments/settings';
import { loadScript } from '../load-script';
import type { Analytics, PageView } from './analytics';

/** Queues a command, which the vendor's script carries out whenever it arrives. */
const gtag: (...command: unknown[]) => void = function () {
  const page = globalThis as { dataLayer?: unknown[] };
  // eslint-disable-next-line prefer-rest-params -- the script ignores commands queued as arrays
  (page.dataLayer ??= []).push(arguments);
};

@Injectable()
export class GoogleAnalytics implements Analytics {
  isAvailable = settings.analytics.measurementId !== '';

  constructor() {
    if (!this.isAvailable) return;
    const { scriptUrl, measurementId } = settings.analytics;
    gtag('js', new Date());
    // This counts the first page by itself, which may be a mailed link.
    gtag('config', measurementId, { page_location: maskLinkIds(location.href) });
    loadScript(`${scriptUrl}?id=${measurementId}`).catch(() => (this.isAvailable = false));
  }

  sendPageView(view: PageView): void {
    gtag('event', 'page_view', view);
  }
}
