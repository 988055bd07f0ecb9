import { inject, Injectable } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import type { Analytics, PageView } from '../analytics/analytics';

/** Writes page views to the log, and sends them nowhere. */
@Injectable()
export class LoggedAnalytics implements Analytics {
  readonly #logProvider = inject(LogProvider);
  readonly isAvailable = true;

  sendPageView(view: PageView): void {
    this.#logProvider.log(`Page view: ${view.page_path}`);
  }
}
