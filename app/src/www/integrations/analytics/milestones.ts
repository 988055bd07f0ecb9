/*
 * Reports a sign-up milestone as a page view with a made-up path, through whichever Analytics is
 * provided. Each call first logs whether analytics is available, and goes no further when it is
 * not.
 */
import { DOCUMENT, inject, Injectable } from '@angular/core';
import { maskLinkIds } from '@core/log/link-ids';
import { LogProvider } from '@core/log/log-provider';
import { environment } from '@www/environments/environment';
import { Analytics } from './analytics';

/** Counts the steps of a sign-up as page views, one for each platform. */
@Injectable({ providedIn: 'root' })
export class Milestones {
  readonly #analytics = inject(Analytics);
  readonly #log = inject(LogProvider);
  readonly #page = inject(DOCUMENT);

  record(milestone: 'Email verified' | 'Company setup completed'): void {
    this.#log.log(this.#analytics.isAvailable ? 'Gtag is not null' : 'Gtag is null');
    if (!this.#analytics.isAvailable) return;
    const platform = environment.isMobileApp ? 'mobile' : environment.isDesktopApp ? 'desktop' : 'web';
    // "Email verified" in the web build gives the path "/emailverified/web". The location is the
    // real address with its link ids masked.
    this.#analytics.sendPageView({
      page_title: `${milestone} on ${platform} `,
      page_path: `/${milestone.toLowerCase().replaceAll(' ', '')}/${platform}`,
      page_location: maskLinkIds(this.#page.location.href),
    });
  }
}
